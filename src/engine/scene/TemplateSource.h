// A template file with its includes in place, before any class is looked at. Used by Template only.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/file/Xml.h"

namespace engine {

// One use of one file: references inside it start at its own topmost node.
struct TemplateScope {
    std::string file;
    int root = -2;  // the number of that node; -1 for a scene, whose references start with one of its topmost nodes
};

struct TemplateElement {
    struct Attribute {
        std::string name, value;
        int line;
        TemplateScope* scope;
    };
    std::string name, text;
    std::vector<Attribute> attributes;
    std::vector<TemplateElement> children;
    int line = 0;
    TemplateScope* scope = nullptr;

    bool IsNode() const { return name == "node" || name == "view"; }
    const Attribute* Find(std::string_view attribute) const;
    std::string Get(std::string_view attribute) const;
};

[[noreturn]] void FailAt(const TemplateScope& scope, int line, const std::string& reason);

// `scopes` keeps what the elements point to.
TemplateElement ReadTemplateSource(const XmlDocument& document, std::vector<std::unique_ptr<TemplateScope>>& scopes);

}  // namespace engine
