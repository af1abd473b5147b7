// How a view comes and goes.
#pragma once

#include "engine/base/Types.h"

enum class PanelTweenEffect { None = 0, UpDown, LeftRight, Pop };
