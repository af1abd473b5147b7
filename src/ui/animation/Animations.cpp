/*
 * Holds the parts of the motions that differ from the base. The fade only turns a progress into a
 * value, while the switch, the callback and the clip have their own Animate, which waits for the
 * delay and then acts once. Play in the base calls Stop before it starts Animate, so whatever a
 * Stop here does also happens at each start.
 */
#include "ui/animation/Animations.h"

#include "ui/animation/OverLerp.h"

using namespace engine;

namespace Common {

void AnchorPositionAnimation::Describe(TypeBuilder<AnchorPositionAnimation>& type) {
    type.Base<Vector3Animation>();
    FIELDS(rectTransform);
}
void AnchorPositionAnimation::Play() {
    // Taken from `target` at each Play, so a new target counts from the next start. OnCreated
    // fills an empty target with the object's own transform, which then replaces a rectTransform
    // set in the scene.
    if (target) rectTransform = RectTransform::From(target);
    Vector3Animation::Play();
}

void CanvasFadeAnimation::Describe(TypeBuilder<CanvasFadeAnimation>& type) {
    type.Base<BaseAnimation>();
    FIELDS(duration, startValue, endValue, bounceCurve, target, loop);
}
void CanvasFadeAnimation::Show(float progress) {
    target->SetAlpha(OverLerp::Lerp(bounceCurve.Evaluate(progress), startValue, endValue));
}

void SetActiveAnimation::Describe(TypeBuilder<SetActiveAnimation>& type) {
    type.Base<BaseAnimation>();
    FIELDS(target, endState);
}
Routine SetActiveAnimation::Animate() {
    // The opposite state comes first, so that the change shows: with endState true the targets are
    // hidden through the delay.
    for (auto& one : target) one->Owner().SetActive(!endState);
    while (Delaying()) co_await EndOfFrame();
    for (auto& one : target) one->Owner().SetActive(endState);
    co_await NextFrame();
}

void CallbackAnimation::Describe(TypeBuilder<CallbackAnimation>& type) {
    type.Base<BaseAnimation>();
    FIELDS(callback, stopCallback);
}
void CallbackAnimation::Stop() {
    BaseAnimation::Stop();
    // Listeners hear this at each Play too, even when nothing was running.
    stopCallback();
}
Routine CallbackAnimation::Animate() {
    while (Delaying()) co_await EndOfFrame();
    callback();
    co_await NextFrame();
}

void TriggerAnimation::Describe(TypeBuilder<TriggerAnimation>& type) {
    type.Base<BaseAnimation>();
    FIELDS(animator, stateName, speed);
}
// Rewinds the clip and freezes it with speed 0. As Play comes through here first, the clip stands
// still until Animate gives it its speed.
void TriggerAnimation::Stop() {
    delayTimer = 0;
    animator->Play(stateName);
    if (auto state = animator->State(stateName)) state->time = 0;
    SetSpeed(0);
}
void TriggerAnimation::SetSpeed(float to) {
    if (auto state = animator->State(stateName)) state->speed = to;
}
Routine TriggerAnimation::Animate() {
    while (Delaying()) co_await EndOfFrame();
    SetSpeed(speed);
    co_await NextFrame();
}

}  // namespace Common
