/*
 * Keeps the pressed and enabled state of a control and shows it as a tint and a size. Pointer
 * events and setters only change the state and then call ShowState, which derives both looks from
 * it anew. Touches and the switch fade over, while colours and enabling apply at once.
 */
#include "engine/ui/Selectable.h"

#include "engine/base/Common.h"
#include "engine/run/Tween.h"

namespace engine {

void Selectable::Describe(TypeBuilder<Selectable>& type) {
    type.Base<Component>();
    PROPERTIES(Interactable, NormalColor, PressedColor, DisabledColor);
    FIELDS(targetGraphic, pressedScale);
}

void Selectable::SetInteractable(bool on) {
    if (on == interactable_) return;
    interactable_ = on;
    // Lets go of a held press, so the later OnPointerUp does nothing and switching on again
    // doesn't show it pressed.
    if (!on) down_ = false;
    ShowState(false);
}
bool Selectable::Reacts() const {
    return interactable_ && Running() && CanvasGroup::Reacts(GetRect());
}
void Selectable::SetNormalColor(const Color& color) {
    normal_ = color;
    ShowState(true);
}
void Selectable::SetPressedColor(const Color& color) {
    pressed_ = color;
    ShowState(true);
}
void Selectable::SetDisabledColor(const Color& color) {
    disabled_ = color;
    ShowState(true);
}

void Selectable::OnPointerDown(const Touch&) {
    if (!Reacts()) return;
    down_ = true;
    ShowState(false);
}
void Selectable::OnPointerUp(const Touch&) {
    // Only a press that OnPointerDown accepted is undone. Reacts isn't asked here, or a group
    // switched off meanwhile would leave the control pressed.
    if (!down_) return;
    down_ = false;
    ShowState(false);
}
void Selectable::OnEnabled() {
    ShowState(true);
}
void Selectable::OnDisabled() {
    down_ = false;
    // Set directly, because ShowState returns at once for a component that isn't running.
    if (RectTransform* rect = RectTransform::From(*this)) rect->SetGive(1);
}

void Selectable::ShowState(bool atOnce) {
    // Changes made before that are not lost: OnEnabled shows the state then.
    if (!Running()) return;
    Graphic* graphic = targetGraphic ? targetGraphic.Get() : GetComponent<Graphic>();
    // Disabled goes before pressed. Only the control's own switch counts here; a group above that
    // blocks touches doesn't change the tint.
    Color tint = !interactable_ ? disabled_ : down_ ? pressed_ : normal_;
    float give = down_ ? pressedScale : 1;
    RectTransform* rect = &GetRect();
    if (atOnce) {
        if (graphic) graphic->SetTint(tint);
        rect->SetGive(give);
        return;
    }
    // Also when it looks so already: a quick finger is up before the way down has begun, and the last tween wins.
    constexpr float Seconds = 0.09f;
    // The graphic is optional; the size answers a touch even without one.
    if (graphic) {
        Tween::To([graphic] { return graphic->Tint(); }, [graphic](const Color& c) { graphic->SetTint(c); }, tint,
                  Seconds)
            .Target(graphic)
            .Unscaled();
    }
    Tween::To([rect] { return rect->Give(); }, [rect](float size) { rect->SetGive(size); }, give, Seconds)
        .Target(rect)
        .Unscaled();
}

}  // namespace engine
