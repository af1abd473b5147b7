/*
 * Moves and turns transforms and rigid bodies by one small step for each call, so a lasting motion
 * needs a call in every frame. The transform steps take effect at once, while the physics ones
 * hand the body a position, velocity, force or torque. Nothing is remembered between calls: each
 * step is worked out anew from the present pose, and the two stabilizers share one prediction of
 * where the body is tipping.
 */
#include "core/util/MovementExtensions.h"

#include "engine/run/Loop.h"

using namespace engine;

namespace CoreExtensions {

void TransformExtensions::SetLocalPositionX(Transform& transform, float x) {
    Vec3 position = transform.LocalPosition();
    position.x = x;
    transform.SetLocalPosition(position);
}
void TransformExtensions::SetLocalRotationY(Transform& transform, float angle) {
    transform.SetLocalEuler({0, angle, 0});
}

// `speed` is the distance covered by one call, not by one second. With 10 to go and a speed of 3
// it moves 3; with 2 to go it lands exactly on the destination. The test for 0 keeps a negative
// speed from dividing by a zero distance.
void MovementExtensions::MoveTowards_NoPhysics(Mover mover, Place destination, float speed) {
    Vec3 from = mover.transform.Position(), way = destination.point - from;
    float distance = glm::length(way);
    mover.transform.SetPosition(distance <= speed || distance == 0 ? destination.point : from + way / distance * speed);
}
// The fraction applies to what is left, so repeated calls slow down: at 0.5 a distance of 8
// becomes 4, then 2, then 1.
void MovementExtensions::MoveTowardsInterpolate_NoPhysics(Mover mover, Place destination, float lerpPct) {
    mover.transform.SetPosition(glm::mix(mover.transform.Position(), destination.point, Clamp01(lerpPct)));
}
void MovementExtensions::TeleportForward_NoPhysics(Mover mover, float speed) {
    mover.transform.Translate(Vec3(0, 0, 1) * Time::Delta() * speed);
}
void MovementExtensions::MoveTowards_WithPhysics(RigidBody& body, Vec3 movementDirection, float speed) {
    body.MovePosition(body.GetTransform().Position() + movementDirection * speed * Time::Delta());
}
void MovementExtensions::MoveByForcePushing_WithPhysics(RigidBody& body, Vec3 moveDirection, float force) {
    body.AddForce(moveDirection * force);
}
void MovementExtensions::MoveByVelocity_WithPhysics(RigidBody& body, Vec3 movementDirection, float speed) {
    body.velocity = movementDirection * speed;
}

// `timeInSeconds` multiplies the rate and is no duration: 90 degrees with a value of 2 turn 180
// degrees a second, or 3.6 in a frame of 0.02 seconds.
void RotateExtensions::Rotate_DegreesPerSecond(Mover mover, Vec3 direction, float timeInSeconds) {
    mover.transform.Rotate(direction * timeInSeconds * Time::Delta());
}

void RigidbodyExtensions::LookAt(RigidBody& body, Place target, float force) {
    Vec3 way = target.point - body.GetTransform().Position(), forward = body.GetTransform().Forward();
    // Rounding can push the dot product just past 1, where acos would give NaN, hence the clamp.
    float angle = glm::degrees(std::acos(std::clamp(glm::dot(Normalize(way), forward), -1.f, 1.f)));
    // `way` keeps its length here, so the torque grows with the distance as well as with the
    // angle.
    body.AddTorque(glm::cross(forward, way) * angle * force);
}

// From where the body's top is heading back to the sky.
static Vec3 Righting(const RigidBody& body, float stability, float speed) {
    // In radians, as angleAxis expects: turning at 2 with a stability of 0.5 and a speed of 4
    // looks 0.25 ahead. `speed` is a divisor and must not be 0.
    float angle = glm::length(body.angularVelocity) * stability / speed;
    return glm::cross(glm::angleAxis(angle, Normalize(body.angularVelocity)) * body.GetTransform().Up(), Vec3(0, 1, 0));
}
void RigidbodyExtensions::StabilizePitchAndRoll(RigidBody& body, float stability, float speed) {
    body.AddTorque(Righting(body, stability, speed) * speed);
}
void RigidbodyExtensions::StabilizeRoll(RigidBody& body, float stability, float speed) {
    Vec3 forward = body.GetTransform().Forward();
    // Keeps only the part of the torque about the forward axis, which leaves pitch alone.
    body.AddTorque(forward * glm::dot(Righting(body, stability, speed), forward) * speed);
}

}  // namespace CoreExtensions
