// A control that is tapped.
#pragma once

#include "engine/ui/Selectable.h"

namespace engine {

class Button : public Selectable {
    DESCRIBED(Button)
public:
    Event<> onClick;
    // As if it were tapped; nothing when it may not react.
    void Click();

    uint32_t PointerKinds() const override { return Press | PointerHandler::Click; }
    void OnPointerClick(const Touch&) override { Click(); }
};

}  // namespace engine
