// The tree of a character file, by the ids of its blocks. It closes the file: what it names stands before it.
#pragma once

#include "assets/fob/BlockResource.h"

namespace Kovrel::Fob {

// One for each id. A node that the file lists several times has several parents, and the children of all places.
struct HierarchyNode {
    int32_t resID = -1;
    int32_t childCount = 0;  // as the file says where the node comes first
    std::vector<std::shared_ptr<HierarchyNode>> children;
    std::vector<std::weak_ptr<HierarchyNode>> parents;
};

class HierarchyBlock : public BlockResource {
public:
    // No figure comes near it; deeper trees are damaged files, and would be too deep for those who walk them.
    static constexpr int MaxDepth = 1024;

    std::shared_ptr<HierarchyNode> rootNode;
    engine::OrderedMap<int32_t, std::shared_ptr<HierarchyNode>> resourceNodeMap;

    HierarchyBlock() = default;
    ~HierarchyBlock() override;
    HierarchyBlock(const HierarchyBlock&) = delete;
    HierarchyBlock& operator=(const HierarchyBlock&) = delete;

    // Puts the block of that id below a node, or at the top without one.
    std::shared_ptr<HierarchyNode> Add(int32_t resID, const std::shared_ptr<HierarchyNode>& parent,
                                       int32_t childCount = 0);

    int32_t m_blockType() const override { return TYPE_HIERARCHY; }
    void DeserializeCore(FobReader& reader) override;
    void SerializeCore(FobWriter& writer) const override;

private:
    void ReadNode(FobReader& reader, const std::shared_ptr<HierarchyNode>& parent, int depth);
    void CheckDepth() const;
};

}  // namespace Kovrel::Fob
