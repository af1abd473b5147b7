/*
 * Evaluates a value between keys as a cubic curve through their values and slopes. The constructor
 * sorts the keys, and both the search in Evaluate and the slopes of SmoothTangents rely on that
 * order.
 */
#include "engine/anim/Curve.h"

#include "engine/base/Common.h"
#include "engine/base/Text.h"

namespace engine {

AnimationCurve::AnimationCurve(std::vector<Key> keys) : keys_(std::move(keys)) {
    std::stable_sort(keys_.begin(), keys_.end(), [](const Key& a, const Key& b) { return a.time < b.time; });
}
AnimationCurve AnimationCurve::EaseInOut(float startTime, float start, float endTime, float end) {
    return AnimationCurve({{startTime, start}, {endTime, end}});
}
AnimationCurve AnimationCurve::Linear(float startTime, float start, float endTime, float end) {
    float slope = endTime != startTime ? (end - start) / (endTime - startTime) : 0;
    return AnimationCurve({{startTime, start, slope, slope}, {endTime, end, slope, slope}});
}

float AnimationCurve::Evaluate(float time) const {
    int near = 0;
    return Evaluate(time, near);
}

float AnimationCurve::Evaluate(float time, int& near) const {
    if (keys_.empty()) return 0;
    int last = int(keys_.size()) - 1;
    // Written as a negation so that a time that is not a number also gets the first value.
    if (!(time > keys_[0].time)) return keys_[0].value;
    if (time >= keys_[size_t(last)].time) return keys_[size_t(last)].value;
    // At least two keys are left here, and the time lies strictly between the first and the last.
    // So at + 1 is a valid index, and the segment's length below can't be 0.
    int at = std::clamp(near, 0, last - 1);
    bool here = keys_[size_t(at)].time <= time && time < keys_[size_t(at) + 1].time;
    // Time that runs forward in small steps stays in its segment or enters the next one; other
    // jumps need the binary search.
    if (!here && at + 2 <= last && keys_[size_t(at) + 1].time <= time && time < keys_[size_t(at) + 2].time) {
        ++at;
    } else if (!here) {
        auto after =
            std::upper_bound(keys_.begin(), keys_.end(), time, [](float t, const Key& k) { return t < k.time; });
        at = int(after - keys_.begin()) - 1;
    }
    near = at;
    const Key &a = keys_[size_t(at)], &b = keys_[size_t(at) + 1];
    if (!std::isfinite(a.outTangent) || !std::isfinite(b.inTangent)) return a.value;
    // Slopes are per unit of time, so they are scaled by the segment's length. With flat slopes
    // from 0 to 1, a quarter of the way gives 3 * 0.0625 - 2 * 0.015625, about 0.156.
    float length = b.time - a.time, t = (time - a.time) / length, t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * length * a.outTangent + (3 * t2 - 2 * t3) * b.value +
           (t3 - t2) * length * b.inTangent;
}

void AnimationCurve::SmoothTangents(int index, float weight) {
    if (index < 0 || size_t(index) >= keys_.size()) return;
    auto slope = [&](int from) {
        if (from < 0 || size_t(from) + 1 >= keys_.size()) return 0.f;
        const Key &a = keys_[size_t(from)], &b = keys_[size_t(from) + 1];
        return b.time > a.time ? (b.value - a.value) / (b.time - a.time) : 0.f;
    };
    bool first = index == 0, last = size_t(index) + 1 == keys_.size();
    // The share of the slope after the key: weight 0 gives 0.5. The end keys have one neighbour
    // and take the slope towards it. The keys "0 0, 0.2 0.1, 0.4 0" get the slopes 0.5, 0 and
    // -0.5.
    float after = (std::clamp(weight, -1.f, 1.f) + 1) / 2;
    if (first) after = 1;
    if (last) after = 0;
    Key& key = keys_[size_t(index)];
    key.inTangent = key.outTangent = slope(index - 1) * (1 - after) + slope(index) * after;
}

bool Convert<AnimationCurve>::From(AnimationCurve& curve, const Value& value) {
    if (auto* same = value.As<AnimationCurve>()) return curve = *same, true;
    if (!value.Text()) return false;
    if (*value.Text() == "linear") return curve = AnimationCurve::Linear(0, 0, 1, 1), true;
    if (*value.Text() == "smooth") return curve = AnimationCurve::EaseInOut(0, 0, 1, 1), true;
    std::vector<Key> keys;
    for (const std::string& one : Split(*value.Text(), ",")) {
        Vec2 key;
        if (!Convert<Vec2>::From(key, Trim(one))) return false;
        keys.push_back({key.x, key.y});
    }
    // Set only after all parts were read, so text that fails leaves the curve as it was.
    curve = AnimationCurve(std::move(keys));
    for (int i = 0; i < int(curve.Keys().size()); ++i) curve.SmoothTangents(i, 0);
    return true;
}

}  // namespace engine
