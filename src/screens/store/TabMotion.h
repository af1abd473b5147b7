// How the tabs of the shop change: the chosen one widens and turns white, the others are narrow and grey at once.
#pragma once

#include "engine/run/Tween.h"
#include "engine/ui/Toggle.h"

namespace TabMotion {
void Show(engine::Toggle& toggle, bool isOn, engine::Ease ease);
}
