// A value over time, drawn through keys. Motion eases in and out of each key by its slopes.
#pragma once

#include <vector>

#include "engine/base/Types.h"

namespace engine {

struct Key {
    float time = 0, value = 0;
    float inTangent = 0, outTangent = 0;  // slopes; infinite ones hold the value until the next key
};

class AnimationCurve {
public:
    AnimationCurve() = default;
    explicit AnimationCurve(std::vector<Key> keys);
    // From one value to the other, easing at both ends.
    static AnimationCurve EaseInOut(float startTime, float start, float endTime, float end);
    static AnimationCurve Linear(float startTime, float start, float endTime, float end);

    // The first and last values hold outside the keys; 0 without keys.
    float Evaluate(float time) const;
    // The same, starting the search where the last one ended.
    float Evaluate(float time, int& near) const;
    // Leans the slopes of one key on its neighbours: -1 on the one before, 1 on the one after, 0 on both.
    void SmoothTangents(int index, float weight);

    const std::vector<Key>& Keys() const { return keys_; }
    bool Empty() const { return keys_.empty(); }
    float Length() const { return keys_.empty() ? 0 : keys_.back().time; }

private:
    std::vector<Key> keys_;  // in order of time
};

// In files: "linear", "smooth", or the keys as "time value, time value ...", with smooth slopes.
template <>
struct Convert<AnimationCurve> {
    static Value To(const AnimationCurve& curve) { return Value::Of(curve); }
    static bool From(AnimationCurve& curve, const Value& value);
};

}  // namespace engine
