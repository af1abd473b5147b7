// Small motions that a designer puts on an object: each moves, turns, scales, fades, shows or hides its target over
// some time, after a delay, along an easing curve. They start by themselves, by code, or in groups; see
// AnimationProfile.
#pragma once

#include "engine/anim/Curve.h"
#include "engine/scene/SceneObject.h"

namespace Common {

class IAnimation {
public:
    virtual ~IAnimation() = default;
    virtual void Play() = 0;
    virtual void Stop() = 0;
    virtual engine::Routine Animate() = 0;
};

class BaseAnimation : public engine::Component, public IAnimation {
    DESCRIBED(BaseAnimation)
public:
    bool playOnEnable = false;
    float initialDelay = 0;  // seconds
    float timer = 0;         // of the way, 0 to 1
    float delayTimer = 0;

    void OnEnabled() override;
    void Play() override;  // from the beginning, also while it runs
    void Stop() override;
    engine::Routine Animate() override;

protected:
    // For each frame of the delay: true while it goes on.
    bool Delaying();
    // The common way of all animations between two values. `startAgain` shows the start once more after the delay.
    engine::Routine AnimateValues(const float& duration, const bool& loop, bool startAgain = false);
    virtual void ShowStart() {}
    virtual void Show(float /*progress*/) {}
    virtual void ShowEnd() {}

private:
    engine::RoutineHandle running_;
};

struct Vector3Properties {
    DESCRIBED(Vector3Properties)
    engine::Vec3 startValue{0}, endValue{0};
    engine::AnimationCurve bounceCurve;

    engine::Vec3 At(float progress) const;
};

class Vector3Animation : public BaseAnimation {
    DESCRIBED(Vector3Animation)
public:
    float duration = 1;
    Vector3Properties properties;
    engine::Ref<engine::Transform> target;  // its own object unless set
    bool loop = false;

    void OnCreated() override;
    engine::Routine Animate() override { return AnimateValues(duration, loop); }

protected:
    virtual void Apply(engine::Vec3 value) = 0;
    void ShowStart() override { Apply(properties.startValue); }
    void Show(float progress) override { Apply(properties.At(progress)); }
    void ShowEnd() override { Apply(properties.endValue); }
};

}  // namespace Common
