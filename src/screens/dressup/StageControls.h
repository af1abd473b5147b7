// How the player looks at the avatar: three steps of zoom, and the whole height at the middle one; a finger on the
// backdrop turns her, a quick one spins her. Part of the screens that show her beside a panel, which keeps her in the
// middle of what it leaves free.
#pragma once

#include "engine/ui/LayoutGroups.h"
#include "screens/dressup/DressupBackgroundView.h"

class StageControls {
public:
    // Set by the screen's template.
    engine::Ref<engine::RectTransform> RightPanelLayoutGroupRect, Positioner, ExpandBtnImage;
    engine::Ref<engine::LayoutElement> RightPanelLayoutElement;
    float PanelWidth = 0;  // from RightPanelLayoutElement

    // Either one moves camera and backdrop, also when it stays the same.
    int ZoomLevel() const { return _ZoomLevel; }
    void SetZoomLevel(int level);
    int PanLevel() const { return _PanLevel; }
    void SetPanLevel(int level);
    void NextZoomLevel();  // the zoom button
    void OnZoomChanged();
    void OnPanChanged();

    void OnPressDown();
    void OnDragDown(float deltaY);
    void OnDragUp(float deltaY);
    void OnDraging(engine::Vec2 delta);
    void OnDragLeftWithDeltaX(float deltaX);
    void OnDragRightWithDeltaX(float deltaX);
    void RotateCharacterBySwipe(float delta, float sizeX);
    void lerpRotateCharacter(float deltaY, float sizeX);
    void PlaySwipeRotation(float distance, float sizeX) { RotateCharacterBySwipe(distance, sizeX); }
    void PlaySwipeLerpRotation(float distance, float sizeX) { lerpRotateCharacter(distance, sizeX); }

    // For a photo: what still moves is at its end at once.
    void StandStill();

    // Folds the panel away or brings it back. With `checkIsExpanded` only when it isn't as IsExpanded() says.
    void ToggleExpand(bool checkIsExpanded, engine::Action<> callBack = nullptr);

    // How large she is while all of her is seen, so that she fits beside an open panel on long screens too.
    static float SizeOnStage(bool panelOpen);

protected:
    explicit StageControls(BaseView& view) : view_(view) {}
    ~StageControls() { rotateTween.Kill(); }

    // While the view is set up: from now on zoom and pan reach the stage, and the backdrop's fingers are heard.
    void ConnectStage(const engine::Ref<DressupBackgroundView>& backdrop);
    // Whenever the headline comes or goes.
    void StandBelowHeadline();
    // Two frames later, when the layout has settled.
    void PlaceCamera();

    bool PanelIsOpen() const { return panelOpen_; }
    // Seen whole, she stands above the buttons; from near, her body goes on to the edge of the screen.
    float RoomBelow() const;

    // What the screen does with it.
    virtual bool IsExpanded() const { return true; }
    virtual bool HasHeadline() const { return false; }  // above her, while all of her is seen
    virtual void OnZoomFinished(bool /*initial*/) {}    // before the player has used the zoom button
    virtual void OnTurned(float /*x*/) {}               // by a finger
    virtual void OnPositionerMoved(float /*shown*/) {}  // the panel begins to move: 1 in, 0 out

private:
    float TouchWidth() const;
    void MoveCamera(float x, const engine::Action<>& callBack);

    BaseView& view_;
    engine::Ref<DressupBackgroundView> backdrop_;
    engine::Ref<UIDragDetector> DragDetector;
    int _ZoomLevel = 0, _PanLevel = 0;
    bool initZoomLevel = true, connected_ = false, placed_ = false, panelOpen_ = true;
    engine::Tween rotateTween, slide_, lift_;
};
