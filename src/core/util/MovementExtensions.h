// Small steps for moving and turning things, given as scene objects, transforms or plain points.
#pragma once

#include "engine/scene/Bodies.h"
#include "engine/scene/SceneObject.h"

namespace CoreExtensions {

struct Mover {
    engine::Transform& transform;
    Mover(engine::Transform& moved) : transform(moved) {}
    Mover(engine::SceneObject& moved) : transform(moved.GetTransform()) {}
};
struct Place {
    engine::Vec3 point;
    Place(engine::Vec3 world) : point(world) {}
    Place(const engine::Transform& at) : point(at.Position()) {}
    Place(const engine::SceneObject& at) : point(at.GetTransform().Position()) {}
};

struct TransformExtensions {
    static void SetLocalPositionX(engine::Transform& transform, float x);
    static void SetLocalRotationY(engine::Transform& transform, float angle);  // upright, whatever it was before
};

struct MovementExtensions {
    // Straight on by `speed` at most, never beyond the destination.
    static void MoveTowards_NoPhysics(Mover mover, Place destination, float speed);
    static void MoveTowardsInterpolate_NoPhysics(Mover mover, Place destination, float lerpPct);
    // These three go by the length of the frame.
    static void TeleportForward_NoPhysics(Mover mover, float speed);
    static void MoveTowards_WithPhysics(engine::RigidBody& body, engine::Vec3 movementDirection, float speed);
    static void MoveByForcePushing_WithPhysics(engine::RigidBody& body, engine::Vec3 moveDirection, float force);
    static void MoveByVelocity_WithPhysics(engine::RigidBody& body, engine::Vec3 movementDirection, float speed);
};

struct RotateExtensions {
    // In degrees about the mover's own axes.
    static void Rotate_DegreesPerSecond(Mover mover, engine::Vec3 direction, float timeInSeconds);
    static void RotateAroundAxis_X(Mover mover, float degrees, float timeInSeconds) {
        Rotate_DegreesPerSecond(mover, {degrees, 0, 0}, timeInSeconds);
    }
    static void RotateAroundAxis_Y(Mover mover, float degrees, float timeInSeconds) {
        Rotate_DegreesPerSecond(mover, {0, degrees, 0}, timeInSeconds);
    }
    static void RotateAroundAxis_Z(Mover mover, float degrees, float timeInSeconds) {
        Rotate_DegreesPerSecond(mover, {0, 0, degrees}, timeInSeconds);
    }
    static void LookAt(Mover object, Place target) { object.transform.LookAt(target.point); }
};

// Torques that turn a body towards a target, or upright again.
struct RigidbodyExtensions {
    static void LookAt(engine::RigidBody& body, Place target, float force);
    static void StabilizePitchAndRoll(engine::RigidBody& body, float stability, float speed);
    static void StabilizeRoll(engine::RigidBody& body, float stability, float speed);
};

struct MathExtensions {
    static float DistanceTo(Place from, Place to) { return glm::distance(from.point, to.point); }
    static engine::Vec3 Add(engine::Vec3 vector, engine::Vec3 other) { return vector + other; }
    static engine::Vec3 Add(engine::Vec3 vector, float x, float y, float z) { return vector + engine::Vec3(x, y, z); }
    static engine::Vec3 Subtract(engine::Vec3 vector, engine::Vec3 other) { return vector - other; }
    static engine::Vec3 Subtract(engine::Vec3 vector, float x, float y, float z) {
        return vector - engine::Vec3(x, y, z);
    }
};

}  // namespace CoreExtensions
