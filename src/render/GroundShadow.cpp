#include "render/GroundShadow.h"

#include "engine/gpu/Renderer.h"

using namespace engine;

void GroundShadow::Describe(TypeBuilder<GroundShadow>& type) {
    type.Base<Component>();
    FIELDS(CharacterRoot, size, strength);
}

// Rings around the middle, each fainter than the one inside.
static std::shared_ptr<Mesh> ShadowDisc(Vec2 size, float strength) {
    constexpr int Rings = 6, Around = 32;
    std::vector<Vec3> points{{0, 0, 0}};
    std::vector<Color> colors{{0, 0, 0, strength}};
    std::vector<int32_t> triangles;
    for (int ring = 1; ring <= Rings; ++ring) {
        const float out = float(ring) / Rings, faint = (1 + std::cos(out * glm::pi<float>())) / 2;
        for (int i = 0; i < Around; ++i) {
            const float angle = float(i) / Around * 2 * glm::pi<float>();
            points.emplace_back(std::cos(angle) * out * size.x / 2, std::sin(angle) * out * size.y / 2, 0);
            colors.push_back({0, 0, 0, strength * faint});
            const int at = 1 + (ring - 1) * Around, next = (i + 1) % Around;
            if (ring == 1) {
                triangles.insert(triangles.end(), {0, at + next, at + i});
            } else {
                const int in = at - Around;
                triangles.insert(triangles.end(), {in + i, in + next, at + i, at + i, in + next, at + next});
            }
        }
    }
    auto mesh = std::make_shared<Mesh>();
    mesh->name = "Ground shadow";
    mesh->SetVertices(std::move(points));
    mesh->SetColors(std::move(colors));
    mesh->SetTriangles(std::move(triangles));
    return mesh;
}

void GroundShadow::OnCreated() {
    auto paint = std::make_shared<Material>(Shader::Find("UI/Default"));
    paint->name = "Ground shadow";
    paint->SetRenderQueue(1001);  // on the backdrop, below her feet
    Owner().AddComponent<MeshFilter>().mesh = ShadowDisc(size, strength);
    auto& renderer = Owner().AddComponent<MeshRenderer>();
    renderer.SetSharedMaterial(paint);
    renderer.castShadows = renderer.receiveShadows = false;
}

void GroundShadow::OnLateUpdate() {
    const Transform* her = CharacterRoot && CharacterRoot->ChildCount() > 0 ? CharacterRoot->Child(0) : nullptr;
    const float scale = her ? her->LocalScale().x * CharacterRoot->LocalScale().x : 0;
    GetTransform().SetLocalScale(Vec3(scale));
    if (her) GetTransform().SetPosition(her->Position());
}
