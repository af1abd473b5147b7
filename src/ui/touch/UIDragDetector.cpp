/*
 * Turns drags into movement in canvas units and, on release, into at most one swipe. OnDrag keeps
 * the latest step in drag_ and the way since the last turn in total_; OnPointerUp judges sideways
 * swipes by the step and vertical ones by the way, then clears both.
 */
#include "ui/touch/UIDragDetector.h"

#include "engine/ui/Canvas.h"

using namespace engine;

void UIDragDetector::Describe(TypeBuilder<UIDragDetector>& type) {
    type.Base<Component>();
    FIELDS(OnDragUp, OnDragDown, OnDragLeft, OnDragRight, OnDraging, OnPressDown);
}

void UIDragDetector::OnPointerDown(const Touch&) {
    isDown_ = true;
    total_ = Vec2(0);
    OnPressDown();
}

// Adds up steps in one direction and starts afresh on a turn: 30 followed by -5 gives -5, not 25.
static float Grow(float total, float delta) {
    bool sameWay = total > 0 ? delta > 0 : delta <= 0;
    return sameWay ? total + delta : delta;
}

void UIDragDetector::OnDrag(const Touch& touch) {
    if (!isDown_) return;
    RectTransform* rect = RectTransform::From(*this);
    Canvas* canvas = rect ? rect->GetCanvas() : nullptr;
    // On a canvas of scale 1.5, 30 pixels become 20 units.
    drag_ = touch.delta / (canvas ? canvas->Scale() : 1);
    total_ = {Grow(total_.x, drag_.x), Grow(total_.y, drag_.y)};
    OnDraging(drag_);
}

void UIDragDetector::OnPointerUp(const Touch&) {
    constexpr float MinVertical = 100;
    isDown_ = false;
    // Sideways is tested first, so a slanting move that passes both limits reports only left or
    // right.
    if (drag_.x > minSwipeValue_) {
        OnDragRight(drag_.x);
    } else if (drag_.x < -minSwipeValue_) {
        OnDragLeft(drag_.x);
    } else if (total_.y > MinVertical) {
        OnDragDown(drag_.y);
    } else if (total_.y < -MinVertical) {
        OnDragUp(drag_.y);
    }
    total_ = drag_ = Vec2(0);
}
