// Sets a toggle from code.
#pragma once

#include "engine/ui/Toggle.h"

namespace CoreExtensions {

struct ToggleExtensions {
    // The others of its group are off afterwards. With `sendCallback` listeners hear it once also when nothing changed.
    static void Set(engine::Toggle& toggle, bool isOn, bool sendCallback);
};

}  // namespace CoreExtensions
