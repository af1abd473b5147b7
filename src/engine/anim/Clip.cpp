/*
 * Fills a clip with curves and events. Curves gather in one track for each path, with a fixed
 * place for each property, and the player reads these tracks directly. A change to the tracks also
 * raises a version number, by which the player notices that its bindings are out of date.
 */
#include "engine/anim/Clip.h"

#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace engine {

void AnimationClip::SetCurve(std::string_view path, std::string_view property, AnimationCurve curve) {
    // The order must match Place: position from 0, rotation from 3, scale from 7.
    static constexpr std::string_view names[Places] = {
        "localPosition.x", "localPosition.y", "localPosition.z", "localRotation.x", "localRotation.y",
        "localRotation.z", "localRotation.w", "localScale.x",    "localScale.y",    "localScale.z"};
    auto* place = std::find(std::begin(names), std::end(names), property);
    if (place == std::end(names)) {
        Log::Warning(Format("The clip \"{0}\" can't move the property \"{1}\".", name, std::string(property)));
        return;
    }
    auto track = std::find_if(tracks_.begin(), tracks_.end(), [&](const Track& one) { return one.path == path; });
    if (track == tracks_.end()) {
        tracks_.push_back({std::string(path), {}});
        track = tracks_.end() - 1;
    }
    track->curves[size_t(place - names)] = std::move(curve);
    // Measured anew over all curves, since the new one may have replaced a longer one.
    length_ = 0;
    for (const Track& one : tracks_) {
        for (const AnimationCurve& each : one.curves) length_ = std::max(length_, each.Length());
    }
    ++version_;
}

void AnimationClip::AddEvent(AnimationEvent event) {
    // An event goes behind those of the same time, so they are sent in the order they were added.
    auto after = std::upper_bound(events_.begin(), events_.end(), event.time,
                                  [](float time, const AnimationEvent& one) { return time < one.time; });
    events_.insert(after, std::move(event));
}

void AnimationClip::Free() {
    tracks_.clear();
    events_.clear();
    length_ = 0;
    ++version_;
}

}  // namespace engine
