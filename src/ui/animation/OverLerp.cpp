/*
 * Mixes numbers, vectors and turns by an eased share e: within 0 to 1 it is a plain mix, outside
 * it the part beyond is measured on the span itself and added past the end or before the start.
 */
#include "ui/animation/OverLerp.h"

#include <cmath>

using namespace engine;

namespace Common {

float OverLerp::Lerp(float e, float start, float end) {
    auto within = [&](float share) { return start + (end - start) * Clamp01(share); };
    // From 10 to 20 with e 1.2, within(0.2) is 12, which lies 2 from the start, so the result is
    // 22.
    if (e > 1) return end + std::abs(start - within(e - 1));
    if (e < 0) return start - std::abs(end - within(e + 1));
    return within(e);
}

Vec3 OverLerp::Lerp(float e, Vec3 start, Vec3 end) {
    auto within = [&](float share) { return start + (end - start) * Clamp01(share); };
    if (e > 1) return end + glm::abs(start - within(e - 1));
    if (e < 0) {
        Vec3 beyond = glm::abs(end - within(e + 1));
        return glm::length(start) > glm::length(end) ? start + beyond : start - beyond;
    }
    return within(e);
}

Quat OverLerp::Lerp(float e, const Quat& start, const Quat& end) {
    auto within = [&](float share) {
        float t = Clamp01(share);
        // q and -q are the same turn; the sign is flipped so that the mix takes the shorter way.
        Quat to = glm::dot(start, end) < 0 ? -end : end;
        return glm::normalize(start * (1 - t) + to * t);
    };
    auto absolute = [](Quat q) {
        for (int i = 0; i < 4; ++i) q[i] = std::abs(q[i]);
        return q;
    };
    if (e > 1) return end * absolute(start * glm::inverse(within(e - 1)));
    if (e < 0) return start * glm::inverse(absolute(end * glm::inverse(within(e + 1))));
    return within(e);
}

}  // namespace Common
