/*
 * Computes rectangles from anchors, pivot, size delta and anchored position. The setters store
 * these and mark the transform as moved; size and local position are worked out from the parent
 * when read. Size settles the layout first, whereas RawSize takes the values as they stand, and
 * the setters build on RawSize. Changes are passed on to Layout and to the canvas, which paints
 * anew.
 */
#include "engine/ui/RectTransform.h"

#include "engine/base/Common.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"

namespace engine {

void RectTransform::Describe(TypeBuilder<RectTransform>& type) {
    type.Base<Transform>();
    PROPERTIES(AnchorMin, AnchorMax, Pivot, SizeDelta, AnchoredPosition);
}

// Comparing the exact type is enough because RectTransform is final; null gives null.
RectTransform* RectTransform::From(const Transform* transform) {
    return transform && typeid(*transform) == typeid(RectTransform)
               ? static_cast<RectTransform*>(const_cast<Transform*>(transform))
               : nullptr;
}
RectTransform* RectTransform::ParentRect() const {
    return From(Parent());
}

// Tells whether the value differed, so that setting the same value again causes no new layout or
// painting.
template <class V>
static bool Change(V& value, const V& to) {
    if (value == to) return false;
    value = to;
    return true;
}

void RectTransform::SetAnchorMin(Vec2 anchor) {
    if (Change(anchorMin_, anchor)) MarkMoved();
}
void RectTransform::SetAnchorMax(Vec2 anchor) {
    if (Change(anchorMax_, anchor)) MarkMoved();
}
void RectTransform::SetAnchors(Vec2 min, Vec2 max) {
    bool changed = Change(anchorMin_, min);
    // Change stands before the || so that the second anchor is stored even when the first has
    // changed already.
    if (Change(anchorMax_, max) || changed) MarkMoved();
}
void RectTransform::SetPivot(Vec2 pivot) {
    if (Change(pivot_, pivot)) MarkMoved();
}
void RectTransform::SetAnchoredPosition(Vec2 position) {
    if (Change(anchored_, Vec3(position, anchored_.z))) MarkMoved();
}
void RectTransform::SetSizeDelta(Vec2 size) {
    if (Change(sizeDelta_, size)) MarkMoved();
}
// Keeps the upper right corner, so it is read before the size changes. With corners at 0 and 100
// and pivot 0.5, a new minimum of 20 gives size 80 and position 60, which leaves the other corner
// at 100.
void RectTransform::SetOffsetMin(Vec2 offset) {
    Vec2 max = OffsetMax();
    bool changed = Change(sizeDelta_, max - offset);
    if (Change(anchored_, Vec3(offset + sizeDelta_ * pivot_, anchored_.z)) || changed) MarkMoved();
}
void RectTransform::SetOffsetMax(Vec2 offset) {
    Vec2 min = OffsetMin();
    bool changed = Change(sizeDelta_, offset - min);
    if (Change(anchored_, Vec3(min + sizeDelta_ * pivot_, anchored_.z)) || changed) MarkMoved();
}

// Without a parent rectangle both are zero, so anchors add nothing to size or place.
void RectTransform::ParentFrame(Vec2& size, Vec2& origin) const {
    const RectTransform* parent = ParentRect();
    size = parent ? parent->RawSize() : Vec2(0);
    origin = parent ? parent->pivot_ : Vec2(0);
}

Vec2 RectTransform::RawSize() const {
    // The cached size holds as long as Version() stays the same. In a parent 400 wide, anchors 0
    // and 1 with a delta of -40 give 360.
    if (sizeVersion_ != Version()) {
        const RectTransform* parent = ParentRect();
        size_ =
            (parent && anchorMin_ != anchorMax_ ? (anchorMax_ - anchorMin_) * parent->RawSize() : Vec2(0)) + sizeDelta_;
        sizeVersion_ = Version();
    }
    return size_;
}

Vec2 RectTransform::Size() const {
    Layout::Settle();
    return RawSize();
}
Rect RectTransform::LocalRect() const {
    Vec2 size = Size(), corner = -size * pivot_;
    return {corner.x, corner.y, size.x, size.y};
}

Vec3 RectTransform::LocalPosition() const {
    Vec2 parent, origin;
    ParentFrame(parent, origin);
    // Anchors are taken relative to the parent's pivot, the origin of its coordinates, and the own
    // pivot picks the point between them. In a parent 400 wide with pivot 0.5, anchors 0 and 1 lie
    // at -200 and 200; an own pivot of 0.5 gives 0.
    Vec2 anchor = glm::mix((anchorMin_ - origin) * parent, (anchorMax_ - origin) * parent, pivot_);
    return Vec3(anchor, 0) + anchored_;
}
void RectTransform::SetLocalPosition(Vec3 position) {
    // What is left without anchored_ is the anchor point, which the new position doesn't affect.
    Vec3 anchor = LocalPosition() - anchored_;
    if (Change(anchored_, position - anchor)) MarkMoved();
}

// Takes all four corners, since after a turn any of them can be the outermost.
Rect BoxAround(const Mat4& transform, const Rect& rect) {
    Vec2 a(transform * Vec4(rect.x, rect.y, 0, 1)), b(transform * Vec4(rect.XMax(), rect.y, 0, 1)),
        c(transform * Vec4(rect.x, rect.YMax(), 0, 1)), d(transform * Vec4(rect.XMax(), rect.YMax(), 0, 1));
    Vec2 min = glm::min(glm::min(a, b), glm::min(c, d)), max = glm::max(glm::max(a, b), glm::max(c, d));
    return {min.x, min.y, max.x - min.x, max.y - min.y};
}
Rect RectTransform::ScreenRect() const {
    // Read before the matrix, because LocalRect settles the layout and that can move things.
    Rect rect = LocalRect();
    return BoxAround(LocalToWorld(), rect);
}
Vec2 RectTransform::FromScreen(Vec2 position) const {
    Layout::Settle();
    const Mat4& world = LocalToWorld();
    // A rectangle that is scaled to nothing has no inside.
    if (std::abs(glm::determinant(world)) < 1e-12f) return Vec2(INFINITY);
    return Vec2(glm::inverse(world) * Vec4(position, 0, 1));
}
bool RectTransform::Contains(Vec2 position) const {
    Rect rect = LocalRect();
    return rect.Contains(FromScreen(position));
}
Rect RectTransform::FromOther(const RectTransform& other) const {
    // Settles the layout before the two matrices are read.
    Rect rect = other.LocalRect();
    return BoxAround(WorldToLocal() * other.LocalToWorld(), rect);
}

void RectTransform::SetSizeWithAnchors(Axis axis, float size) {
    Vec2 parent, origin, delta = sizeDelta_;
    ParentFrame(parent, origin);
    int i = int(axis);
    // Takes off what the anchors already span: in a parent of 400 with anchors 0.25 and 0.75, a
    // size of 300 needs a delta of 100. Where the anchors differ, the size still follows later
    // changes of the parent.
    delta[i] = size - (anchorMax_[i] - anchorMin_[i]) * parent[i];
    SetSizeDelta(delta);
}
void RectTransform::SetSize(Vec2 size) {
    Vec2 parent, origin;
    ParentFrame(parent, origin);
    SetSizeDelta(size - (anchorMax_ - anchorMin_) * parent);
}
// Moves both anchors of that axis to the edge and leaves the other axis alone. At the right edge,
// inset 10, size 100 and pivot 0.5 give position -60, so the right side ends at -10.
void RectTransform::SetInsetAndSize(Edge edge, float inset, float size) {
    int i = edge == Edge::Top || edge == Edge::Bottom;
    bool far = edge == Edge::Top || edge == Edge::Right;
    float anchor = far ? 1 : 0;
    bool changed = Change(anchorMin_[i], anchor);
    changed = Change(anchorMax_[i], anchor) || changed;
    changed = Change(sizeDelta_[i], size) || changed;
    changed = Change(anchored_[i], far ? -inset - size * (1 - pivot_[i]) : inset + size * pivot_[i]) || changed;
    if (changed) MarkMoved();
}
void RectTransform::Fill(float left, float bottom, float right, float top) {
    anchorMin_ = Vec2(0);
    anchorMax_ = Vec2(1);
    // Margins of 20 left and 10 right give a delta of -30 and, with pivot 0.5, a position of 5.
    sizeDelta_ = {-left - right, -bottom - top};
    anchored_ = Vec3(Vec2(left, bottom) + sizeDelta_ * pivot_, anchored_.z);
    MarkMoved();
}

Canvas* RectTransform::GetCanvas() const {
    // Starts with the object itself, so the nearest canvas wins; transforms of other kinds are
    // passed over.
    for (const Transform* at = this; at; at = at->Parent()) {
        const RectTransform* rect = From(at);
        if (rect && rect->canvas_) return rect->canvas_;
    }
    return nullptr;
}
void RectTransform::Repaint() const {
    if (Canvas* canvas = GetCanvas()) canvas->Repaint();
}

void RectTransform::SetGive(float size) {
    // Affects the picture alone, so nothing is marked as moved and no layout follows.
    if (Change(give_, size)) Repaint();
}

void RectTransform::OnMoved() {
    Layout::Moved(*this);
    Repaint();
}
void RectTransform::OnChildrenChanged() {
    Layout::ChildrenChanged(*this);
    Repaint();
}
void RectTransform::OnEnabled() {
    // Switching a child on or off changes what the parent has to arrange, just as adding or
    // removing one does.
    if (RectTransform* parent = ParentRect()) Layout::ChildrenChanged(*parent);
    Repaint();
}
void RectTransform::OnDisabled() {
    if (RectTransform* parent = ParentRect()) Layout::ChildrenChanged(*parent);
    Repaint();
}
void RectTransform::OnDestroyed() {
    Layout::Forget(*this);
}

}  // namespace engine
