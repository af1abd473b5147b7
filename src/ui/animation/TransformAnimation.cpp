/*
 * Runs an object's place, turn and size as routines, a step per frame. TransformAnimation goes
 * between preset local values; the two copying ones read the world place of two other objects anew
 * each frame and lay the eased way between them through OverLerp. They wait out the delay, show
 * their frames, set the exact end and let one more frame pass. The group picks a preset by name
 * and plays it through one TransformAnimation.
 */
#include "ui/animation/TransformAnimation.h"

#include "engine/run/Loop.h"
#include "ui/animation/OverLerp.h"

using namespace engine;

namespace Common {

void Animation::TransformProperties::Describe(TypeBuilder<TransformProperties>& type) {
    FIELDS(duration, position, rotation, scale);
}
void Animation::TransformPropertiesName::Describe(TypeBuilder<TransformPropertiesName>& type) {
    FIELDS(name, properties);
}

void TransformAnimation::Describe(TypeBuilder<TransformAnimation>& type) {
    type.Base<BaseAnimation>();
    FIELDS(properties, target, loop);
}

void TransformAnimation::Apply(Vec3 position, Vec3 rotation, Vec3 scale) {
    target->SetLocalPosition(position);
    target->SetLocalEuler(rotation);
    target->SetLocalScale(scale);
}

Routine TransformAnimation::Animate() {
    while (Delaying()) co_await EndOfFrame();
    do {
        while (timer < 1) {
            Apply(properties.position.At(timer), properties.rotation.At(timer), properties.scale.At(timer));
            // timer is a share, not seconds: a frame of 0.02 s with duration 0.5 adds 0.04, so the
            // way takes about 25 frames.
            timer += Time::Delta() / properties.duration;
            co_await EndOfFrame();
        }
        timer = 0;
        Apply(properties.position.endValue, properties.rotation.endValue, properties.scale.endValue);
    } while (loop && Enabled());
    co_await NextFrame();
    // The callback is taken out before it is called, so one that it sets for a next motion is
    // kept.
    if (!loop) std::exchange(OnAnimationEnd, nullptr)();
}

static void Copy(Transform& target, const Transform& from) {
    target.SetPosition(from.Position());
    target.SetRotation(from.Rotation());
}
static void Between(Transform& target, const Transform& start, const Transform& end, float way) {
    target.SetPosition(OverLerp::Lerp(way, start.Position(), end.Position()));
    target.SetRotation(OverLerp::Lerp(way, start.Rotation(), end.Rotation()));
}

void CopyTransformAnimation::Describe(TypeBuilder<CopyTransformAnimation>& type) {
    type.Base<BaseAnimation>();
    FIELDS(target, startTransform, endTransform, bounceCurve, duration);
}
Routine CopyTransformAnimation::Animate() {
    t = 0;
    Copy(*target, *startTransform);
    while (Delaying()) co_await EndOfFrame();
    while (t < 1) {
        Between(*target, *startTransform, *endTransform, bounceCurve.Evaluate(t));
        // Counts unscaled time, unlike TransformAnimation, so the time scale does not alter its
        // pace.
        t += Time::UnscaledDelta() / duration;
        co_await EndOfFrame();
    }
    Copy(*target, *endTransform);
    co_await NextFrame();
}

void CopyTransformControlledAnimation::Describe(TypeBuilder<CopyTransformControlledAnimation>& type) {
    type.Base<BaseAnimation>();
    FIELDS(target, startTransform, endTransform, bounceCurve, t);
}
Routine CopyTransformControlledAnimation::Animate() {
    Copy(*target, *startTransform);
    while (Delaying()) co_await EndOfFrame();
    // t is not reset here. At exactly 1 it still draws a frame; only a larger value or an inactive
    // owner ends the loop, and either way the target lands on the end.
    while (t <= 1 && Owner().Active()) {
        Between(*target, *startTransform, *endTransform, bounceCurve.Evaluate(t));
        co_await EndOfFrame();
    }
    Copy(*target, *endTransform);
    co_await NextFrame();
}

namespace Animation {

void TransformAnimationGroup::Describe(TypeBuilder<TransformAnimationGroup>& type) {
    type.Base<Component>();
    FIELDS(target, TransformProperties, transformAnimation);
}

void TransformAnimationGroup::OnCreated() {
    if (auto* own = GetComponent<TransformAnimation>()) transformAnimation = own;
}

// The first preset of that name is played; with an unknown name nothing happens and onAnimationEnd
// is not called. loop is not part of a preset and stays as the component has it.
void TransformAnimationGroup::Play(std::string_view name, AnimationEvent onAnimationEnd) {
    for (auto& preset : TransformProperties) {
        if (preset.name != name) continue;
        if (!transformAnimation) transformAnimation = &Owner().AddComponent<TransformAnimation>();
        transformAnimation->properties = preset.properties;
        transformAnimation->target = target;
        transformAnimation->OnAnimationEnd = std::move(onAnimationEnd);
        return transformAnimation->Play();
    }
}

}  // namespace Animation
}  // namespace Common
