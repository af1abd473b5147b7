#include "ui/widget/ChosenColors.h"

using namespace engine;

void ChosenColors::Describe(TypeBuilder<ChosenColors>& type) {
    type.Base<Component>();
    FIELDS(toggle, targets, on, off);
}

// Screens take all their own listeners off a toggle when they close; this one stays.
void ChosenColors::OnCreated() {
    if (toggle) toggle->onValueChanged.AddWired({this, &ChosenColors::Show});
}

void ChosenColors::OnDisabled() {
    if (!toggle) Show(false);
}

void ChosenColors::Show(bool chosen) {
    for (auto& target : targets) {
        if (target) target->SetColor(chosen ? on : off);
    }
}
