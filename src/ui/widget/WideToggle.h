// The toggles of the HUD, the profile and the shop: the chosen one grows wider than the others.
#pragma once

#include "engine/ui/Toggle.h"

struct WideToggle {
    // Of all such toggles one moves at a time; the others jump to where they were going.
    static void Show(engine::Toggle& toggle, bool isOn, float seconds);
    static void FinishAll();
};
