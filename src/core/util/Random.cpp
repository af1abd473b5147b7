#include "core/util/Random.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace CoreExtensions {

float Random::Value() {
    thread_local std::mt19937 generator{std::random_device{}()};
    double drawn = std::uniform_real_distribution<double>()(generator);
    return std::min(float(drawn), std::nextafter(1.f, 0.f));
}
float Random::Range(float min, float max) {
    return (max - min) * Value() + min;
}
int Random::Range(int min, int max) {
    // Far from 0 the sum is rounded, up to max itself.
    int drawn = int(std::floor(Value() * (float(max) - float(min)) + float(min)));
    return min < max ? std::clamp(drawn, min, max - 1) : drawn;
}

}  // namespace CoreExtensions
