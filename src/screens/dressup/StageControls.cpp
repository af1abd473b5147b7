/*
 * Turns drags, the zoom button and the panel's folding into moves of the stage's camera, the
 * backdrop and the avatar. Levels are stored at any time but reach the stage only after
 * ConnectStage, and zooming lifts the camera's rectangle only after PlaceCamera. Slide, lift and
 * spin have a tween each, so they can overlap. panelOpen_ tells where the panel is heading and
 * decides the avatar's size. Without an avatar or a stage the steps that need them are skipped.
 */
#include "screens/dressup/StageControls.h"

#include "character/CharacterManager.h"
#include "character/OrthographicCameraSetup.h"
#include "character/import/CharacterComponent.h"
#include "engine/scene/Bodies.h"
#include "ui/view/UIViewController.h"

using namespace engine;

static constexpr float CameraSeconds = .5f, PanelSeconds = .5f, SpinSeconds = 1;

static OrthographicCameraSetup* StageOfAvatar() {
    return CharacterManager::Instance ? CharacterManager::Instance->OrthographicCameraSetup.Get() : nullptr;
}
static float ScreenHeight() {
    return RectOf(UIViewController::Instance()->UICamera()).Height();
}
static Transform* AvatarRoot() {
    const auto character = CharacterManager::Instance ? CharacterManager::Instance->MainCharacter() : nullptr;
    return character && character->CharacterComponent ? &character->CharacterComponent->GetTransform() : nullptr;
}

void StageControls::ConnectStage(const Ref<DressupBackgroundView>& backdrop) {
    backdrop_ = backdrop;
    connected_ = true;
    if (backdrop_) DragDetector = backdrop_->DragDetector;
    if (DragDetector) {
        auto hear = [this](auto handler) {
            // These controls are part of the view, so tying the handlers to its life keeps them
            // from using `this` after it has gone.
            return WhileAlive(&view_, [this, handler](auto... moved) { (this->*handler)(moved...); });
        };
        DragDetector->OnPressDown.Add(hear(&StageControls::OnPressDown));
        DragDetector->OnDragDown.Add(hear(&StageControls::OnDragDown));
        DragDetector->OnDragUp.Add(hear(&StageControls::OnDragUp));
        DragDetector->OnDraging.Add(hear(&StageControls::OnDraging));
        DragDetector->OnDragLeft.Add(hear(&StageControls::OnDragLeftWithDeltaX));
        DragDetector->OnDragRight.Add(hear(&StageControls::OnDragRightWithDeltaX));
    }
    // Levels set before connecting were only stored; this applies them.
    OnZoomChanged();
    OnPanChanged();
}

void StageControls::SetZoomLevel(int level) {
    _ZoomLevel = level;
    if (connected_) OnZoomChanged();
}
void StageControls::SetPanLevel(int level) {
    _PanLevel = level;
    if (connected_) OnPanChanged();
}
void StageControls::NextZoomLevel() {
    // It is read when a zoom ends, not when it starts, so a zoom still under way from the setup
    // also ends as the player's.
    initZoomLevel = false;
    // Goes 0, 1, 2 and back to 0.
    SetZoomLevel(_ZoomLevel + 1 > 2 ? 0 : _ZoomLevel + 1);
}

void StageControls::OnZoomChanged() {
    auto finished = WhileAlive(&view_, [this] {
        if (view_.ViewModel()) OnZoomFinished(initZoomLevel);
    });
    if (auto* stage = StageOfAvatar()) stage->SetZoom(_ZoomLevel, finished, 0);
    StandBelowHeadline();
    if (backdrop_) backdrop_->OnZoom(_ZoomLevel, nullptr, CameraSeconds);
    // Until PlaceCamera has run, the rectangle has no proper place to be lifted from.
    if (!placed_ || !StageOfAvatar()) return;
    auto* camera = StageOfAvatar()->Camera.Get();
    // Two lifts would pull at the same rect.y. The new one starts from wherever the old one
    // stopped.
    lift_.Kill();
    lift_ = Tween::To([camera] { return camera->rect.y; }, [camera](float y) { camera->rect.y = y; },
                      RoomBelow() / ScreenHeight(), CameraSeconds)
                .Target(camera);
}
void StageControls::StandBelowHeadline() {
    if (auto* stage = StageOfAvatar(); stage && _ZoomLevel == 0)
        stage->LeaveRoom(HasHeadline(), SizeOnStage(panelOpen_));
}
// She grows with the height of the screen, the place beside the panel doesn't: there her elbows fit with her hands on
// her hips.
float StageControls::SizeOnStage(bool panelOpen) {
    constexpr float Elbows = .9f;
    if (!panelOpen) return 1;
    const float top = UIViewController::Instance()->TopOffset();
    // Shrinks her by as much as the screen is taller than the reference. With a reference height
    // of 1920, a screen of 2400 and no top offset, it is 0.9 * 0.8 = 0.72.
    return Elbows * (Canvas::ReferenceSize.y - top) / (ScreenHeight() - top);
}
void StageControls::OnPanChanged() {
    if (auto* stage = StageOfAvatar()) stage->SetPan(_ZoomLevel, _PanLevel);
    if (backdrop_) backdrop_->OnPan(_ZoomLevel, _PanLevel, nullptr, CameraSeconds);
}

