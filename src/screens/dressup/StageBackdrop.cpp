/*
 * Repeats the RawImage beside it on a quad that hangs on the stage's camera, placed anew in each
 * late update to cover the same area of the screen. Nothing is built until the stage, its running
 * camera and the RawImage are all there; Hang then makes the quad, and later frames only paint,
 * move and scale it. Disabling hides the quad, and the next update shows it again.
 */
#include "screens/dressup/StageBackdrop.h"

#include "character/OrthographicCameraSetup.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Style.h"

using namespace engine;

void StageBackdrop::Hang(Camera& camera) {
    auto mesh = std::make_shared<Mesh>();
    mesh->name = "Backdrop";
    // One unit wide and high around its centre, so that the local position is the picture's centre
    // and the local scale its size.
    mesh->SetVertices({{-.5f, -.5f, 0}, {-.5f, .5f, 0}, {.5f, .5f, 0}, {.5f, -.5f, 0}});
    mesh->SetUv({{0, 0}, {0, 1}, {1, 1}, {1, 0}});
    mesh->SetColors(std::vector<Color>(4, Color::White));
    mesh->SetTriangles({0, 1, 2, 0, 2, 3});
    paint_ = std::make_shared<Material>(Shader::Find("UI/Default"));
    paint_->name = mesh->name;
    paint_->SetRenderQueue(1000);  // before all that stands on the stage
    canvas_ = &SceneObject::Create(mesh->name, &camera.GetTransform());
    canvas_->layer = Scene::LayerByName("AvatarBackground");
    canvas_->AddComponent<MeshFilter>().mesh = mesh;
    auto& renderer = canvas_->AddComponent<MeshRenderer>();
    renderer.SetSharedMaterial(paint_);
    renderer.castShadows = renderer.receiveShadows = false;
}

void StageBackdrop::OnLateUpdate() {
    if (!stage_) stage_ = Scene::FindComponent<OrthographicCameraSetup>(true);
    Camera* camera = stage_ ? stage_->Camera.Get() : nullptr;
    const auto* image = GetComponent<RawImage>();
    if (!camera || !camera->Running() || !image) return;
    if (!canvas_) Hang(*camera);
    canvas_->SetActive(true);
    // Until the picture has come she stands before paper, also on a photo.
    const std::shared_ptr<Texture> texture = image->GetTexture();
    const bool there = Live(texture) != nullptr;
    paint_->SetTexture("_MainTex", there ? texture : Texture2D::White());
    paint_->SetColor("_Color", there ? Color::White : Style::GetColor("paper"));
    // It hangs on the camera, which may still move before the picture is drawn.
    const Rect seen = RectOf(*this).ScreenRect();
    // Just inside the far plane, where it lies behind the avatar without being cut off: a far
    // plane at 100 puts it at 99.
    const float far = camera->farPlane * .99f;
    const Mat4 toCamera = camera->View();
    const Vec3 low = MultiplyPoint(toCamera, camera->ScreenToWorld({seen.x, seen.y, far}));
    const Vec3 high = MultiplyPoint(toCamera, camera->ScreenToWorld({seen.XMax(), seen.YMax(), far}));
    // Both corners are in camera space, as the quad is the camera's child. Corners at x -2 and 4
    // give a centre of 1 and a width of 6.
    canvas_->GetTransform().SetLocalPosition((low + high) / 2.f);
    canvas_->GetTransform().SetLocalScale({high.x - low.x, high.y - low.y, 1});
}

void StageBackdrop::OnDisabled() {
    if (canvas_) canvas_->SetActive(false);
}

void StageBackdrop::OnDestroyed() {
    // The quad is a child of the camera and not of this object, so it has to be destroyed
    // separately.
    Destroy(canvas_.Get());
}
