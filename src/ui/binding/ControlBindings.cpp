/*
 * Joins control events to binding callbacks and writes bound values into texts and switches. The
 * listeners hand on the control itself, not its new state.
 */
#include "ui/binding/ControlBindings.h"

#include "engine/base/Common.h"

using namespace engine;

void ButtonBindAction::BindOnSelfChange(Button& button, Callback action) {
    button.onClick.Add([self = Ref<Button>(&button), action = std::move(action)] { action(Value::Of(self)); });
}

void TextBindAction::OnValueChanged(Text& text, Value value, const ValueShown&) {
    text.SetText(value.ToText());
}

void ToggleBindAction::BindOnSelfChange(Toggle& toggle, Callback action) {
    // The bool is dropped, so the callback has to read the state from the control.
    toggle.onValueChanged.Add(
        [self = Ref<Toggle>(&toggle), action = std::move(action)](bool) { action(Value::Of(self)); });
}
void ToggleBindAction::OnValueChanged(Toggle& toggle, Value value, const ValueShown&) {
    toggle.SetIsOn(value.ToFlag());
}
