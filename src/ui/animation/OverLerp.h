// Between two values, and beyond them: an easing curve that leaves 0 to 1 overshoots the start or the end by at most
// one whole span.
#pragma once

#include "engine/base/Math.h"

namespace Common {

struct OverLerp {
    static float Lerp(float evaluatedValue, float start, float end);
    // The overshoot is added on every axis; below 0 on the side of the longer vector.
    static engine::Vec3 Lerp(float evaluatedValue, engine::Vec3 start, engine::Vec3 end);
    static engine::Quat Lerp(float evaluatedValue, const engine::Quat& start, const engine::Quat& end);
};

}  // namespace Common
