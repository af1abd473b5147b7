#include "character/OrthographicCameraSetup.h"

#include "character/PostProcessLayer.h"
#include "character/import/CharacterComponent.h"
#include "core/KovrelDebugTrace.h"
#include "engine/base/Errors.h"
#include "engine/gpu/Graphics.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"

using namespace engine;

static constexpr float AnimationSeconds = .5f;
static constexpr float LowestPan = -2.15f;  // her head is in the picture, at zoom level 1

void OrthographicCameraSetup::Describe(TypeBuilder<OrthographicCameraSetup>& type) {
    type.Base<Component>();
    FIELDS(Camera, PostProcessing, CharacterRoot, Standing, CharacterTongue, speed);
}

// What runs jumps to its end, and whoever waits for it hears so.
void OrthographicCameraSetup::FinishAnimation() {
    if (auto running = std::exchange(_sequence, std::nullopt)) running->Complete();
}

void OrthographicCameraSetup::KillAnimations() {
    if (auto running = std::exchange(_sequence, std::nullopt)) running->Kill();
}

void OrthographicCameraSetup::MoveBody(Vec3 position, const Vec3* scale, Call cb) {
    Transform* body = _body.Get();
    _sequence.emplace();
    _sequence->Target(body).Insert(
        0, Tween::To([body] { return body->LocalPosition(); }, [body](Vec3 at) { body->SetLocalPosition(at); },
                     position, AnimationSeconds));
    if (scale) {
        _sequence->Insert(0, Tween::To([body] { return body->LocalScale(); },
                                       [body](Vec3 size) { body->SetLocalScale(size); }, *scale, AnimationSeconds));
    }
    if (cb) _sequence->OnComplete(std::move(cb));
}

void OrthographicCameraSetup::StandStill() {
    FinishAnimation();
    _room.Complete();
    FollowHead(std::numeric_limits<float>::infinity());
}

void OrthographicCameraSetup::LeaveRoom(bool room, float widest) {
    constexpr float Smaller = .915f, Lower = -.024f;
    Transform* place = Standing.Get();
    const float size = std::min(room ? Smaller : 1, widest);
    _room.Kill();
    if (!place || place->LocalScale().x == size) return;
    _room = Tween::To([place] { return place->LocalScale().x; },
                      [place](float now) {
                          place->SetLocalScale(Vec3(now));
                          place->SetLocalPosition({0, Lower * (1 - now) / (1 - Smaller), 0});
                      },
                      size, AnimationSeconds)
                .Target(place);
}

void OrthographicCameraSetup::SetZoom(int zoomLevel, Call cb, int index) {
    if (!CharacterRoot || CharacterRoot->ChildCount() == 0) return;
    _body = CharacterRoot->Child(index == 0 ? 0 : CharacterRoot->ChildCount() - 1);
    FinishAnimation();
    LeaveRoom(false);
    Vec3 position(0), scale(1);
    if (zoomLevel == 0) {
        _followTransform = nullptr;
        const Vec3 at = Camera->GetTransform().Position();
        Camera->GetTransform().SetPosition({0, at.y, at.z});
    } else if (zoomLevel == 1 || zoomLevel == 2) {
        position.y = zoomLevel == 1 ? LowestPan : -5;
        scale = Vec3(zoomLevel == 1 ? 2.2f : 4);
        _followTransform = CharacterTongue;
    }
    // So near, heels would lift her eyes out of the picture.
    auto* her = zoomLevel == 2 ? _body->GetComponent<Kovrel::Efa::CharacterComponent>() : nullptr;
    if (her) position.y -= (her->HeelHeight() + her->ShoeHeight()) * scale.y;
    MoveBody(position, &scale, std::move(cb));
}

void OrthographicCameraSetup::SetPan(int zoomLevel, int panLevel, Call cb) {
    if (zoomLevel != 1 || !CharacterRoot || CharacterRoot->ChildCount() == 0) return;
    _body = CharacterRoot->Child(0);
    FinishAnimation();
    MoveBody({0, panLevel == 0 ? LowestPan : panLevel == 1 ? LowestPan / 2 : 0, 0}, nullptr, std::move(cb));
}

void OrthographicCameraSetup::OnLateUpdate() {
    FollowHead(speed * Time::Delta());
}

void OrthographicCameraSetup::FollowHead(float reach) {
    if (!_followTransform || !Camera) return;
    const Vec3 at = Camera->GetTransform().Position();
    const float way = _followTransform->Position().x - at.x;
    Camera->GetTransform().SetPosition({at.x + std::clamp(way, -reach, reach), at.y, at.z});
}

// How far she stands to the left on a screen of that shape.
static float DressupCameraX(float aspect) {
    auto between = [aspect](float low, float high) { return aspect > low && aspect < high; };
    if (between(1.49f, 1.51f) || between(1.77f, 1.78f) || between(1.3f, 1.34f)) return .9f;
    return between(1.58f, 1.61f) ? .95f : 1.06f;
}

