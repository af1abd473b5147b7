// The place of everything in the user interface: a rectangle that hangs on its parent's by anchors. Sizes and positions
// are computed when they are read, so a start hook can rely on them before the first picture is drawn.
#pragma once

#include "engine/scene/SceneObject.h"

namespace engine {

class Canvas;
class CanvasGroup;
class Graphic;
class LayoutPart;
class Mask;

enum class Axis { Horizontal, Vertical };
enum class Edge { Left, Right, Top, Bottom };

class RectTransform final : public Transform {
    DESCRIBED(RectTransform)
public:
    // Shares of the parent's rectangle, 0 to 1; the rectangle grows with the parent where they differ.
    Vec2 AnchorMin() const { return anchorMin_; }
    Vec2 AnchorMax() const { return anchorMax_; }
    void SetAnchorMin(Vec2 anchor);
    void SetAnchorMax(Vec2 anchor);
    void SetAnchors(Vec2 min, Vec2 max);
    // The point of the rectangle, 0 to 1, that is placed, turned and scaled about. A new pivot moves the rectangle.
    Vec2 Pivot() const { return pivot_; }
    void SetPivot(Vec2 pivot);
    // From the anchors to the pivot.
    Vec2 AnchoredPosition() const { return {anchored_.x, anchored_.y}; }
    void SetAnchoredPosition(Vec2 position);
    // Size beyond the distance of the anchors; the size itself where they are together.
    Vec2 SizeDelta() const { return sizeDelta_; }
    void SetSizeDelta(Vec2 size);
    // The lower left and the upper right corner, each from its own anchor.
    Vec2 OffsetMin() const { return AnchoredPosition() - sizeDelta_ * pivot_; }
    Vec2 OffsetMax() const { return AnchoredPosition() + sizeDelta_ * (Vec2(1) - pivot_); }
    void SetOffsetMin(Vec2 offset);
    void SetOffsetMax(Vec2 offset);

    Vec2 Size() const;
    float Width() const { return Size().x; }
    float Height() const { return Size().y; }
    // In own coordinates: the pivot is at 0, 0.
    Rect LocalRect() const;
    // The box around the rectangle in pixels of the screen, whatever layer it is on.
    Rect ScreenRect() const;
    bool Contains(Vec2 screenPosition) const;
    // The point of the screen in own coordinates.
    Vec2 FromScreen(Vec2 screenPosition) const;
    // The rectangle of another place of the interface in own coordinates.
    Rect FromOther(const RectTransform& other) const;

    // Gives that size whatever the anchors are.
    void SetSizeWithAnchors(Axis axis, float size);
    void SetSize(Vec2 size);
    void SetInsetAndSize(Edge edge, float inset, float size);
    // Fills the parent but for the given distances from its sides.
    void Fill(float left = 0, float bottom = 0, float right = 0, float top = 0);

    Vec3 LocalPosition() const override;
    void SetLocalPosition(Vec3 position) override;

    // The rectangle that this one hangs on; none at the top of a layer.
    RectTransform* ParentRect() const;
    // The transform as a rectangle; none for any other kind.
    static RectTransform* From(const Transform* transform);
    template <class T>
    requires requires(const T& on) { on.GetTransform(); }
    static RectTransform* From(const T& on) { return From(&on.GetTransform()); }
    Canvas* GetCanvas() const;
    // Draws the layer anew with the next frame.
    void Repaint() const;

    // How a pressed control gives way: a size for drawing only, places and touches don't change.
    float Give() const { return give_; }
    void SetGive(float size);

    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    friend class Canvas;
    friend class CanvasGroup;
    friend class Graphic;
    friend class GrayEffect;
    friend class Layout;
    friend class LayoutPart;
    friend class Mask;
    friend class Painter;
    friend class Pointers;
    void OnMoved() override;
    void OnChildrenChanged() override;
    Vec2 RawSize() const;  // as it stands, without waiting for the layout
    void ParentFrame(Vec2& size, Vec2& origin) const;

    Vec2 anchorMin_{0.5f}, anchorMax_{0.5f}, pivot_{0.5f}, sizeDelta_{100};
    Vec3 anchored_{0};
    mutable Vec2 size_{0};
    mutable uint32_t sizeVersion_ = ~0u;

    // What stands on the same object, so that drawing, input and layout needn't search for it.
    Canvas* canvas_ = nullptr;
    CanvasGroup* group_ = nullptr;
    Mask* mask_ = nullptr;
    std::vector<Graphic*> graphics_;  // in the order of painting
    std::vector<LayoutPart*> layout_;
    Vec4 arranged_{-1};  // the sizes that the last layout was made for
    uint8_t layoutMark_ = 0;
    bool grey_ = false;
    float give_ = 1;
};

// The upright box around a rectangle that was moved, turned or scaled.
Rect BoxAround(const Mat4& transform, const Rect& rect);

// Of a component or an object that stands in the interface.
template <class T>
RectTransform& RectOf(const T& on) {
    return static_cast<RectTransform&>(on.GetTransform());
}

}  // namespace engine
