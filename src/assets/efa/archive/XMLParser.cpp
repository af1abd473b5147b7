/*
 * Turns XML text into a tree of shared nodes and tells a derived class about the elements on the
 * way. Parse decodes the stream, lets XmlDocument build its elements and hands the root to Walk,
 * which goes through them depth first and hangs each new node below the top of m_stack before the
 * callbacks run. Parents own their children and a child knows its parent only weakly, so whoever
 * uses a part of the tree must keep its top alive. SetParent makes all changes to these links; the
 * other tree methods go through it.
 */
#include "assets/efa/archive/XMLParser.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/base/Types.h"
#include "engine/file/Xml.h"

using namespace engine;

namespace Kovrel::Efa {

using Node = XMLParser::Node;

// --- The tree

void XMLParser::xmlnode::SetParent(const Node& parent) {
    Node self = shared_from_this();
    // The check comes before any link changes, so a refused move leaves the tree as it was. It
    // starts at the new parent and so also refuses a node as its own parent.
    for (Node above = parent; above; above = above->Parent()) {
        if (above == self) throw ArgumentError("An element can't lie below itself.", "parent");
    }
    // The old parent's list may hold the only other reference, so self keeps the node alive here.
    if (Node before = Parent()) std::erase(before->m_children, self);
    m_parent = parent;
    if (parent) parent->m_children.push_back(self);
}
Node XMLParser::xmlnode::Root() {
    Node node = shared_from_this();
    while (Node above = node->Parent()) node = above;
    return node;
}
Node XMLParser::xmlnode::AddChild(const Node& child) {
    child->SetParent(shared_from_this());
    return child;
}
void XMLParser::xmlnode::RemoveChild(const Node& child) {
    child->SetParent(nullptr);
}
void XMLParser::xmlnode::Clear() {
    // Walks a copy, because SetParent erases from m_children.
    for (const Node& child : std::vector(m_children)) child->SetParent(nullptr);
}

std::vector<Node> XMLParser::xmlnode::GetEnumerable(TreeTraversalType type, TreeTraversalDirection direction) {
    const bool topDown = direction == TreeTraversalDirection::TopDown;
    std::vector<Node> all;
    if (type == TreeTraversalType::BreadthFirst) {
        all = {shared_from_this()};
        // The result doubles as the queue. With b and c below a, and d below b, it becomes a b c
        // d, or d c b a from the bottom; depth first from the bottom gives d b c a.
        for (size_t i = 0; i < all.size(); ++i) {
            const auto children = all[i]->m_children;
            all.insert(all.end(), children.begin(), children.end());
        }
        if (!topDown) std::reverse(all.begin(), all.end());
        return all;
    }
    if (topDown) all.push_back(shared_from_this());
    for (auto& child : m_children) {
        const auto below = child->GetEnumerable(type, direction);
        all.insert(all.end(), below.begin(), below.end());
    }
    if (!topDown) all.push_back(shared_from_this());
    return all;
}

// --- Reading

// UTF-8, unless the first bytes say UTF-16.
static std::string TextOf(const std::vector<uint8_t>& bytes) {
    const bool little = bytes.size() > 1 && bytes[0] == 0xFF && bytes[1] == 0xFE;
    const bool big = bytes.size() > 1 && bytes[0] == 0xFE && bytes[1] == 0xFF;
    if (!little && !big) return std::string(bytes.begin(), bytes.end());
    std::string text;
    char32_t high = 0;
    // Starts behind the byte order mark; an odd last byte is ignored.
    for (size_t i = 2; i + 1 < bytes.size(); i += 2) {
        const char32_t unit = char32_t(little ? bytes[i] | bytes[i + 1] << 8 : bytes[i] << 8 | bytes[i + 1]);
        if (unit >= 0xD800 && unit < 0xDC00) {
            high = unit;
        } else if (unit >= 0xDC00 && unit < 0xE000) {
            // The pair D83D DE00 gives 0x10000 + 0xF400 + 0x200 = 0x1F600. A second half without a
            // first becomes the replacement character.
            AppendCodePoint(text, high ? 0x10000 + ((high - 0xD800) << 10) + (unit - 0xDC00) : 0xFFFD);
            high = 0;
        } else {
            AppendCodePoint(text, unit);
        }
    }
    return text;
}

bool XMLParser::Parse(Stream& stream) {
    errorStr.clear();
    // An exception in Walk leaves the stack and the names filled, so they are emptied before the
    // next run.
    m_stack.clear();
    elementNames.clear();
    try {
        Walk(XmlDocument::Parse(TextOf(stream.ReadToEnd()), "definition").root);
    } catch (const std::exception& e) {
        const std::string kind = Replace(ReadableTypeName(typeid(e).name()), "::", ".");
        const std::string parser = Replace(ReadableTypeName(typeid(*this).name()), "::", ".");
        errorStr = Format("Exception in xml parser:{0}:Exception:{1}: {2}:{2}", parser, kind, e.what());
    }
    // Also runs after a failure. What it throws reaches the caller, unlike exceptions of the other
    // callbacks, which end up in errorStr.
    EndParse();
    return errorStr.empty();
}

void XMLParser::Walk(const XmlElement& element) {
    elementNames.push_back(element.name);
    auto node = std::make_shared<xmlnode>();
    node->elementName = element.name;
    for (auto& [name, value] : element.attributes) node->attributes.Set(name, value);
    // A root that is already there stays, so a second Parse needs RemoveXmlRoot first if XmlRoot
    // is to show the new tree.
    if (!m_ins_root_element) m_ins_root_element = node;
    if (!m_stack.empty()) node->SetParent(m_stack.back());
    m_stack.push_back(node);
    StartElement(element.name, node->attributes);
    if (!element.text.empty()) {
        node->elementText = element.text;
        ElementText(element.text);
    }
    for (const XmlElement& child : element.children) Walk(child);
    EndElement(element.name);
    // Popped only after EndElement, so that IsParsingRootElement still holds while the root's end
    // is told.
    m_stack.pop_back();
    elementNames.pop_back();
}

// --- Writing

std::string XMLParser::SerializeToString() const {
    std::string text;
    auto write = [&](auto&& self, const xmlnode& node, size_t depth) -> void {
        const std::string indent(2 * depth, ' ');
        text += indent + "<" + node.elementName;
        for (auto& [name, value] : node.attributes) text += " " + name + "=\"" + value + "\"";
        text += ">\n";
        for (auto& child : node.Children()) self(self, *child, depth + 1);
        text += indent + "</" + node.elementName + ">\n";
    };
    if (m_ins_root_element) write(write, *m_ins_root_element, 0);
    return text;
}

void XMLParser::Dump(const Node& node, int32_t depth, std::vector<std::string>& lines) {
    if (!node) return;
    std::string line = std::string(size_t(depth), '-') + "<" + node->elementName + " ";
    for (auto& [name, value] : node->attributes) line += name + "=" + value + " ";
    lines.push_back(line + ">\n");
    for (auto& child : node->Children()) Dump(child, depth + 1, lines);
}

}  // namespace Kovrel::Efa
