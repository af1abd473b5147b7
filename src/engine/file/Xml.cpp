#include "engine/file/Xml.h"

#include <pugixml.hpp>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"

namespace engine {

const std::string* XmlElement::Attribute(std::string_view attribute) const {
    for (auto& [key, value] : attributes) {
        if (key == attribute) return &value;
    }
    return nullptr;
}

std::string XmlElement::Get(std::string_view attribute, std::string_view fallback) const {
    const std::string* value = Attribute(attribute);
    return value ? *value : std::string(fallback);
}

const XmlElement* XmlElement::Child(std::string_view child) const {
    for (const XmlElement& one : children) {
        if (one.name == child) return &one;
    }
    return nullptr;
}

[[noreturn]] static void FailAt(const std::string& name, int line, std::string_view reason) {
    throw FormatError(name + ":" + std::to_string(line) + ": " + std::string(reason));
}

void XmlDocument::Fail(const XmlElement& at, std::string_view reason) const {
    FailAt(name, at.line, reason);
}

namespace {
constexpr int MaxElementDepth = 200;

struct XmlWalk {
    const std::string& name;
    std::vector<ptrdiff_t> lineEnds;

    int LineOf(ptrdiff_t offset) const {
        return int(std::lower_bound(lineEnds.begin(), lineEnds.end(), offset) - lineEnds.begin()) + 1;
    }
    XmlElement Read(const pugi::xml_node& node, int depth) const {
        XmlElement element;
        element.name = node.name();
        element.line = LineOf(node.offset_debug());
        if (depth > MaxElementDepth) FailAt(name, element.line, "elements are nested too deep");
        for (auto& attribute : node.attributes()) {
            if (element.Attribute(attribute.name())) {
                FailAt(name, element.line, std::string("the attribute \"") + attribute.name() + "\" stands twice");
            }
            element.attributes.emplace_back(attribute.name(), attribute.value());
        }
        for (auto& child : node.children()) {
            if (child.type() == pugi::node_element) {
                element.children.push_back(Read(child, depth + 1));
            } else {
                element.text += child.value();
            }
        }
        element.text = std::string(Trim(element.text));
        return element;
    }
};
}  // namespace

XmlDocument XmlDocument::Open(const std::string& path) {
    return Parse(Files::ReadText(path), path);
}

XmlDocument XmlDocument::Parse(std::string text, std::string name) {
    text = WithoutByteOrderMark(std::move(text));
    XmlWalk reader{name, {}};
    for (size_t at = text.find('\n'); at != std::string::npos; at = text.find('\n', at + 1)) {
        reader.lineEnds.push_back(ptrdiff_t(at));
    }
    pugi::xml_document tree;
    auto result = tree.load_buffer_inplace(text.data(), text.size(), pugi::parse_default, pugi::encoding_utf8);
    if (!result) FailAt(name, reader.LineOf(result.offset), result.description());
    XmlElement root = reader.Read(tree.document_element(), 0);
    return {std::move(name), std::move(root)};
}

}  // namespace engine
