/*
 * Draws numbers from a generator kept for each thread and seeded from the system on first use;
 * both ranges scale what Value gives.
 */
#include "core/util/Random.h"

#include <algorithm>
#include <cmath>

namespace CoreExtensions {

Random::State& Random::Current() {
    thread_local State generator{std::random_device{}()};
    return generator;
}
float Random::Value() {
    double drawn = std::uniform_real_distribution<double>()(Current());
    // A double just below 1 can round up to 1 as a float, so the result is capped at the largest
    // float below 1.
    return std::min(float(drawn), std::nextafter(1.f, 0.f));
}
float Random::Range(float min, float max) {
    return (max - min) * Value() + min;
}
int Random::Range(int min, int max) {
    // Far from 0 the sum is rounded, up to max itself.
    int drawn = int(std::floor(Value() * (float(max) - float(min)) + float(min)));
    // std::clamp needs its bounds in order, so an empty range such as 5 to 5 skips it and gives 5.
    return min < max ? std::clamp(drawn, min, max - 1) : drawn;
}

}  // namespace CoreExtensions
