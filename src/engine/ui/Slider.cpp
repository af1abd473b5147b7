/*
 * Turns a value into a share of a bar and a finger's place back into a value. Touches go through
 * Follow to SetValue, which limits the value, redraws by Show and then tells the listeners. The
 * slider and the progress bar both draw their fill with FillTo.
 */
#include "engine/ui/Slider.h"

#include "engine/base/Common.h"
#include "engine/base/Text.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace engine {

void Slider::Describe(TypeBuilder<Slider>& type) {
    type.Base<Selectable>();
    FIELDS(wholeNumbers, fillRect, handleRect, onValueChanged);
    // The range stands before the value because SetValue clamps: a value of 50 set while the range
    // is still 0 to 1 would become 1.
    type.Property<&Slider::MinValue, &Slider::SetMinValue>("minValue")
        .Property<&Slider::MaxValue, &Slider::SetMaxValue>("maxValue")
        .Property<&Slider::GetValue, &Slider::SetValue>("value");
}
void ProgressBar::Describe(TypeBuilder<ProgressBar>& type) {
    type.Base<Component>();
    FIELDS(fillRect, label);
    PROPERTIES(Percentage);
}

static void FillTo(RectTransform* fill, float share) {
    if (!fill) return;
    Image* image = fill->Owner().GetComponent<Image>();
    if (image && image->GetFillMethod() != FillMethod::None) {
        image->SetFillAmount(share);
    } else {
        // Exactly the share, whatever width the template gave it.
        fill->SetAnchors({0, fill->AnchorMin().y}, {share, fill->AnchorMax().y});
        // With both side offsets at 0 the anchors alone decide the width; the vertical placing
        // stays as it was.
        fill->SetOffsetMin({0, fill->OffsetMin().y});
        fill->SetOffsetMax({0, fill->OffsetMax().y});
    }
}

void Slider::SetMinValue(float min) {
    min_ = min;
    // Pulls the old value into the new range, and listeners hear of it if that changes it.
    SetValue(value_);
    // Needed even if the value stays, as its share moves: 5 is half of 0 to 10 but a quarter of 0
    // to 20.
    Show();
}
void Slider::SetMaxValue(float max) {
    max_ = max;
    SetValue(value_);
    Show();
}
void Slider::SetValue(float value) {
    // Sorted first, since std::clamp needs its bounds in order and one end may be set past the
    // other for a moment.
    value = std::clamp(value, std::min(min_, max_), std::max(min_, max_));
    if (wholeNumbers) value = float(RoundHalfToEven(value));
    // An unchanged value stays silent, so a listener that sets the same value again causes no
    // endless round.
    if (value == value_ || std::isnan(value)) return;
    value_ = value;
    Show();
    onValueChanged(value_);
}
void Slider::Show() {
    FillTo(fillRect, Share());
    // Both anchors lie on one point, so the handle moves along without being stretched.
    if (handleRect) handleRect->SetAnchors({Share(), handleRect->AnchorMin().y}, {Share(), handleRect->AnchorMax().y});
}
void Slider::OnEnabled() {
    Selectable::OnEnabled();
    Show();
}
void Slider::OnPointerDown(const Touch& touch) {
    Selectable::OnPointerDown(touch);
    // The value jumps to the finger on the press, before any drag.
    if (Reacts()) Follow(touch.position);
}
bool Slider::TakesDrag(const Touch& touch) const {
    Vec2 way = glm::abs(touch.position - touch.start);
    // A mostly vertical drag is refused.
    return Reacts() && way.x >= way.y;
}
void Slider::OnDrag(const Touch& touch) {
    if (Reacts()) Follow(touch.position);
}
void Slider::Follow(Vec2 position) {
    // The handle's parent is preferred, because its anchors are shares of that very rectangle.
    RectTransform* track = handleRect ? handleRect->ParentRect() : fillRect ? fillRect->ParentRect() : nullptr;
    if (!track) track = &GetRect();
    Rect area = track->LocalRect();
    // A track without width would divide by zero.
    if (area.width <= 0) return;
    // On a track from -50 that is 200 wide, a touch at 0 is a share of 0.25, so 12.5 in a range of
    // 10 to 20.
    SetValue(min_ + (max_ - min_) * Clamp01((track->FromScreen(position).x - area.x) / area.width));
}

void ProgressBar::SetPercentage(float percentage) {
    percentage = std::clamp(percentage, 0.f, 100.f);
    if (percentage == percentage_) return;
    percentage_ = percentage;
    Show();
}
void ProgressBar::Show() {
    FillTo(fillRect, percentage_ / 100);
    // Cut, not rounded: 99.9 still reads 99%, and 100% appears only at the end. A label that is no
    // Text is left alone.
    if (auto* text = dynamic_cast<Text*>(label.Get())) text->SetText(NumberText(int64_t(percentage_)) + "%");
}

}  // namespace engine
