// A pose, an expression or a movement: a track for each bone (or for a moving texture), with a curve for each number
// that changes. It takes the hierarchy's place at the end of its file.
#pragma once

#include "assets/fob/BlockResource.h"
#include "engine/anim/Curve.h"

namespace Kovrel::Fob {

class AnimationBlock : public BlockResource {
public:
    // "pos_x", "rq_x" (rotation), "rea_x" (the same in degrees), "scale_x", "uOffset"...
    using Track = engine::OrderedMap<std::string, engine::AnimationCurve>;
    engine::OrderedMap<std::string, Track> Tracks;  // by bone

    // For writers: moves a bone through these rotations, and positions where it has some, at these seconds.
    void SetPoses(const std::string& bone, std::span<const float> times, std::span<const engine::Quat> rotations,
                  std::span<const engine::Vec3> positions = {});
    // Eases all curves through their keys.
    void SmoothTangents();

    int32_t m_blockType() const override { return TYPE_ANIMATION; }
    void DeserializeCore(FobReader& reader) override;
    void SerializeCore(FobWriter& writer) const override;

private:
    void ReadTrack(FobReader& reader);
};

}  // namespace Kovrel::Fob