void StageControls::OnPressDown() {
    rotateTween.Kill();
}
void StageControls::OnDragDown(float) {
    // From the nearest zoom a drag first leads back to the middle one. Only there does it change
    // the pan, which stays within 0 and 2; at zoom 0 it does nothing.
    if (_ZoomLevel == 2) return SetZoomLevel(1);
    if (_ZoomLevel == 1) SetPanLevel(std::min(_PanLevel + 1, 2));
}
void StageControls::OnDragUp(float) {
    if (_ZoomLevel == 2) return SetZoomLevel(1);
    if (_ZoomLevel == 1) SetPanLevel(std::max(_PanLevel - 1, 0));
}
void StageControls::OnDraging(Vec2 delta) {
    RotateCharacterBySwipe(delta.x, TouchWidth());
    OnTurned(delta.x);
}
void StageControls::OnDragLeftWithDeltaX(float) {
    // Both directions use the same formula: the sign of the total drag decides which way she
    // spins, and its length how far.
    lerpRotateCharacter(-DragDetector->getTotalDragX(), TouchWidth());
}
void StageControls::OnDragRightWithDeltaX(float) {
    lerpRotateCharacter(-DragDetector->getTotalDragX(), TouchWidth());
}

float StageControls::TouchWidth() const {
    const auto* area = DragDetector ? DragDetector->GetComponent<BoxCollider>() : nullptr;
    // The reference width stands in for a missing or zero-sized collider, since the callers divide
    // by the result.
    return area && area->size.x > 0 ? area->size.x : Canvas::ReferenceSize.x;
}

void StageControls::RotateCharacterBySwipe(float delta, float sizeX) {
    // A swipe over the whole width makes half a turn, against the sign of delta: 100 of 400 gives
    // -45 degrees.
    if (auto* her = AvatarRoot()) her->Rotate({0, delta / sizeX * -180, 0});
}

void StageControls::lerpRotateCharacter(float deltaY, float sizeX) {
    auto* her = AvatarRoot();
    if (!her) return;
    // The whole way, however often that is round.
    const float from = her->LocalEuler().y, to = from + deltaY / sizeX * 720;
    // Half the touch width is a full turn: from 30 degrees, 200 of 400 leads to 390. The angle is
    // tweened as a plain number, so it runs through all 360 degrees instead of ending at once
    // where it began.
    rotateTween = Tween::To([from] { return from; },
                            [her](float y) {
                                her->SetLocalEuler({0, y, 0});
                            },
                            to, SpinSeconds)
                      .Target(her);
}

void StageControls::MoveCamera(float x, const Action<>& callBack) {
    auto* stage = StageOfAvatar();
    // The callback still comes, at once, so that a caller waiting for the move goes on without a
    // stage.
    if (!stage) return callBack();
    auto* camera = stage->Camera.Get();
    slide_ =
        Tween::To([camera] { return camera->rect.x; }, [camera](float at) { camera->rect.x = at; }, x, PanelSeconds)
            .Ease(Ease::InOutQuad)
            .Target(camera)
            .OnComplete([callBack] { callBack(); });
}

// The camera's picture hangs over the left edge by the panel's width; what is left of it is the free part of the
// screen.
static float BesidePanel(const RectTransform& panel) {
    // A panel 400 wide on a screen 1000 wide gives -0.4. The picture then spans -0.4 to 0.6, of
    // which 0 to 0.6 is on the screen.
    return -panel.Width() / RectOf(UIViewController::Instance()->UICamera()).Width();
}

void StageControls::ToggleExpand(bool checkIsExpanded, Action<> callBack) {
    auto* panel = RightPanelLayoutGroupRect.Get();
    const bool hidden = !panelOpen_;  // it may still be on its way
    // If IsExpanded() is true and the panel is open, hidden is false and nothing happens; if the
    // panel is folded away, both are true and it opens.
    if (checkIsExpanded && IsExpanded() != hidden) return;
    // Only the right edge's offset moves: 0 when open, PanelWidth further right when folded away.
    Tween::To([panel] { return panel->OffsetMax(); }, [panel](Vec2 corner) { panel->SetOffsetMax(corner); },
              Vec2(hidden ? 0 : PanelWidth, panel->OffsetMax().y), PanelSeconds)
        .Ease(Ease::InOutQuad)
        .Target(panel);
    MoveCamera(hidden ? BesidePanel(*Positioner) : 0, callBack);
    // Set before StandBelowHeadline, which takes her size from it, and before the tweens end, so
    // that another call midway turns the panel back.
    panelOpen_ = hidden;
    StandBelowHeadline();
    if (ExpandBtnImage) ExpandBtnImage->Rotate({0, hidden ? 180.f : -180.f, 0});
    OnPositionerMoved(hidden ? 1 : 0);
}

void StageControls::StandStill() {
    slide_.Complete();
    lift_.Complete();
    if (auto* stage = StageOfAvatar()) stage->StandStill();
    if (backdrop_) backdrop_->OnZoom(_ZoomLevel, nullptr, CameraSeconds);
}

float StageControls::RoomBelow() const {
    // On a screen 2000 high, a Positioner of 1200 and a top offset of 100 leave 700, which the
    // callers turn into a share of 0.35. From near it is 0, and the picture reaches the bottom
    // edge.
    return _ZoomLevel > 0 ? 0 : ScreenHeight() - Positioner->Height() - UIViewController::Instance()->TopOffset();
}

void StageControls::PlaceCamera() {
    auto* stage = StageOfAvatar();
    if (!stage || !Positioner) return;
    const float screen = ScreenHeight();
    stage->Camera->depth = 10;
    stage->Camera->goesOn = true;  // low panels leave room above them
    // The rectangle is in shares of the screen: x is moved by the panel, y by the room below. With
    // a top offset of 100 on 2000 its height is 0.95.
    stage->Camera->rect = {BesidePanel(*Positioner), RoomBelow() / screen, 1,
                           1 - UIViewController::Instance()->TopOffset() / screen};
    placed_ = true;
}
