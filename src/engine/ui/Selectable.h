// What buttons, toggles, sliders and input fields share: they can be switched off, and they answer a touch at once by
// colour and a slight give.
#pragma once

#include "engine/ui/Graphic.h"
#include "engine/ui/Pointers.h"

namespace engine {

class Selectable : public Component, public PointerHandler {
    DESCRIBED(Selectable)
public:
    bool Interactable() const { return interactable_; }
    void SetInteractable(bool on);
    // Its own switch and the groups above.
    bool Reacts() const;

    // The graphic that shows the state; the one on the same object where none is set.
    Ref<Graphic> targetGraphic;
    const Color& NormalColor() const { return normal_; }
    const Color& PressedColor() const { return pressed_; }
    const Color& DisabledColor() const { return disabled_; }
    void SetNormalColor(const Color& color);
    void SetPressedColor(const Color& color);
    void SetDisabledColor(const Color& color);
    // Size while it is pressed.
    float pressedScale = 0.96f;

    RectTransform& GetRect() const { return RectOf(*this); }
    uint32_t PointerKinds() const override { return Press; }
    void OnPointerDown(const Touch& touch) override;
    void OnPointerUp(const Touch& touch) override;
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    void ShowState(bool atOnce);
    bool IsPressed() const { return down_; }

private:
    bool interactable_ = true, down_ = false;
    Color normal_, pressed_{0.88f, 0.88f, 0.9f, 1}, disabled_{0.75f, 0.75f, 0.78f, 0.55f};
};

}  // namespace engine
