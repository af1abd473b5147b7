/*
 * Keeps the colours of a graphic and its entry in the list of its rectangle. A setter that changes
 * nothing returns early and costs no repaint; a real change reaches the rectangle only while the
 * graphic runs. ContentChanged marks the layout as well.
 */
#include "engine/ui/Graphic.h"

#include "engine/base/Common.h"

namespace engine {

void Graphic::Describe(TypeBuilder<Graphic>& type) {
    type.Base<Component>()
        .Property<&Graphic::GetColor, &Graphic::SetColor>("color")
        .Property<&Graphic::Grey, &Graphic::SetGrey>("grey");
    FIELDS(pointerTarget);
}

// The box is in units of the layer, as clip is, so the two can be intersected: this narrows the
// clip from above and can't widen it.
void Painter::Clip(const Rect& own) const {
    Rect box = BoxAround(toLayer, own);
    quads.SetClip(clip ? clip->Intersect(box) : box);
}

void Graphic::SetColor(const Color& color) {
    if (color == color_) return;
    color_ = color;
    Repaint();
}
void Graphic::SetTint(const Color& tint) {
    if (tint == tint_) return;
    tint_ = tint;
    Repaint();
}
void Graphic::SetGrey(bool grey) {
    if (grey == grey_) return;
    grey_ = grey;
    Repaint();
}
Color Graphic::Shown(const Painter& painter) const {
    Color color = color_ * tint_;
    // A colour with alpha 0.8 under groups of 0.5 is shown at 0.4.
    color.a *= painter.alpha;
    return color;
}

void Graphic::Repaint() const {
    if (Running()) GetRect().Repaint();
}
void Graphic::ContentChanged() const {
    if (!Running()) return;
    GetRect().Repaint();
    Layout::Mark(GetRect());
}

void Graphic::OnEnabled() {
    RectTransform* rect = RectTransform::From(*this);
    if (!rect) return;
    // Several on one object are painted in the order of its components.
    rect->graphics_.clear();
    for (auto& component : Owner().Components()) {
        auto* graphic = dynamic_cast<Graphic*>(component.get());
        if (graphic && graphic->Alive() && graphic->Enabled()) rect->graphics_.push_back(graphic);
    }
    Join(*this);
    rect->Repaint();
}
void Graphic::OnDisabled() {
    RectTransform* rect = RectTransform::From(*this);
    if (!rect) return;
    std::erase(rect->graphics_, this);
    Leave(*this);
    rect->Repaint();
}

void GrayEffect::OnEnabled() {
    if (RectTransform* rect = RectTransform::From(*this)) rect->grey_ = true, rect->Repaint();
}
void GrayEffect::OnDisabled() {
    if (RectTransform* rect = RectTransform::From(*this)) rect->grey_ = false, rect->Repaint();
}

}  // namespace engine
