/*
 * Play finds a group by name, starts its animations and then a routine that reports the end once
 * the group's eventDelay has passed. The animations themselves are not asked whether they are
 * done, so the delay has to cover the longest of them. The profile has a single routine for this:
 * playing another group drops the pending report, while the earlier group's animations run on.
 */
#include "ui/animation/AnimationProfile.h"

#include "engine/base/Log.h"
#include "ui/animation/Animations.h"

using namespace engine;

namespace Common {

void SceneCall::Describe(TypeBuilder<SceneCall>& type) {
    FIELDS(target, method);
}
void AnimationGroup::Describe(TypeBuilder<AnimationGroup>& type) {
    FIELDS(name, animations, eventDelay, animationEvent);
}
void AnimationProfile::Describe(TypeBuilder<AnimationProfile>& type) {
    type.Base<Component>();
    FIELDS(animationGroups);
}

void AnimationProfile::Play(std::string_view name, AnimationEvent onAnimationEnd) {
    animationEvent = std::move(onAnimationEnd);
    auto group = std::find_if(animationGroups.begin(), animationGroups.end(),
                              [&](const AnimationGroup& one) { return one.name == name; });
    if (group == animationGroups.end()) return;
    for (auto& animation : group->animations) animation->Play();
    // If a group with a delay of 0.5 s is played again after 0.3 s, its end is reported once, at
    // 0.8 s.
    StopRoutine(callAnimationEnd_);
    callAnimationEnd_ = StartRoutine(CallAnimationEnd(size_t(group - animationGroups.begin())));
}

Routine AnimationProfile::CallAnimationEnd(size_t group) {
    co_await Seconds(animationGroups[group].eventDelay);
    // Goes through a copy, as a called method may change the group's list meanwhile.
    for (const SceneCall& call : std::vector(animationGroups[group].animationEvent)) {
        if (call.target) Guarded([&] { call.target->SendMessage(call.method); });
    }
    for (auto& handler : std::vector(animationGroups[group].handlers)) Guarded(handler);
    // Copied first, because the callback may call Play, which replaces animationEvent while it
    // still runs.
    auto ended = animationEvent;
    ended();
}

void RegisterAnimationTypes() {
    RegisterTypes<PositionAnimation, RotationAnimation, ScaleAnimation, AnchorPositionAnimation, CanvasFadeAnimation,
                  SetActiveAnimation, CallbackAnimation, TriggerAnimation>();
    RegisterTypes<TransformAnimation, CopyTransformAnimation, CopyTransformControlledAnimation,
                  Animation::TransformAnimationGroup, AnimationProfile>();
}

}  // namespace Common
