// What solid parts of a figure or the stage are marked with. Nothing falls or collides: bodies and colliders keep what
// they are told, for whoever reads it.
#pragma once

#include "engine/scene/Transform.h"

namespace engine {

class RigidBody : public Component {
    DESCRIBED(RigidBody)
public:
    bool kinematic = false, useGravity = false;
    Vec3 velocity{0}, angularVelocity{0};
    Vec3 force{0}, torque{0};  // the sum of what was added

    void AddForce(Vec3 more) { force += more; }
    void AddTorque(Vec3 more) { torque += more; }
    void MovePosition(Vec3 world) { GetTransform().SetPosition(world); }
};

// Counts while it is enabled.
class Collider : public Component {};

class BoxCollider : public Collider {
    DESCRIBED(BoxCollider)
public:
    Vec3 center{0}, size{1};
};

class CapsuleCollider : public Collider {
    DESCRIBED(CapsuleCollider)
public:
    int direction = 1;  // the axis that it stands along: x is 0, y is 1, z is 2
    Vec3 center{0};
    float height = 2, radius = 0.5f;
};

class CharacterController : public Collider {};

// Which of the 32 layers meet; all do unless told otherwise.
struct LayerCollisions {
    static bool Get(int one, int other);
    static void Set(int one, int other, bool collide);
};

}  // namespace engine
