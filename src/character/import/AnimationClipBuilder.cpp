#include "character/import/AnimationClipBuilder.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/SceneObject.h"

using namespace engine;

namespace Kovrel::Efa {

namespace {

constexpr const char *Root = "Bip01", *Pelvis = "Bip01 Pelvis", *LeftThigh = "Bip01 L Thigh",
                     *RightThigh = "Bip01 R Thigh", *LeftClavicle = "Bip01 L Clavicle",
                     *RightClavicle = "Bip01 R Clavicle", *RootTransform = "RootTransform";

const OrderedMap<std::string, bool> IgnoreTracks = {
    {"dummy_head", true},
    {"dummy_eye_R_up", true},
    {"dummy_eye_R_down", true},
    {"dummy_eye_L_up", true},
    {"dummy_eye_L_down", true},
    {"eye_color_R.diffuse.Level_0.Eye_Texture.uOffset", true},
    {"eye_color_R.diffuse.Level_0.Eye_Texture.vOffset", true},
    {"eye_color_L.diffuse.Level_0.Eye_Texture.uOffset", true},
    {"eye_color_L.diffuse.Level_0.Eye_Texture.vOffset", true},
    {"eye_color.diffuse.Map_#1.uOffset", true},
    {"eye_color.diffuse.Map_#1.vOffset", true},
};
const OrderedMap<std::string, std::string> ReplaceTracks = {{"tooth_up", "UpperTooth"}, {"tooth_down", "LowerTooth"}};
const OrderedMap<std::string, std::string> CurvePropertyMap = {
    {"rq_x", "localRotation.x"},  {"rq_y", "localRotation.y"},  {"rq_z", "localRotation.z"},
    {"rq_w", "localRotation.w"},  {"pos_x", "localPosition.x"}, {"pos_y", "localPosition.y"},
    {"pos_z", "localPosition.z"}, {"scale_x", "localScale.x"},  {"scale_y", "localScale.y"},
    {"scale_z", "localScale.z"},
};

// A root may have been renamed since its bones were named.
Transform* BoneOf(const EfaRootComponent::BoneMap& bones, const std::string& name) {
    auto* root = bones.Find(RootTransform);
    if (root && *root && EqualsIgnoreCase((*root)->Owner().name, name)) return root->Get();
    auto* bone = bones.Find(name);
    return bone ? bone->Get() : nullptr;
}

}  // namespace

void AnimationClipBuilder::SetBoneSources(EfaRootComponent* headComponent, EfaRootComponent* bodyComponent,
                                          EfaRootComponent* efaComponent) {
    auto bones = [](EfaRootComponent* component) { return component ? component->Bones : BoneMap(); };
    headSource_ = bones(headComponent);
    bodySource_ = bones(bodyComponent);
    EfaBones = bones(efaComponent);
}

void AnimationClipBuilder::Traverse(Transform& trans, const BoneMap& bones,
                                    const std::function<void(Transform&)>& action) {
    std::vector<Transform*> open{&trans};
    while (!open.empty()) {
        Transform& at = *open.back();
        open.pop_back();
        if (bones.Contains(at.Owner().name)) action(at);
        for (Transform* child : at.Children()) open.push_back(child);
    }
}

void AnimationClipBuilder::CharacterizeBones() {
    auto takeTree = [](BoneMap& group, const BoneMap& source, const char* start) {
        Transform* bone = BoneOf(source, start);
        if (!bone) return false;
        Traverse(*bone, source, [&](Transform& one) {
            if (!group.Add(one.Owner().name, &one)) throw FormatError("Two bones are named " + one.Owner().name);
        });
        return true;
    };
    if (!takeTree(HeadBones, bodySource_, "dummy_head") && takeTree(HeadBones, headSource_, "dummy_head"))
        takeTree(HeadBones, headSource_, "dummy_head_new");
    takeTree(LowerBodyBones, bodySource_, LeftThigh);
    takeTree(LowerBodyBones, bodySource_, RightThigh);
    for (const char* name : {Pelvis, Root}) {
        if (auto* bone = bodySource_.Find(name)) LowerBodyBones.Set(name, *bone);
    }
    takeTree(LeftArmBones, bodySource_, LeftClavicle);
    takeTree(RightArmBones, bodySource_, RightClavicle);
    for (auto& [name, bone] : bodySource_) {
        bool elsewhere = HeadBones.Contains(name) || LowerBodyBones.Contains(name) || LeftArmBones.Contains(name) ||
                         RightArmBones.Contains(name);
        if (!elsewhere) UpperBodyBones.Set(name, bone);
    }
}

Routine AnimationClipBuilder::CreateAnimationClip(const TrackMap& animationTracks, Ref<Transform> animationRoot,
                                                  std::string assetId, AnimLayers animationLayers,
                                                  bool withUnknownLayer, bool combineLayers, bool legacyAnimation,
                                                  bool stateMachineAnimation) {
    struct Group {
        AnimLayers layer;
        const BoneMap* bones;
        TrackMap tracks;
    };
    Group groups[] = {{AnimLayers::Head, &HeadBones, {}},
                      {AnimLayers::UpperBody, &UpperBodyBones, {}},
                      {AnimLayers::LowerBody, &LowerBodyBones, {}},
                      {AnimLayers::LeftArm, &LeftArmBones, {}},
                      {AnimLayers::RightArm, &RightArmBones, {}}};
    Group own{AnimLayers::Other1, &EfaBones, {}};
    OrderedMap<std::string, bool> seen;
    for (auto& [target, curves] : animationTracks) {
        if (IgnoreTracks.Contains(target)) continue;
        if (!legacyAnimation && EfaAssetImporter::twistBones.Contains(target)) continue;
        auto* renamed = ReplaceTracks.Find(target);
        const std::string& name = renamed ? *renamed : target;
        if (!seen.Add(name, true)) throw FormatError(assetId + ": two tracks are named " + name);
        Group* group = &own;
        for (Group& one : groups) {
            if (group == &own && !BoneOf(EfaBones, name) && one.bones->Contains(name)) group = &one;
        }
        group->tracks.Set(name, curves);
    }

    ClipSet clips;
    auto wanted = [&](AnimLayers layer) { return (int(animationLayers) & int(layer)) != 0; };
    auto build = [&](AnimLayers layer, const TrackMap& tracks, const std::vector<const BoneMap*>& bones) {
        auto clip = CreateAnimationClip(*animationRoot, layer, tracks, assetId, stateMachineAnimation, bones);
        if (clip) clips.Set(layer, clip);
    };
    if (combineLayers) {
        TrackMap tracks;
        std::vector<const BoneMap*> bones;
        auto take = [&](const Group& group) {
            for (auto& [name, curves] : group.tracks) tracks.Set(name, curves);
            bones.push_back(group.bones);
        };
        if (withUnknownLayer) take(own);
        for (Group& one : groups) {
            if (wanted(one.layer)) take(one);
        }
        build(animationLayers, tracks, bones);
    } else {
        for (Group& one : groups) {
            if (wanted(one.layer)) build(one.layer, one.tracks, {one.bones});
        }
        if (withUnknownLayer && wanted(own.layer)) build(own.layer, own.tracks, {own.bones});
    }
    if (!clips.empty()) AnimationContainers.push_back(std::move(clips));
    co_return;
}

AnimationClipBuilder::Clip AnimationClipBuilder::CreateAnimationClip(
    const Transform& animationRoot, AnimLayers animationLayers, const TrackMap& animationTracks,
    const std::string& assetId, bool stateMachineAnimation, const std::vector<const BoneMap*>& targetBones) {
    if (animationTracks.empty()) return nullptr;
    auto clip = std::make_shared<AnimationClip>(GetAnimationClipName(assetId, animationLayers));
    clip->wrapMode = ClipWrap::ClampForever;
    clip->legacy = !stateMachineAnimation;
    const std::string layer = EnumText(animationLayers);
    std::string report;
    for (auto& [target, curves] : animationTracks) {
        Transform* bone = nullptr;
        for (const BoneMap* bones : targetBones) {
            if (!bone && bones) bone = BoneOf(*bones, target);
        }
        if (!bone) {
            report += Format("{0} Cannot find animation layer {1} target {2}\n", assetId, layer, target);
            continue;
        }
        std::string path = GetRelativePath(*bone, animationRoot);
        if (path.empty()) return nullptr;
        try {
            bool any = false;
            for (auto& [name, curve] : curves) {
                if (auto* property = CurvePropertyMap.Find(name)) {
                    clip->SetCurve(path, *property, curve);
                    any = true;
                } else {
                    report += Format("{0} Not implemented animation layer {1} target {2}.{3}\n", assetId, layer, target,
                                     name);
                }
            }
            if (!any)
                report += Format("{0} No curves added for animation layer {1} target {2}\n", assetId, layer, target);
        } catch (const std::exception& e) {
            Log::Error(
                Format("{0} Error adding animation layer {1} target {2}\n{3}", assetId, layer, target, e.what()));
        }
    }
    if (!report.empty()) Log::Warning(report);
    return clip->Length() > 0 ? clip : nullptr;
}

std::string AnimationClipBuilder::GetAnimationClipName(const std::string& assetId, AnimLayers animationLayer) {
    return Format("{0}:{1}", assetId, EnumText(animationLayer));
}

std::string AnimationClipBuilder::GetRelativePath(const Transform& target, const Transform& root) {
    std::string path;
    for (const Transform* at = &target; at != &root; at = at->Parent()) {
        if (!at->Parent()) return "";
        path = path.empty() ? at->Owner().name : at->Owner().name + "/" + path;
    }
    return path;
}

}  // namespace Kovrel::Efa
