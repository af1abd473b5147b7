// How a skinned mesh hangs on its bones: where mesh and bones stood when they were bound together.
#pragma once

#include "assets/fob/BlockResource.h"

namespace Kovrel::Fob {

class SkinBindingBlock : public BlockResource {
public:
    engine::Vec3 skinIniPos{0};
    engine::Quat skinIniRot{1, 0, 0, 0};
    engine::Vec3 skinIniScale{1};
    engine::Mat4 skinIniMatrix{1};
    std::vector<std::string> boneNames;
    std::vector<engine::Mat4> bonePoses;  // of each bone: the inverse of its place in the asset

    int32_t m_blockType() const override { return TYPE_SKIN_BINDING; }
    void DeserializeCore(FobReader& reader) override;
    void SerializeCore(FobWriter& writer) const override;
};

}  // namespace Kovrel::Fob
