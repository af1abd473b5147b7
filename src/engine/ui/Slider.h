// A value on a bar: levels, scores and votes show theirs, and where it may react the player drags it.
#pragma once

#include "engine/ui/Selectable.h"

namespace engine {

class Slider : public Selectable {
    DESCRIBED(Slider)
public:
    float MinValue() const { return min_; }
    float MaxValue() const { return max_; }
    void SetMinValue(float min);
    void SetMaxValue(float max);
    // Kept between the two, and whole where `wholeNumbers` is set.
    float GetValue() const { return value_; }
    void SetValue(float value);
    float Share() const { return max_ > min_ ? (value_ - min_) / (max_ - min_) : 0; }
    Event<float> onValueChanged;
    bool wholeNumbers = false;

    // Grows with the value inside its parent; an image with a fill method is filled instead.
    Ref<RectTransform> fillRect;
    // Moves along its parent.
    Ref<RectTransform> handleRect;

    uint32_t PointerKinds() const override { return Interactable() ? Press | Drag : 0; }
    void OnPointerDown(const Touch& touch) override;
    bool TakesDrag(const Touch& touch) const override;
    void OnDrag(const Touch& touch) override;
    void OnEnabled() override;

private:
    void Follow(Vec2 position);
    void Show();
    float min_ = 0, max_ = 1, value_ = 0;
};

// How far something has come, in percent: downloads, loading.
class ProgressBar : public Component {
    DESCRIBED(ProgressBar)
public:
    float Percentage() const { return percentage_; }
    void SetPercentage(float percentage);  // 0 to 100
    Ref<RectTransform> fillRect;
    Ref<Component> label;  // a Text that says it, where there is one

    void OnEnabled() override { Show(); }

private:
    void Show();
    float percentage_ = 0;
};

}  // namespace engine
