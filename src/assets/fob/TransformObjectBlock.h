// The nodes of a character file: bones and groups, and the nodes that show something. What belongs to a visual object
// (its mesh, shapes, channels and materials) stands below it in the hierarchy.
#pragma once

#include "assets/fob/BlockResource.h"

namespace Kovrel::Fob {

class TransformObjectBlock : public BlockResource {
public:
    engine::Vec3 Pos{0};  // all relative to the node above
    engine::Quat Rot{1, 0, 0, 0};
    engine::Vec3 Scale{1};

    int32_t m_blockType() const override { return TYPE_TRANSFORM_OBJECT; }
    void DeserializeCore(FobReader& reader) override;
    void SerializeCore(FobWriter& writer) const override;
};

class VisualObjectBlock : public BlockResource {
public:
    engine::Vec3 Pos{0};
    engine::Quat Rot{1, 0, 0, 0};
    engine::Vec3 Scale{1};

    int32_t m_blockType() const override { return TYPE_VISUAL_OBJECT; }
    void DeserializeCore(FobReader& reader) override;
    void SerializeCore(FobWriter& writer) const override;
};

}  // namespace Kovrel::Fob
