/*
 * Runs an animation as a routine: Play resets the timers through Stop and starts Animate, which
 * subclasses replace or build on AnimateValues. That one waits for the delay and then leads the
 * progress from 0 towards 1.
 */
#include "ui/animation/BaseAnimation.h"

#include "engine/run/Loop.h"
#include "ui/animation/OverLerp.h"

using namespace engine;

namespace Common {

void BaseAnimation::Describe(TypeBuilder<BaseAnimation>& type) {
    type.Base<Component>();
    FIELDS(playOnEnable, initialDelay);
    METHODS(Play, Stop);
}

void BaseAnimation::OnEnabled() {
    if (playOnEnable) Play();
}

void BaseAnimation::Play() {
    Stop();
    running_ = StartRoutine(Animate());
}

void BaseAnimation::Stop() {
    timer = delayTimer = 0;
    StopRoutine(running_);
}

Routine BaseAnimation::Animate() {
    co_await NextFrame();
}

// Meant to be asked once a frame. With a delay of 0.05 s and frames of 0.02 s it is true three
// times; with no delay it is false at once.
bool BaseAnimation::Delaying() {
    if (delayTimer >= initialDelay) return false;
    delayTimer += Time::Delta();
    return true;
}

// The references let a change of duration or loop count while it runs, so they must refer to
// fields that outlive the routine.
Routine BaseAnimation::AnimateValues(const float& duration, const bool& loop, bool startAgain) {
    ShowStart();
    while (Delaying()) co_await EndOfFrame();
    if (startAgain) ShowStart();
    do {
        while (timer < 1) {
            Show(timer);
            // With a duration of 0.4 s and frames of 0.1 s, Show gets 0, 0.25, 0.5 and 0.75.
            timer += Time::Delta() / duration;
            co_await EndOfFrame();
        }
        timer = 0;
        // Show never gets 1, so the end value is set here. In a loop Show(0) follows within the
        // same frame.
        ShowEnd();
    } while (loop && Enabled());
    co_await NextFrame();
}

void Vector3Properties::Describe(TypeBuilder<Vector3Properties>& type) {
    FIELDS(startValue, endValue, bounceCurve);
}
Vec3 Vector3Properties::At(float progress) const {
    return OverLerp::Lerp(bounceCurve.Evaluate(progress), startValue, endValue);
}

void Vector3Animation::Describe(TypeBuilder<Vector3Animation>& type) {
    type.Base<BaseAnimation>();
    FIELDS(duration, properties, target, loop);
}
void Vector3Animation::OnCreated() {
    if (!target) target = &GetTransform();
}

}  // namespace Common
