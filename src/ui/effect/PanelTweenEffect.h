// How a view comes and goes.
#pragma once

#include "engine/base/Types.h"

enum class PanelTweenEffect { None = 0, UpDown, LeftRight, Pop };
template <>
inline constexpr auto engine::EnumNames<PanelTweenEffect> =
    std::to_array<engine::EnumName>({{0, "None"}, {1, "UpDown"}, {2, "LeftRight"}, {3, "Pop"}});
