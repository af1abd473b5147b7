// The soft shadow on which the avatar stands: without it she floats before her backdrop. Wide and faint around her,
// small and dark where a foot touches the ground. It goes with her when she is looked at from near.
#pragma once

#include "engine/gpu/Mesh.h"
#include "engine/scene/Component.h"
#include "engine/scene/Transform.h"

namespace engine {
class Material;
}

class GroundShadow : public engine::Component {
    DESCRIBED(GroundShadow)
public:
    engine::Ref<engine::Transform> CharacterRoot;            // whose first child it belongs to
    engine::Vec2 size{1.1f, 0.11f}, footSize{0.3f, 0.045f};  // metres
    float strength = 0.17f, footStrength = 0.62f;

    void OnCreated() override;
    void OnLateUpdate() override;

private:
    engine::Transform& AddDisc(const char* name, const std::shared_ptr<engine::Mesh>& disc);
    void PlaceFoot(engine::Transform& shadow, const engine::Transform* toe, float sole, float scale);

    std::shared_ptr<engine::Material> paint_;
    std::array<engine::Ref<engine::Transform>, 2> feet_;
};
