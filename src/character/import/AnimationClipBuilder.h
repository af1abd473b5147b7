// Makes clips of the tracks of a pose, an expression or a moving garment: one for each layer of the avatar, so that a
// pose and an expression can play at the same time.
#pragma once

#include "character/import/EfaAssetImporter.h"

namespace Kovrel::Efa {

class AnimationClipBuilder {
public:
    using BoneMap = EfaRootComponent::BoneMap;
    using Clip = std::shared_ptr<engine::AnimationClip>;

    std::vector<ClipSet> AnimationContainers;  // one for each set of tracks that gave a clip
    BoneMap EfaBones, HeadBones, UpperBodyBones, LowerBodyBones, LeftArmBones, RightArmBones;

    void SetBoneSources(EfaRootComponent* headComponent, EfaRootComponent* bodyComponent,
                        EfaRootComponent* efaComponent);
    void CharacterizeBones();  // which bone belongs to which layer
    engine::Routine CreateAnimationClip(const TrackMap& animationTracks, engine::Ref<engine::Transform> animationRoot,
                                        std::string assetId, AnimLayers animationLayers, bool withUnknownLayer,
                                        bool combineLayers, bool legacyAnimation, bool stateMachineAnimation);

    // None without tracks, keys, or a bone below the root.
    static Clip CreateAnimationClip(const engine::Transform& animationRoot, AnimLayers animationLayers,
                                    const TrackMap& animationTracks, const std::string& assetId,
                                    bool stateMachineAnimation, const std::vector<const BoneMap*>& targetBones);
    static std::string GetAnimationClipName(const std::string& assetId, AnimLayers animationLayer);
    // "Bip01 L Forearm/Bip01 L Hand"; "" for the root itself and for what isn't below it.
    static std::string GetRelativePath(const engine::Transform& target, const engine::Transform& root);
    static void Traverse(engine::Transform& trans, const BoneMap& bones,
                         const std::function<void(engine::Transform&)>& action);

private:
    BoneMap headSource_, bodySource_;
};

}  // namespace Kovrel::Efa
