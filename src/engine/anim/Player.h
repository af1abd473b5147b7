// Plays clips on a figure: its component moves the objects below it. Clips of different layers run together; where two
// move the same bone, the higher layer wins. A bone that no running clip moves keeps its last place.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/anim/Clip.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

namespace engine {

enum class PlayMode { StopSameLayer, StopAll };

// One clip in a player. May be kept: it does nothing once the clip was removed.
class AnimationState {
public:
    std::string name;
    std::shared_ptr<AnimationClip> clip;
    float time = 0;  // seconds; runs on beyond the length of a clip that holds its last frame
    float speed = 1;
    int layer = 0;
    ClipWrap wrapMode = ClipWrap::Once;

    float Length() const { return Live(clip) ? clip->Length() : 0; }
    bool Playing() const { return playing_; }
    float Weight() const { return weight_; }

private:
    friend class AnimationPlayer;
    struct Bound {
        int target;  // in the player's list
        int track;
        std::array<int, 10> near;  // where each curve was read last
    };
    bool playing_ = false, removed_ = false;
    float weight_ = 0, goal_ = 0, fade_ = 0;  // weight per second towards the goal
    std::vector<Bound> bound_;
    uint32_t clipVersion_ = 0;
    bool fresh_ = true;
};

class AnimationPlayer : public Component {
public:
    // Under a name that is taken, the new clip replaces the old one.
    void AddClip(const std::shared_ptr<AnimationClip>& clip, const std::string& clipName);
    void RemoveClip(std::string_view clipName);
    int ClipCount() const { return int(states_.size()); }
    // In the order of adding.
    const std::vector<std::shared_ptr<AnimationState>>& States() const { return states_; }
    std::shared_ptr<AnimationState> State(std::string_view clipName) const;  // none when there is no such clip

    // False when there is no such clip. What is asked for while the figure is hidden plays once it is shown.
    bool Play(std::string_view clipName, PlayMode mode = PlayMode::StopSameLayer);
    bool CrossFade(std::string_view clipName, float seconds = 0.3f, PlayMode mode = PlayMode::StopSameLayer);
    void Stop();
    void Stop(std::string_view clipName);
    bool IsPlaying() const;
    bool IsPlaying(std::string_view clipName) const;

    // Moves the clips on and poses the figure; the frame loop does it between updates and late updates.
    void Advance(float seconds);
    // Poses the figure as its states say now.
    void Sample();
    // Looks for the objects again, after names below the player have changed. New and moved objects are found by
    // themselves.
    void Rebind() { treeVersion_ = 0; }

    void OnEnabled() override;
    void OnDisabled() override;
    ~AnimationPlayer() override;

private:
    struct Target {
        std::string path;
        Ref<Transform> transform;
        Vec3 position, scale;
        Quat rotation;
        float positionWeight, rotationWeight, scaleWeight;
        float positionRest, rotationRest, scaleRest;  // what higher layers have left
    };
    void Bind();
    void StopOthers(const AnimationState& state, PlayMode mode, float fade);
    void Halt(AnimationState& state);
    void SendEvents(const std::shared_ptr<AnimationState>& state, float from, float to);
    void AddPose(AnimationState& state, float share);

    std::vector<std::shared_ptr<AnimationState>> states_;
    std::vector<AnimationState*> order_;  // highest layer first, while sampling
    std::vector<Target> targets_;
    uint32_t treeVersion_ = 0;
    bool statesChanged_ = true;
};

}  // namespace engine
