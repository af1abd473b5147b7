// Places and sizes rectangles by what they show. What changed is laid out once a frame, before drawing, and at once
// when somebody reads a size: nobody ever sees a size from before the change.
#pragma once

#include "engine/ui/RectTransform.h"

namespace engine {

// Corners, sides and the middle; for texts and for what a group places.
enum class Align {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};
// The share of free room that lies to the left, and above.
inline Vec2 AlignShare(Align align) {
    return {float(int(align) % 3) / 2, float(int(align) / 3) / 2};
}

// What something asks for along one axis. `flexible` is its share of the room that is left over.
struct LayoutSize {
    float min = 0, preferred = 0, flexible = 0;
};

// The side of a component that the layout talks to: it tells a size, fits its own rectangle or places the children.
class LayoutPart {
public:
    virtual ~LayoutPart() = default;

protected:
    friend class Layout;
    virtual void Measure(Axis, LayoutSize&) const {}
    virtual bool MeasuresLast() const { return false; }  // after the others, to overrule them
    virtual bool FitsItself() const { return false; }
    virtual void Fit(Axis) {}
    virtual bool PlacesChildren() const { return false; }
    virtual void Place(Axis) {}
    virtual bool LooksAtParent() const { return false; }
    void Join(const Component& self);
    void Leave(const Component& self);
};

class Layout {
public:
    // The new sizes can be read in the next statement.
    static void RebuildNow(RectTransform& rect);
    // What the rectangle shows wants another size now.
    static void Mark(RectTransform& rect);
    static void Settle() {
        if (pending_ && !busy_) SettleNow();
    }
    // What the rectangle's components ask for.
    static LayoutSize Measure(const RectTransform& rect, Axis axis);
    static float PreferredWidth(const RectTransform& rect) { return Measure(rect, Axis::Horizontal).preferred; }
    static float PreferredHeight(const RectTransform& rect) { return Measure(rect, Axis::Vertical).preferred; }

private:
    friend class LayoutPart;
    friend class RectTransform;
    static void SettleNow();
    static void Note(RectTransform& rect, uint8_t reason);
    static void Moved(RectTransform& rect);
    static void ChildrenChanged(RectTransform& rect);
    static void Forget(RectTransform& rect);
    static void Arrange(RectTransform& rect, Axis axis);
    static Vec4 SizesOf(const RectTransform& rect);
    static bool Places(const RectTransform& rect);
    static bool pending_, busy_;
};

// A component that takes part in the layout for as long as it is enabled.
class LayoutComponent : public Component, public LayoutPart {
public:
    RectTransform& GetRect() const { return RectOf(*this); }
    void OnEnabled() override { Join(*this); }
    void OnDisabled() override { Leave(*this); }

protected:
    // After a setting was changed.
    void Changed() {
        if (Running()) Layout::Mark(GetRect());
    }
    template <class V>
    void Change(V& value, const V& to) {
        if (value == to) return;
        value = to;
        Changed();
    }
};

// The sizes that a designer or a screen gives a part of a group; below 0: as its content wants.
class LayoutElement : public LayoutComponent {
    DESCRIBED(LayoutElement)
public:
    float MinWidth() const { return min_.x; }
    float MinHeight() const { return min_.y; }
    float PreferredWidth() const { return preferred_.x; }
    float PreferredHeight() const { return preferred_.y; }
    float FlexibleWidth() const { return flexible_.x; }
    float FlexibleHeight() const { return flexible_.y; }
    void SetMinWidth(float width) { Change(min_.x, width); }
    void SetMinHeight(float height) { Change(min_.y, height); }
    void SetPreferredWidth(float width) { Change(preferred_.x, width); }
    void SetPreferredHeight(float height) { Change(preferred_.y, height); }
    void SetFlexibleWidth(float share) { Change(flexible_.x, share); }
    void SetFlexibleHeight(float share) { Change(flexible_.y, share); }
    // Its group leaves it where it is.
    bool IgnoreLayout() const { return ignoreLayout_; }
    void SetIgnoreLayout(bool ignore);

protected:
    void Measure(Axis axis, LayoutSize& size) const override;
    bool MeasuresLast() const override { return true; }

private:
    Vec2 min_{-1}, preferred_{-1}, flexible_{-1};
    bool ignoreLayout_ = false;
};

}  // namespace engine
