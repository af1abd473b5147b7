// How the older avatar moves: the clips of an archive are filed by layer, and an animation plays on any set of layers,
// each of which tells its end. See Character.
#pragma once

#include <map>

#include "character/AnimationFSM.h"
#include "character/import/EfaAssetImporter.h"
#include "character/import/EfaLoader.h"
#include "engine/anim/Player.h"

namespace Kovrel::Efa {

class CharacterClips : public engine::Component, public CharacterLayers {
    DESCRIBED(CharacterClips)
public:
    using Event = AnimationFSM::Event;
    using Loader = std::shared_ptr<EfaLoader>;
    using EndCallback = std::function<void(const Event&)>;

    struct AnimationContainer {
        float clipLength = 0;  // of the longest
        ClipSet Clips;
    };

    Loader idle;  // what a layer goes back to
    float crossfadetime = .5f;
    std::vector<std::string> AppliedAnimation;  // archives, with repeats
    engine::OrderedMap<std::string, std::vector<AnimationContainer>> AnimationContainers;
    engine::OrderedMap<AnimLayers, std::string> OtherAnimationLayers;  // who holds the spare ones
    std::map<AnimLayers, std::shared_ptr<AnimationFSM>> AnimationFSMs;
    std::map<AnimLayers, EndCallback> AnimationCallbacks;
    std::map<std::string, float> AnimationClipLength;  // when a clip's end is told
    float LowerBodyAnimationLength = 0;

    static std::string GetAnimationClipName(const std::string& assetId, AnimLayers layer) {
        return ClipName(assetId, layer);
    }
    static std::string GetAnimationClipName(const EfaLoader& efa, AnimLayers layer) {
        return ClipName(efa.AssetId, layer);
    }
    bool HasAnimationEfa(const std::string& assetId) const { return AnimationContainers.Contains(assetId); }
    bool HasAnimationEfa(const EfaLoader& efa) const { return HasAnimationEfa(efa.AssetId); }

    void AddAnimation(const EfaLoader& efa);
    AnimLayers AttachAnimation(const std::shared_ptr<engine::AnimationClip>& ueClip,
                               AnimationContainer& animationContainer, AnimLayers animationLayer,
                               const std::string& assetId);
    // The next one that is free, or the one that was taken first.
    AnimLayers GetAvailableOtherAnimationLayer() const;
    AnimLayers GetAssignedOtherAnimationLayer(const std::string& efaPath) const;
    std::vector<AnimLayers> GetAnimationLayersByEfa(const EfaLoader& efa) const;

    // How many layers will call back. 0, and nothing plays, when the archive wasn't added or has no such set of clips.
    int ApplyAnimation(const Loader& efa, AnimLayers layer, EndCallback callback, int ClipIndex = 0);
    void EndClip(Event theObject);

    // Ends that an animation may have.
    void ReturnIdleCallback(const Event& evt);
    void ReturnIdlecallback(const Event& evt) { ReturnIdleCallback(evt); }
    void LoopBodyAnimationCallback(const Event& evt);
    void LoopAnimationcallback(const Event& evt) { LoopBodyAnimationCallback(evt); }
    void LoopHeadAnimationCallback(const Event& evt);
    void LoopHeadAnimationcallback(const Event& evt) { LoopHeadAnimationCallback(evt); }

    // Of the clips on those layers, without the spare ones; until `action` returns false.
    using StateAction = std::function<bool(engine::AnimationState&, AnimLayers)>;
    void ForEachAnimationLayer(const StateAction& action, AnimLayers layer) const;
    // Of all of them.
    template <class F>
    requires std::is_void_v<std::invoke_result_t<F&, engine::AnimationState&, AnimLayers>>
    void ForEachAnimationLayer(F action, AnimLayers layer) const {
        ForEachAnimationLayer(
            StateAction([&](engine::AnimationState& state, AnimLayers one) { return action(state, one), true; }),
            layer);
    }
    float GetAnimationLength(AnimLayers layer) const;  // of the first one
    float GetAnimationTime(AnimLayers layer) const;
    float GetAnimationSpeed(AnimLayers layer) const;
    void SetAnimationTime(float time, AnimLayers layer);
    void SetAnimationSpeed(float speed, AnimLayers layer);

    bool RemoveAnimation(const std::string& efaAssetId);
    bool RemoveAnimation(const EfaLoader& efa) { return RemoveAnimation(efa.AssetId); }
    void RemoveAllAnimations();

protected:
    virtual EfaRootComponent* BodyRoot() const { return nullptr; }
    virtual EfaRootComponent* HeadRoot() const { return nullptr; }
    engine::AnimationPlayer* Player() const { return GetComponent<engine::AnimationPlayer>(); }

private:
    bool CreateAnimationEvent(const AnimationContainer& animationContainer, engine::AnimationPlayer& player,
                              AnimLayers layer, AnimLayers targetLayer, const EndCallback& callback, const Loader& efa);
    void Restart(const Event& evt, std::initializer_list<AnimLayers> idleLayers);
};

}  // namespace Kovrel::Efa
