// The stage on which the avatar is shown: her camera, the place where she stands, and the ways to look at her. The
// dress-up screen and the product preview zoom and pan here; it is she who moves and grows, not the camera.
#pragma once

#include "engine/gpu/Camera.h"
#include "engine/run/Tween.h"

class PostProcessLayer;

class OrthographicCameraSetup : public engine::Component {
    DESCRIBED(OrthographicCameraSetup)
public:
    using Call = std::function<void()>;
    using Photo = std::shared_ptr<engine::Texture2D>;

    static constexpr float ContestCameraScale = 1.03f, DressupCameraScale = 1;

    engine::Ref<engine::Camera> Camera;
    engine::Ref<PostProcessLayer> PostProcessing;
    engine::Ref<engine::Transform> CharacterRoot;
    engine::Ref<engine::Transform> Standing;         // above it, for LeaveRoom
    engine::Ref<engine::Transform> CharacterTongue;  // in her mouth: the camera follows it when it is near
    float speed = 1;                                 // with which it follows, units in a second

    // 0 shows her whole, 1 from the hips up, 2 the face. Of several on the stage an index other than 0 means the last.
    // `cb` runs half a second later, and never when nobody stands there.
    void SetZoom(int zoomLevel, Call cb = nullptr, int index = 0);
    // At zoom level 1 only: 0 shows her face, 2 her feet.
    void SetPan(int zoomLevel, int panLevel, Call cb = nullptr);
    void KillAnimations();
    // Whether a screen has a headline above her and a button below her feet: she then stands a little smaller between
    // them. Beside a panel on a long screen she stands at most as large as `widest`. Each SetZoom takes it back.
    void LeaveRoom(bool room, float widest = 1);
    void StandStill();  // what moves is at its end

    // Other layouts.
    void SetupDressupCamera();
    void AvatarZoomToFace(bool isHeel);
    void AvatarResetZoom();
    void ChangeToDialogMode();
    void ChangeToShareOutfitMode();
    void ResetCameraSettings();

    // The contest's photo shows her and her backdrop, over everything else.
    void SetupDressupSnapshotCamera();
    void RevertDressupSnapshotCamera();

    // Two pictures of the stage, before white and before black; what shines through differs between them. Exactly one
    // of the calls runs, two frames later.
    void TakeSnapShotWith2Textures(int width, int height, std::function<void(Photo white, Photo black)> onCaptured,
                                   Call onCaptureFailed = nullptr);
    std::pair<Photo, Photo> Photograph(int width, int height);  // inside the call; throws
    void DoSnapshot() { TakeSnapShotWith2Textures(256, 256, nullptr); }

    void OnLateUpdate() override;

private:
    void FinishAnimation();
    void FollowHead(float reach);
    void MoveBody(engine::Vec3 position, const engine::Vec3* scale, Call cb);
    engine::Routine TakeSnapShotWithTextures(int width, int height, std::function<void(Photo, Photo)> onCaptured,
                                             Call onCaptureFailed);

    uint32_t _oldMask = 0;
    float _oldCamDepth = 0;
    std::optional<engine::Sequence> _sequence;
    engine::Tween _room;
    engine::Ref<engine::Transform> _body, _followTransform;
};
