// Faces change their shape by channels ("nose width"): each has a few target shapes, which lie in the channel itself or
// in shapes that several channels share by name.
#pragma once

#include <optional>

#include "assets/fob/BlockResource.h"

namespace Kovrel::Fob {

// A shape has a place for each point of the mesh. Channels that refer to a shape hold the same list.
using MorphShape = std::shared_ptr<std::vector<engine::Vec3>>;

class MorphChannelBlock : public BlockResource {
public:
    std::string channelName;
    // One entry of each for each target, in order of the percentage at which it is reached.
    std::vector<float> targetPercentageArray;
    std::vector<MorphShape> targetArray;
    std::vector<std::optional<std::string>> referenceArray;
    bool isReference = false;  // the targets are named in referenceArray

    // For writers: adds a target of its own, or one that is shared.
    void AddTarget(float percentage, std::vector<engine::Vec3> points);
    void AddTarget(float percentage, const std::string& shapeName);

    int32_t m_blockType() const override { return TYPE_MORPH_CHANNEL; }
    void DeserializeCore(FobReader& reader) override;
    void SerializeCore(FobWriter& writer) const override;
};

// A shared shape; m_resourceName is its name.
class MorphChannelReferenceBlock : public BlockResource {
public:
    MorphShape vertexArray;

    int32_t m_blockType() const override { return TYPE_MORPH_CHANNEL_REFERENCE; }
    void DeserializeCore(FobReader& reader) override;
    void SerializeCore(FobWriter& writer) const override;
};

}  // namespace Kovrel::Fob
