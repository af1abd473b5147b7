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
    // Seconds after a tap in which another one doesn't count: two hurried taps on a way back are one step.
    float pause = 0;
    // Seconds after it has appeared in which a tap doesn't count: it was meant for what stood there before.
    float rest = 0;

    uint32_t PointerKinds() const override { return Press | PointerHandler::Click; }
    void OnPointerClick(const Touch& touch) override;
    void OnEnabled() override;

private:
    double pausedUntil_ = 0, appearedAt_ = 0;
};

}  // namespace engine
