/*
 * A tap reaches onClick only after `rest` seconds from appearing and `pause` seconds from the last
 * accepted tap; calling Click directly skips both waits but still asks Reacts.
 */
#include "engine/ui/Button.h"

#include "engine/run/Loop.h"

namespace engine {

void Button::Describe(TypeBuilder<Button>& type) {
    type.Base<Selectable>();
    FIELDS(onClick, pause, rest);
    METHODS(Click);
}

void Button::Click() {
    if (Reacts()) onClick();
}

void Button::OnEnabled() {
    Selectable::OnEnabled();
    appearedAt_ = Time::Unscaled();
}

void Button::OnPointerClick(const Touch& touch) {
    if (Time::Unscaled() < pausedUntil_ || touch.time < appearedAt_ + rest) return;
    pausedUntil_ = Time::Unscaled() + pause;
    Click();
}

}  // namespace engine