void OrthographicCameraSetup::SetupDressupCamera() {
    const auto* main = engine::Camera::Main();
    const float screen = float(Graphics::Width()) / float(std::max(1, Graphics::Height()));
    Camera->rect = {0, 0, 1, 1};
    Camera->depth = 2;
    Camera->GetTransform().SetLocalPosition({DressupCameraX(main ? main->Aspect() : screen), 0, 0});
    CharacterRoot->SetLocalScale(Vec3(DressupCameraScale));
}

void OrthographicCameraSetup::AvatarZoomToFace(bool isHeel) {
    Camera->orthographicSize = .25f;
    Camera->GetTransform().SetLocalPosition({.27f, isHeel ? .75f : .7f, 0});
    _followTransform = CharacterTongue;
}

void OrthographicCameraSetup::AvatarResetZoom() {
    Camera->orthographicSize = 1;
    SetupDressupCamera();
}

void OrthographicCameraSetup::ChangeToDialogMode() {
    Camera->orthographicSize = .65f;
    Camera->rect = {0, 0, 1, 1};
    Camera->depth = 4;
    Camera->GetTransform().SetLocalPosition({.58f, .42f, 0});
}

void OrthographicCameraSetup::ChangeToShareOutfitMode() {
    Camera->rect = {.325f, .09f, .35f, .9f};
    Camera->depth = 4;
}

void OrthographicCameraSetup::ResetCameraSettings() {
    Camera->orthographicSize = 1;
    Camera->rect = {0, 0, 1, .9f};
    Camera->depth = 2;
    Camera->GetTransform().SetLocalPosition(Vec3(0));
    CharacterRoot->SetLocalScale(Vec3(.95f));
}

void OrthographicCameraSetup::SetupDressupSnapshotCamera() {
    _oldMask = Camera->cullingMask;
    _oldCamDepth = Camera->depth;
    LeaveRoom(false);
    _room.Complete();
    CharacterRoot->SetLocalScale(Vec3(ContestCameraScale));
    Camera->cullingMask = Scene::LayerMask({"Avatar", "AvatarBackground"});
    Camera->depth = 10;
    Camera->GetTransform().SetLocalPosition(Vec3(0));
    Camera->rect = {0, 0, 1, 1};
}

void OrthographicCameraSetup::RevertDressupSnapshotCamera() {
    Camera->cullingMask = _oldMask;
    Camera->depth = _oldCamDepth;
    Camera->rect = {0, 0, 1, .9f};
    CharacterRoot->SetLocalScale(Vec3(DressupCameraScale));
}

void OrthographicCameraSetup::TakeSnapShotWith2Textures(int width, int height,
                                                        std::function<void(Photo, Photo)> onCaptured,
                                                        Call onCaptureFailed) {
    StartRoutine(TakeSnapShotWithTextures(width, height, std::move(onCaptured), std::move(onCaptureFailed)));
}

Routine OrthographicCameraSetup::TakeSnapShotWithTextures(int width, int height,
                                                          std::function<void(Photo, Photo)> onCaptured,
                                                          Call onCaptureFailed) {
    co_await EndOfFrame();
    co_await EndOfFrame();
    try {
        const auto [white, black] = Photograph(width, height);
        if (onCaptured) onCaptured(white, black);
    } catch (const std::exception& e) {
        Kovrel::KovrelDebugTrace::Error("Capture error:{0}", e.what());
        if (onCaptureFailed) onCaptureFailed();
    }
}

std::pair<OrthographicCameraSetup::Photo, OrthographicCameraSetup::Photo> OrthographicCameraSetup::Photograph(
    int width, int height) {
    if (!Camera || width < 1 || height < 1) throw ArgumentError("A photo needs a camera and a size.");
    // The camera and the active target are as before afterwards, however the photo ends.
    struct Borrowed {
        engine::Camera& camera;
        std::shared_ptr<RenderTexture> target;
        CameraClear clear = camera.clear;
        Color background = camera.backgroundColor;
        std::shared_ptr<RenderTexture> cameraTarget = camera.targetTexture, active = RenderTexture::Active();
        ~Borrowed() {
            camera.targetTexture = cameraTarget;
            RenderTexture::SetActive(active);
            if (target) RenderTexture::ReleaseTemporary(target);
            camera.clear = clear;
            camera.backgroundColor = background;
        }
    } borrowed{*Camera, RenderTexture::GetTemporary(width, height, 24, TargetFormat::ARGB32, 8)};
    if (!borrowed.target) throw InvalidOperationError("The device can't make a photo of this size.");

    Camera->clear = CameraClear::SolidColor;
    Camera->targetTexture = borrowed.target;
    auto shoot = [&](Color background) {
        Camera->backgroundColor = background;
        Camera->Render();
        RenderTexture::SetActive(borrowed.target);
        auto photo = std::make_shared<Texture2D>(width, height, TextureFormat::ARGB32);
        photo->ReadPixels({0, 0, float(width), float(height)});
        photo->Apply();
        return photo;
    };
    Photo black = shoot(Color::Black), white = shoot(Color::White);
    return {white, black};
}
