#include "engine/scene/Bodies.h"

namespace engine {

void RigidBody::Describe(TypeBuilder<RigidBody>& type) {
    type.Base<Component>();
    FIELDS(kinematic, useGravity);
}
void BoxCollider::Describe(TypeBuilder<BoxCollider>& type) {
    type.Base<Component>();
    FIELDS(center, size);
}
void CapsuleCollider::Describe(TypeBuilder<CapsuleCollider>& type) {
    type.Base<Component>();
    FIELDS(direction, center, height, radius);
}

}  // namespace engine
