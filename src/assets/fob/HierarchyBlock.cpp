/*
 * Turns the nested id list of a character file into a graph with one node for each id, and back.
 * Reading goes depth first and merges repeated ids through Add; CheckDepth then tests the merged
 * graph, which can hold loops or longer paths than the nesting showed. Writing walks down from
 * rootNode.
 */
#include "assets/fob/HierarchyBlock.h"

#include "assets/fob/FobWriter.h"
#include "engine/base/Common.h"

using namespace engine;

namespace Kovrel::Fob {

// In a damaged file nodes can hold each other.
HierarchyBlock::~HierarchyBlock() {
    // Children are held by shared pointers and parents by weak ones, so emptying the children
    // breaks every ring. A node kept by others loses its children here too.
    for (auto& [id, node] : resourceNodeMap) node->children.clear();
}

std::shared_ptr<HierarchyNode> HierarchyBlock::Add(int32_t resID, const std::shared_ptr<HierarchyNode>& parent,
                                                   int32_t childCount) {
    auto& node = resourceNodeMap[resID];
    if (!node) {
        node = std::make_shared<HierarchyNode>();
        node->resID = resID;
        node->childCount = childCount;
    }
    if (parent) {
        // A node listed twice below the same parent is entered twice on both sides; CheckDepth
        // needs the two counts to agree.
        node->parents.push_back(parent);
        parent->children.push_back(node);
    } else {
        rootNode = node;
    }
    return node;
}

void HierarchyBlock::DeserializeCore(FobReader& reader) {
    BlockResource::DeserializeCore(reader);
    m_resourceName = reader.ReadString();
    ReadNode(reader, nullptr, 0);
    CheckDepth();
}

void HierarchyBlock::ReadNode(FobReader& reader, const std::shared_ptr<HierarchyNode>& parent, int depth) {
    // The top has depth 0, so 1024 levels pass. This also bounds the recursion.
    if (depth == MaxDepth) throw FobLoaderException("The hierarchy is nested too deep.");
    const int32_t id = reader.Read<uint16_t>(), count = reader.Read<uint16_t>();
    auto node = Add(id, parent, count);
    for (int32_t i = 0; i < count; ++i) ReadNode(reader, node, depth + 1);
}

// A node may lie below itself, or very deep, only when all of its places are taken together. So nodes are counted off
// from the top, each after all of its parents.
void HierarchyBlock::CheckDepth() const {
    std::unordered_map<const HierarchyNode*, size_t> open;
    std::vector<const HierarchyNode*> level{rootNode.get()}, next;
    size_t done = 0;
    if (!rootNode->parents.empty()) throw FobLoaderException("The hierarchy has no top.");
    for (int depth = 0; !level.empty(); ++depth) {
        if (depth == MaxDepth) throw FobLoaderException("The hierarchy is nested too deep.");
        next.clear();
        for (const HierarchyNode* node : level) {
            ++done;
            for (auto& child : node->children) {
                size_t& seen = open[child.get()];
                // A node moves on only when its last parent link is seen. If A holds B and C, and
                // B holds C, then C waits for B and lands at depth 2, its longest path.
                if (++seen == child->parents.size()) next.push_back(child.get());
            }
        }
        std::swap(level, next);
    }
    // Nodes on a loop, and those below it, never reach their full count, so done falls short.
    if (done != resourceNodeMap.size()) throw FobLoaderException("A node of the hierarchy lies below itself.");
}

void HierarchyBlock::SerializeCore(FobWriter& writer) const {
    writer.WriteString(m_resourceName);
    std::unordered_set<const HierarchyNode*> written;
    auto write = [&](auto&& self, const HierarchyNode& node) -> void {
        // A repeated node is written with no children, because Add would append them a second time
        // on reading. It also ends the walk on a loop.
        const bool first = written.insert(&node).second;
        writer.Write(uint16_t(node.resID));
        writer.WriteCount<uint16_t>(first ? node.children.size() : 0);
        if (!first) return;
        for (auto& child : node.children) self(self, *child);
    };
    if (!rootNode) throw ArgumentError("The hierarchy is empty.", "rootNode");
    write(write, *rootNode);
}

}  // namespace Kovrel::Fob
