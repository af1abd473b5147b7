#include "engine/ui/Button.h"

#include "engine/run/Loop.h"

namespace engine {

void Button::Describe(TypeBuilder<Button>& type) {
    type.Base<Selectable>();
    FIELDS(onClick, pause);
    METHODS(Click);
}

void Button::Click() {
    if (Reacts()) onClick();
}

void Button::OnPointerClick(const Touch&) {
    if (Time::Unscaled() < pausedUntil_) return;
    pausedUntil_ = Time::Unscaled() + pause;
    Click();
}

}  // namespace engine
