// Turns words and icons light while something dark lies behind them: the pill of a chosen tab, the button over a price.
// Chosen is what its toggle says; without a toggle, as long as this object is shown.
#pragma once

#include "engine/ui/Toggle.h"

class ChosenColors : public engine::Component {
    DESCRIBED(ChosenColors)
public:
    engine::Ref<engine::Toggle> toggle;
    std::vector<engine::Ref<engine::Graphic>> targets;
    engine::Color on, off;

    void OnCreated() override;
    void OnEnabled() override { Show(!toggle || toggle->IsOn()); }
    void OnDisabled() override;

private:
    void Show(bool chosen);
};
