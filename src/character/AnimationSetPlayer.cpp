#include "character/AnimationSetPlayer.h"

using namespace engine;

namespace Kovrel::CharacterSystem {

void CharacterAnimationSingleCallback::Callback(const Character::Event& evt) {
    if (evt) {
        stackedAniEvents_.push_back(evt);
        if (evt->state) evt->state->time = 0;
    }
    if (++layerCount_ != LayerTotal) return;
    layerCount_ = 0;
    const EndEvents ended = std::exchange(stackedAniEvents_, {});
    if (endedCallback_) endedCallback_(ended);
}

std::shared_ptr<AnimationSetPlayer> CharacterAnimationExtensions::CreateAnimationSetPlayer(
    Character& character, AnimationSetPlayer::Enumerator animationSetEnumerator,
    AnimationSetPlayer::Efas preloadedAnimationEfas) {
    return std::make_shared<AnimationSetPlayer>(character, animationSetEnumerator, std::move(preloadedAnimationEfas));
}

int CharacterAnimationExtensions::ApplyAnimationWithSingleCallback(Character& character, const Character::Loader& efa,
                                                                   AnimLayers layers, EndedCallback endedCallback) {
    auto collector = std::make_shared<CharacterAnimationSingleCallback>(std::move(endedCallback));
    collector->LayerTotal = character.ApplyAnimation(
        efa, layers, [collector](const Character::Event& evt) { collector->Callback(evt); }, 0);
    return collector->LayerTotal;
}

AnimationSetPlayer::AnimationSetPlayer(Character& character, Enumerator enumerator, Efas efas)
    : character_(&character), enumerator_(enumerator), efas_(std::move(efas)) {}

void AnimationSetPlayer::SetPlaying(bool playing) {
    forcePlay_ = forcePlay_ || playing != isPlaying_;
    isPlaying_ = playing;
}
void AnimationSetPlayer::Play() {
    if (!isPlaying_) PlayNext();
}
void AnimationSetPlayer::PlayNext() {
    SetPlaying(true);
    PlayCallback({});
}
void AnimationSetPlayer::Stop() {
    SetPlaying(false);
}

void AnimationSetPlayer::PlayCallback(const EndEvents&) {
    if (!character_ || !character_->Owner().Active()) return Stop();
    if (!isPlaying_) return;
    if (!enumerator_.MoveNext()) return Stop();
    OnBeforePlayNext();
    const AnimationSet next = enumerator_.Current();
    if (forcePlay_ || current_.BodyAnimationId != next.BodyAnimationId) {
        current_.BodyAnimationId = next.BodyAnimationId;
        Apply(next.BodyAnimationId, AnimLayers::ExceptHead, [weak = weak_from_this()](const EndEvents& evts) {
            if (auto self = weak.lock()) self->PlayCallback(evts);
        });
    }
    if (forcePlay_ || current_.FaceAnimationId != next.FaceAnimationId) {
        current_.FaceAnimationId = next.FaceAnimationId;
        Apply(next.FaceAnimationId, AnimLayers::Head, nullptr);
    }
    OnAfterPlayNext();
}

void AnimationSetPlayer::Apply(int animationId, AnimLayers layers, EndedCallback ended) {
    const auto efa = efas_.find(animationId);
    if (efa == efas_.end()) return;
    CharacterAnimationExtensions::ApplyAnimationWithSingleCallback(*character_, efa->second, layers, std::move(ended));
}

void AnimationSetPlayer::LoopBodyAnimationCallback(const EndEvents& evts) {
    for (auto& evt : evts) character_->LoopBodyAnimationCallback(evt);
}
void AnimationSetPlayer::LoopHeadAnimationCallback(const EndEvents& evts) {
    for (auto& evt : evts) character_->LoopHeadAnimationCallback(evt);
}
void AnimationSetPlayer::ReturnIdleCallback(const EndEvents& evts) {
    for (auto& evt : evts) character_->ReturnIdleCallback(evt);
}

}  // namespace Kovrel::CharacterSystem
