// Place, turn and size together, and motions that follow other objects.
#pragma once

#include "ui/animation/BaseAnimation.h"

namespace Common {

using AnimationEvent = engine::Action<>;

namespace Animation {

struct TransformProperties {
    DESCRIBED(TransformProperties)
    float duration = 1;
    Vector3Properties position, rotation, scale;
};
struct TransformPropertiesName {
    DESCRIBED(TransformPropertiesName)
    std::string name;
    TransformProperties properties;
};

}  // namespace Animation

class TransformAnimation : public BaseAnimation {
    DESCRIBED(TransformAnimation)
public:
    Animation::TransformProperties properties;
    engine::Ref<engine::Transform> target;
    bool loop = false;
    AnimationEvent OnAnimationEnd;  // once, unless it loops

    engine::Routine Animate() override;

private:
    void Apply(engine::Vec3 position, engine::Vec3 rotation, engine::Vec3 scale);
};

// From one object's place in the world to another's; both may move meanwhile.
class CopyTransformAnimation : public BaseAnimation {
    DESCRIBED(CopyTransformAnimation)
public:
    engine::Ref<engine::Transform> target, startTransform, endTransform;
    engine::AnimationCurve bounceCurve;
    float duration = 1, t = 0;
    engine::Routine Animate() override;
};

// The same with `t` moved by its owner, a finger for example, until it passes 1.
class CopyTransformControlledAnimation : public BaseAnimation {
    DESCRIBED(CopyTransformControlledAnimation)
public:
    engine::Ref<engine::Transform> target, startTransform, endTransform;
    engine::AnimationCurve bounceCurve;
    float t = 0;
    engine::Routine Animate() override;
};

namespace Animation {

// Named motions of one object, played through one TransformAnimation.
class TransformAnimationGroup : public engine::Component {
    DESCRIBED(TransformAnimationGroup)
public:
    engine::Ref<engine::Transform> target;
    std::vector<TransformPropertiesName> TransformProperties;
    engine::Ref<TransformAnimation> transformAnimation;

    void Play(std::string_view name, AnimationEvent onAnimationEnd = nullptr);
    void OnCreated() override;
};

}  // namespace Animation
}  // namespace Common
