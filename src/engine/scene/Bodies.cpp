/*
 * Lists the fields of bodies and colliders for their type descriptions, and keeps a table of the
 * layer pairs that don't meet.
 */
#include "engine/scene/Bodies.h"

#include "engine/base/Errors.h"

namespace engine {

void RigidBody::Describe(TypeBuilder<RigidBody>& type) {
    type.Base<Component>();
    FIELDS(kinematic, useGravity, velocity, angularVelocity);
}
void BoxCollider::Describe(TypeBuilder<BoxCollider>& type) {
    type.Base<Collider>();
    FIELDS(center, size);
}
void CapsuleCollider::Describe(TypeBuilder<CapsuleCollider>& type) {
    type.Base<Collider>();
    FIELDS(direction, center, height, radius);
}
static std::array<uint32_t, 32> apart;  // a bit for each layer that one doesn't meet

// Checks both layers, since one is an index and the other becomes a shift count, which has to stay
// below 32.
static uint32_t& Apart(int one, int other) {
    if (std::min(one, other) < 0 || std::max(one, other) > 31) {
        throw OutOfRangeError("There are layers 0 to 31", "layer");
    }
    return apart[size_t(one)];
}
bool LayerCollisions::Get(int one, int other) {
    return (Apart(one, other) >> other & 1) == 0;
}
void LayerCollisions::Set(int one, int other, bool collide) {
    // Writes both orders, so that Get answers alike for either: Set(3, 5, false) sets bit 5 of
    // apart[3] and bit 3 of apart[5].
    for (auto [a, b] : {std::pair(one, other), std::pair(other, one)}) {
        Apart(a, b) &= ~(1u << b);
        if (!collide) Apart(a, b) |= 1u << b;
    }
}

}  // namespace engine
