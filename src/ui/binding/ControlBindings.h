// How buttons, texts and switches take part in bindings.
#pragma once

#include "core/binding/ICustomBinding.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"

class ButtonBindAction : public ControlBinding<engine::Button> {
public:
    void BindOnSelfChange(engine::Button& button, Callback action) override;
    // Takes away every tap listener that was added in code, also by others.
    void OnUnRegister(engine::Button& button) override { button.onClick.Clear(); }
};

class TextBindAction : public ControlBinding<engine::Text> {
public:
    void OnValueChanged(engine::Text& text, engine::Value value, const ValueShown& = nullptr) override;
};

class ToggleBindAction : public ControlBinding<engine::Toggle> {
public:
    void BindOnSelfChange(engine::Toggle& toggle, Callback action) override;
    void OnUnRegister(engine::Toggle& toggle) override { toggle.onValueChanged.Clear(); }
    void OnValueChanged(engine::Toggle& toggle, engine::Value value, const ValueShown& = nullptr) override;
};
