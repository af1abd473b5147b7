// A pose, an expression or a dance: curves for the objects below the player, found by the path of their names, and
// events along the way.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/anim/Curve.h"
#include "engine/base/Ref.h"

namespace engine {

class AnimationState;

enum class ClipWrap {
    Once,  // stops at its end
    Loop,
    ClampForever  // holds the last frame; its time runs on
};

// Calls an operation of the components on the player's object, by name, when the clip gets there.
struct AnimationEvent {
    float time = 0;
    std::string functionName;
    std::shared_ptr<Object> objectParameter;
    std::shared_ptr<AnimationState> state;  // whose clip it is; set when the event is sent
};

class AnimationClip : public Asset {
public:
    using Asset::Asset;

    bool legacy = true;
    ClipWrap wrapMode = ClipWrap::Once;

    // `property` is "localRotation.x" to "w", "localPosition.x" to "z" or "localScale.x" to "z"; anything else is
    // refused with a line in the log.
    void SetCurve(std::string_view path, std::string_view property, AnimationCurve curve);
    // An operation that takes std::shared_ptr<AnimationEvent>.
    void AddEvent(AnimationEvent event);
    const std::vector<AnimationEvent>& Events() const { return events_; }

    // The time of the last key; 0 without keys.
    float Length() const { return length_; }
    bool Empty() const { return tracks_.empty(); }

private:
    friend class AnimationPlayer;
    enum Place { Position = 0, Rotation = 3, Scale = 7, Places = 10 };
    struct Track {
        std::string path;
        std::array<AnimationCurve, Places> curves;
    };
    void Free() override;

    std::vector<Track> tracks_;
    std::vector<AnimationEvent> events_;  // in order of time
    float length_ = 0;
    uint32_t version_ = 0;
};

}  // namespace engine
