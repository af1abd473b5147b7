// A small element tree for the XML files of the game: scenes, view templates, settings and character definitions.
// Each element knows its line, so that a mistake in a file is reported where it stands.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

struct XmlElement {
    std::string name;
    std::string text;                                             // the element's own text without blanks around
    std::vector<std::pair<std::string, std::string>> attributes;  // in the order of the file
    std::vector<XmlElement> children;
    int line = 0;

    const std::string* Attribute(std::string_view attribute) const;  // null when it is not there
    std::string Get(std::string_view attribute, std::string_view fallback = {}) const;
    const XmlElement* Child(std::string_view child) const;  // the first of that name, or null
};

struct XmlDocument {
    std::string name;  // the file
    XmlElement root;

    // Throw FormatError as "file:line: reason". Entities from outside the file are never read.
    static XmlDocument Open(const std::string& path);
    static XmlDocument Parse(std::string text, std::string name);
    [[noreturn]] void Fail(const XmlElement& at, std::string_view reason) const;
};

}  // namespace engine
