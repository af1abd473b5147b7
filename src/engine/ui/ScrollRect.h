// An area that shows a part of something larger, which the finger moves: it follows, runs on, slows down and springs
// back at its ends. Drags along an axis that it doesn't scroll go to the area around it.
#pragma once

#include "engine/ui/Graphic.h"
#include "engine/ui/Pointers.h"

namespace engine {

class ScrollRect : public Component, public PointerHandler {
    DESCRIBED(ScrollRect)
public:
    Ref<RectTransform> content;
    Ref<RectTransform> viewport;  // its own rectangle where none is set
    bool horizontal = false, vertical = true;
    bool inertia = true, elastic = true;
    float deceleration = 0.12f;  // the share of the speed that is left after a second
    Event<Vec2> onValueChanged;  // the place, 0 to 1 on both axes

    // 0 is the left or lower end, 1 the right or upper end.
    float HorizontalPosition() const { return NormalizedPosition().x; }
    float VerticalPosition() const { return NormalizedPosition().y; }
    void SetHorizontalPosition(float position);
    void SetVerticalPosition(float position);
    Vec2 NormalizedPosition() const;
    // Units a second, as the content moves.
    Vec2 Velocity() const { return velocity_; }
    void SetVelocity(Vec2 velocity) { velocity_ = velocity; }
    void StopMovement() { velocity_ = Vec2(0); }
    bool Dragging() const { return dragging_; }

    RectTransform& GetRect() const { return RectOf(*this); }
    RectTransform& GetViewport() const { return viewport ? *viewport : GetRect(); }

    uint32_t PointerKinds() const override { return Drag | PointerHandler::Wheel; }
    bool Catches(const Touch& touch) override;
    bool TakesDrag(const Touch& touch) const override;
    void OnBeginDrag(const Touch& touch) override;
    void OnDrag(const Touch& touch) override;
    void OnEndDrag(const Touch& touch) override;
    void OnWheel(const Touch& touch, Vec2 lines) override;
    void OnLateUpdate() override;
    void OnDisabled() override;

protected:
    // How far the content may still move to either side, as x: to the lower end, y: to the upper end; lists that make
    // their items as they come know better than the content's size.
    virtual Vec2 Room(Axis axis) const;
    // Moves the content; all ways to scroll end here.
    virtual void MoveContent(Vec2 by);
    bool Scrolls(Axis axis) const { return axis == Axis::Horizontal ? horizontal : vertical; }
    virtual bool Stirred();
    float ViewportSize(Axis axis) const { return GetViewport().Size()[int(axis)]; }

private:
    void SetPosition(Axis axis, float position);
    Vec2 velocity_{0}, grabbed_{0}, pulled_{0}, lastPlace_{-1};
    uint32_t seen_[2] = {};  // versions of content and viewport at the last look
    bool dragging_ = false;
};

}  // namespace engine
