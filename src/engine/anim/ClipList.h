// Small clips that a scene or view file writes down itself, for the player on the same object:
//
//   <AnimationPlayer/>
//   <ClipList> <clips name="Nod"> <curves path="Head" property="localRotation.x" keys="0 0, 0.2 0.1, 0.4 0"/> </clips>
//   </ClipList>
#pragma once

#include "engine/anim/Curve.h"
#include "engine/scene/SceneObject.h"

namespace engine {

struct ClipCurve {
    DESCRIBED(ClipCurve)
    std::string path, property;
    AnimationCurve keys;
};
struct ClipData {
    DESCRIBED(ClipData)
    std::string name;
    std::vector<ClipCurve> curves;
};

class ClipList : public Component {
    DESCRIBED(ClipList)
public:
    std::vector<ClipData> clips;
    void OnCreated() override;
};

}  // namespace engine
