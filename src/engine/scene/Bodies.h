// What solid parts of a figure or the stage are marked with: their sizes are read, nothing falls or collides.
#pragma once

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace engine {

class RigidBody : public Component {
    DESCRIBED(RigidBody)
public:
    bool kinematic = false, useGravity = false;
};

class BoxCollider : public Component {
    DESCRIBED(BoxCollider)
public:
    Vec3 center{0}, size{1};
};

class CapsuleCollider : public Component {
    DESCRIBED(CapsuleCollider)
public:
    int direction = 1;  // the axis that it stands along: x is 0, y is 1, z is 2
    Vec3 center{0};
    float height = 2, radius = 0.5f;
};

}  // namespace engine
