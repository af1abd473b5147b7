// Has the older avatar go through a programme of poses: the next pair comes when the body has finished, on all its
// layers. Whoever makes a player keeps it as long as it plays.
#pragma once

#include "character/AnimationSetSequence.h"
#include "character/legacy/Character.h"

namespace Kovrel::CharacterSystem {

using Efa::AnimLayers;
using Efa::Character;
using EndEvents = std::vector<Character::Event>;
using EndedCallback = std::function<void(const EndEvents&)>;

// Hears of each layer's end and tells once, after the last one.
class CharacterAnimationSingleCallback {
public:
    explicit CharacterAnimationSingleCallback(EndedCallback endedCallback) : endedCallback_(std::move(endedCallback)) {}
    int LayerTotal = 0;
    void Callback(const Character::Event& evt);

private:
    int layerCount_ = 0;
    EndedCallback endedCallback_;
    EndEvents stackedAniEvents_;
};

class AnimationSetPlayer : public std::enable_shared_from_this<AnimationSetPlayer> {
public:
    using Enumerator = AnimationSetSequence::AnimationSetSequenceEnumerator;
    using Efas = std::map<int, Character::Loader>;  // by animation

    AnimationSetPlayer(Character& character, Enumerator enumerator, Efas efas);

    engine::Event<> OnBeforePlayNext, OnAfterPlayNext;

    void Play();
    void Stop();
    bool IsPlaying() const { return isPlaying_; }
    const AnimationSet& Current() const { return current_; }

private:
    void SetPlaying(bool playing);
    void PlayNext();
    void PlayCallback(const EndEvents& evts);
    void Apply(int animationId, AnimLayers layers, EndedCallback ended);
    // Other ends that a body, a face or a single animation may have.
    void LoopBodyAnimationCallback(const EndEvents& evts);
    void LoopHeadAnimationCallback(const EndEvents& evts);
    void ReturnIdleCallback(const EndEvents& evts);

    engine::Ref<Character> character_;
    Enumerator enumerator_;
    Efas efas_;
    bool isPlaying_ = false, forcePlay_ = false;
    AnimationSet current_;
};

struct CharacterAnimationExtensions {
    static std::shared_ptr<AnimationSetPlayer> CreateAnimationSetPlayer(
        Character& character, AnimationSetPlayer::Enumerator animationSetEnumerator,
        AnimationSetPlayer::Efas preloadedAnimationEfas);
    // How many layers it waits for; with 0 the callback never comes.
    static int ApplyAnimationWithSingleCallback(Character& character, const Character::Loader& efa, AnimLayers layers,
                                                EndedCallback endedCallback);
};

}  // namespace Kovrel::CharacterSystem
