// The motions that designers choose from.
#pragma once

#include "engine/anim/Player.h"
#include "engine/ui/Canvas.h"
#include "ui/animation/BaseAnimation.h"

namespace Common {

// The local position of the target.
class PositionAnimation : public Vector3Animation {
protected:
    void Apply(engine::Vec3 value) override { target->SetLocalPosition(value); }
};

// Its local rotation, in degrees.
class RotationAnimation : public Vector3Animation {
protected:
    void Apply(engine::Vec3 value) override { target->SetLocalEuler(value); }
};

class ScaleAnimation : public Vector3Animation {
public:
    engine::Routine Animate() override { return AnimateValues(duration, loop, true); }

protected:
    void Apply(engine::Vec3 value) override { target->SetLocalScale(value); }
};

// Where a rectangle hangs on its anchors.
class AnchorPositionAnimation : public Vector3Animation {
    DESCRIBED(AnchorPositionAnimation)
public:
    engine::Ref<engine::RectTransform> rectTransform;
    void Play() override;

protected:
    void Apply(engine::Vec3 value) override { rectTransform->SetAnchoredPosition({value.x, value.y}); }
};

class CanvasFadeAnimation : public BaseAnimation {
    DESCRIBED(CanvasFadeAnimation)
public:
    float duration = 1, startValue = 0, endValue = 1;
    engine::AnimationCurve bounceCurve;
    engine::Ref<engine::CanvasGroup> target;
    bool loop = false;

    engine::Routine Animate() override { return AnimateValues(duration, loop); }

protected:
    void ShowStart() override { target->SetAlpha(startValue); }
    void Show(float progress) override;
    void ShowEnd() override { target->SetAlpha(endValue); }
};

// Shows or hides all of them after the delay.
class SetActiveAnimation : public BaseAnimation {
    DESCRIBED(SetActiveAnimation)
public:
    std::vector<engine::Ref<engine::RectTransform>> target;
    bool endState = true;
    engine::Routine Animate() override;
};

class CallbackAnimation : public BaseAnimation {
    DESCRIBED(CallbackAnimation)
public:
    engine::Event<> callback, stopCallback;
    void Stop() override;
    engine::Routine Animate() override;
};

// Holds a clip at its first picture through the delay, and then lets it run.
class TriggerAnimation : public BaseAnimation {
    DESCRIBED(TriggerAnimation)
public:
    engine::Ref<engine::AnimationPlayer> animator;
    std::string stateName;
    float speed = 1;
    void Stop() override;
    engine::Routine Animate() override;

private:
    void SetSpeed(float to);
};

}  // namespace Common
