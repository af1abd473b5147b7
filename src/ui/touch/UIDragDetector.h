// Fingers on a backdrop: whoever stands on it is turned and moved with them, and a quick move over it is a swipe. The
// dress-up screen and the product preview listen. Distances are units of the canvas.
#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/Pointers.h"

class UIDragDetector : public engine::Component, public engine::PointerHandler {
    DESCRIBED(UIDragDetector)
public:
    // At most one when the finger is lifted, with the last distance moved. Up and down are those of the
    // picture under the finger: a finger that goes up reports OnDragDown.
    engine::Event<float> OnDragUp, OnDragDown, OnDragLeft, OnDragRight;
    engine::Event<engine::Vec2> OnDraging;
    engine::Event<> OnPressDown;

    // How far it went since it last turned back.
    float getTotalDragX() const { return total_.x; }
    float getTotalDragY() const { return total_.y; }
    void setDeltaXToSwipe(int value) { minSwipeValue_ = float(value); }

    uint32_t PointerKinds() const override { return Press | Drag; }
    void OnPointerDown(const engine::Touch& touch) override;
    void OnDrag(const engine::Touch& touch) override;
    void OnPointerUp(const engine::Touch& touch) override;

private:
    bool isDown_ = false;
    engine::Vec2 total_{0}, drag_{0};
    float minSwipeValue_ = 100;
};
