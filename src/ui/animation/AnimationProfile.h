// Plays named groups of animations together: a cell plays "DelayClose", a screen "Close". Whoever plays one hears when
// its time is over.
#pragma once

#include "ui/animation/BaseAnimation.h"
#include "ui/animation/TransformAnimation.h"

namespace Common {

// An operation that some component of an object has, as the scene names it.
struct SceneCall {
    DESCRIBED(SceneCall)
    engine::Ref<engine::SceneObject> target;
    std::string method;
};

struct AnimationGroup {
    DESCRIBED(AnimationGroup)
    std::string name;
    std::vector<engine::Ref<BaseAnimation>> animations;
    float eventDelay = 0;  // seconds until the end is reported
    std::vector<SceneCall> animationEvent;
    std::vector<engine::Action<>> handlers;  // the same event's, from code

    void AddHandler(engine::Action<> handler) { handlers.push_back(std::move(handler)); }
    void RemoveHandler(const engine::Action<>& handler) { std::erase(handlers, handler); }
};

class AnimationProfile : public engine::Component {
    DESCRIBED(AnimationProfile)
public:
    std::vector<AnimationGroup> animationGroups;
    AnimationEvent animationEvent;  // of the last Play

    // An unknown name plays nothing, but a group that is still on its way reports to the new callback.
    void Play(std::string_view name, AnimationEvent onAnimationEnd = nullptr);

private:
    engine::Routine CallAnimationEnd(size_t group);
    engine::RoutineHandle callAnimationEnd_;
};

void RegisterAnimationTypes();

}  // namespace Common
