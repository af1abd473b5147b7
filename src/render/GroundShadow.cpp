/*
 * Lays three flat discs under the avatar, a wide faint one and a small dark one for each foot.
 * OnCreated builds the meshes once, so sizes and strengths changed later have no effect.
 * OnLateUpdate then moves and scales the whole to her, and PlaceFoot sets each foot's disc by the
 * height of its toe.
 */
#include "render/GroundShadow.h"

#include "character/import/CharacterComponent.h"
#include "engine/gpu/Renderer.h"

using namespace engine;

void GroundShadow::Describe(TypeBuilder<GroundShadow>& type) {
    type.Base<Component>();
    FIELDS(CharacterRoot, size, strength, footSize, footStrength);
}

// Rings around the middle, each fainter than the one inside.
static std::shared_ptr<Mesh> ShadowDisc(Vec2 size, float strength) {
    constexpr int Rings = 6, Around = 32;
    std::vector<Vec3> points{{0, 0, 0}};
    std::vector<Color> colors{{0, 0, 0, strength}};
    std::vector<int32_t> triangles;
    for (int ring = 1; ring <= Rings; ++ring) {
        // A cosine fall: full strength in the middle, half of it at half the way out, 0 on the
        // last ring, so the rim shows no edge.
        const float out = float(ring) / Rings, faint = (1 + std::cos(out * glm::pi<float>())) / 2;
        for (int i = 0; i < Around; ++i) {
            const float angle = float(i) / Around * 2 * glm::pi<float>();
            points.emplace_back(std::cos(angle) * out * size.x / 2, std::sin(angle) * out * size.y / 2, 0);
            colors.push_back({0, 0, 0, strength * faint});
            // Point 0 is the middle, so ring 1 starts at 1 and ring 2 at 33. The remainder joins
            // the last point of a ring to its first.
            const int at = 1 + (ring - 1) * Around, next = (i + 1) % Around;
            if (ring == 1) {
                triangles.insert(triangles.end(), {0, at + next, at + i});
            } else {
                const int in = at - Around;
                // Two triangles fill each gap between rings, wound the same way as those in the
                // middle.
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
    paint_ = std::make_shared<Material>(Shader::Find("UI/Default"));
    paint_->name = "Ground shadow";
    paint_->SetRenderQueue(1001);  // on the backdrop, below her feet
    AddDisc("Around", ShadowDisc(size, strength));
    const auto foot = ShadowDisc(footSize, footStrength);
    for (auto& place : feet_) place = &AddDisc("Foot", foot);
}

Transform& GroundShadow::AddDisc(const char* name, const std::shared_ptr<Mesh>& disc) {
    auto& object = SceneObject::Create(name, &GetTransform());
    object.layer = Owner().layer;
    object.AddComponent<MeshFilter>().mesh = disc;
    auto& renderer = object.AddComponent<MeshRenderer>();
    renderer.SetSharedMaterial(paint_);
    renderer.castShadows = renderer.receiveShadows = false;
    return object.GetTransform();
}

void GroundShadow::OnLateUpdate() {
    const Transform* her = CharacterRoot && CharacterRoot->ChildCount() > 0 ? CharacterRoot->Child(0) : nullptr;
    // The length of the first column is her scale in the world. Without a character it is 0, which
    // makes all the discs vanish.
    const float scale = her ? glm::length(Vec3(her->LocalToWorld()[0])) : 0;
    GetTransform().SetLocalScale(Vec3(scale));
    if (!her) return;
    GetTransform().SetPosition(her->Position());
    const auto* figure = her->GetComponent<Kovrel::Efa::CharacterComponent>();
    const Ref<Transform> toes[] = {figure ? figure->LeftToe : nullptr, figure ? figure->RightToe : nullptr};
    for (size_t i = 0; i < feet_.size(); ++i)
        PlaceFoot(*feet_[i], toes[i].Get(), figure ? figure->ShoeHeight() : 0, scale);
}

// It lies where her sole is, and goes when the foot is raised. Many poses hold a standing foot a little too high: the
// shadow then comes up to it.
void GroundShadow::PlaceFoot(Transform& shadow, const Transform* toe, float sole, float scale) {
    // In her own measure, before scaling.
    constexpr float JointHeight = 0.029f, Gap = 0.007f, Standing = 0.03f, Raised = 0.1f;
    float near = 0;
    if (toe && toe->Parent() && scale > 0) {
        const Vec3 ground = GetTransform().Position(), tip = toe->Position(), ankle = toe->Parent()->Position();
        // Dividing by the scale makes the height comparable with the constants. At scale 2, with a
        // sole of 0.02 and the toe 0.228 above the ground, up is 0.114 - 0.02 - 0.029 = 0.065.
        // That is halfway between Standing and Raised, so near is 0.5.
        const float up = std::max((tip.y - ground.y) / scale - sole - JointHeight, 0.f);
        near = 1 - glm::smoothstep(Standing, Raised, up);
        shadow.SetLocalPosition({(0.3f * tip.x + 0.7f * ankle.x - ground.x) / scale, Gap + std::min(up, Standing), 0});
    }
    // For a near of 0.5 the disc has 0.7 of its width and half its height. At 0, also when there
    // is no toe, it has no height and can't be seen.
    shadow.SetLocalScale({0.4f + 0.6f * near, near, 1});
}
