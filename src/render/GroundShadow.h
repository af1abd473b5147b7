// The soft shadow on which the avatar stands: without it she floats before her backdrop. It goes with her when she is
// looked at from near.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Transform.h"

class GroundShadow : public engine::Component {
    DESCRIBED(GroundShadow)
public:
    engine::Ref<engine::Transform> CharacterRoot;  // whose first child it belongs to
    engine::Vec2 size{0.85f, 0.1f};              // metres
    float strength = 0.28f;

    void OnCreated() override;
    void OnLateUpdate() override;
};
