// One slider of a face, "nose width": a few shapes that are reached one after the other while its value grows.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Math.h"

namespace Kovrel::Efa {

// A place for each point of the mesh. Files, channels and meshes share the same list.
using Shape = std::shared_ptr<const std::vector<engine::Vec3>>;

struct MorphTarget {
    Shape Vertices;
    bool operator==(const MorphTarget&) const = default;
};

struct MorphChannel {
    std::string Name;
    bool IsReference = false;
    std::vector<std::string> References;
    std::vector<float> TargetPercentages;  // the value, 0 to 100, at which each target is reached
    std::vector<MorphTarget> Targets;
    float ParameterValue = 50;
    float Tension = 0.5f;

    int TargetCount() const { return int(Targets.size()); }
    int VertexCount() const { return Targets.empty() || !Targets[0].Vertices ? 0 : int(Targets[0].Vertices->size()); }
    bool IsValid() const;
    // Counts from -1: the first target's.
    float GetTargetPercentage(int which) const;
    bool operator==(const MorphChannel&) const = default;
};

}  // namespace Kovrel::Efa
