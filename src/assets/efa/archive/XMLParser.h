// Reads an XML file element by element, for classes that take what they know from it, and keeps the elements as a tree.
// The definitions of character archives are read with it.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/OrderedMap.h"
#include "engine/file/Stream.h"

namespace engine {
struct XmlElement;
}

namespace Kovrel::Efa {

class XMLParser {
public:
    using Attributes = engine::OrderedMap<std::string, std::string>;
    enum class TreeTraversalType { DepthFirst, BreadthFirst };
    enum class TreeTraversalDirection { TopDown, BottomUp };

    // Always in a shared_ptr, since nodes know their parent.
    class xmlnode : public std::enable_shared_from_this<xmlnode> {
    public:
        using Node = std::shared_ptr<xmlnode>;
        std::string elementName, elementText;
        Attributes attributes;

        Node Parent() const { return m_parent.lock(); }
        void SetParent(const Node& parent);
        Node Root();
        const std::vector<Node>& Children() const { return m_children; }
        int32_t ChildCount() const { return int32_t(m_children.size()); }
        Node AddChild(const Node& child);
        void RemoveChild(const Node& child);
        void Clear();
        // This node and all below it.
        std::vector<Node> GetEnumerable(TreeTraversalType type, TreeTraversalDirection direction);

    private:
        std::weak_ptr<xmlnode> m_parent;
        std::vector<Node> m_children;
    };
    using Node = xmlnode::Node;

    virtual ~XMLParser() = default;

    // All of the stream. False, with the reason in ErrorStr, when it can't be read; what was told before then stays.
    bool Parse(engine::Stream& stream);
    const std::string& ErrorStr() const { return errorStr; }
    const Node& XmlRoot() const { return m_ins_root_element; }
    void RemoveXmlRoot() { m_ins_root_element = nullptr; }
    bool IsParsingRootElement() const { return elementNames.size() == 1; }

    virtual void StartElement(const std::string& /*name*/, const Attributes& /*attributes*/) {}
    virtual void ElementText(const std::string& /*text*/) {}
    virtual void EndElement(const std::string& /*name*/) {}
    virtual void EndParse() {}

    std::string SerializeToString() const;
    static void Dump(const Node& node, int32_t depth, std::vector<std::string>& lines);
    // For a look with the debugger.
    void TraverseDebug() const {
        if (XmlRoot()) XmlRoot()->GetEnumerable(TreeTraversalType::DepthFirst, TreeTraversalDirection::TopDown);
    }
    void DumpDump(const Node&) const {}

private:
    void Walk(const engine::XmlElement& element);

    Node m_ins_root_element;
    std::vector<Node> m_stack;
    std::string errorStr;
    std::vector<std::string> elementNames;
};

}  // namespace Kovrel::Efa
