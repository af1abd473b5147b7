/*
 * Takes the clips of an archive, spreads them over animation layers, plays them and reports their
 * end. AddAnimation imports the clips into AnimationContainers under the archive's AssetId, and
 * has to come before ApplyAnimation, which finds them there. ApplyAnimation gives each chosen clip
 * an end event and fades it in. When the event fires, EndClip runs the layer's AnimationFSM, which
 * calls the callback last stored for that layer; the idle and loop callbacks are written for that
 * place. Player states are found by ClipName, made from AssetId and layer.
 */
#include "character/legacy/CharacterClips.h"

#include "core/KovrelDebugTrace.h"
#include "engine/base/Log.h"

using namespace engine;

namespace Kovrel::Efa {

using enum AnimLayers;
static constexpr AnimLayers baseLayers[] = {Head, UpperBody, LowerBody, LeftArm, RightArm};
static constexpr AnimLayers spareLayers[] = {Other1, Other2, Other3, Other4, Other5, Other6, Other7, Other8};

void CharacterClips::Describe(TypeBuilder<CharacterClips>& type) {
    type.Base<Component>();
    FIELDS(crossfadetime);
    // CreateAnimationEvent names this method as text in its events, so a rename has to change both
    // places.
    METHODS(EndClip);
}

void CharacterClips::AddAnimation(const EfaLoader& efa) {
    if (HasAnimationEfa(efa)) return;
    if (!efa.HasAnimations()) return KovrelDebugTrace::TaggedError("Character", "No clips to add {0}", efa.AssetId);
    auto options = std::make_shared<EfaAssetImporter::ImportOptions>();
    options->IgnoreAsset = true;
    options->AnimationRoot = &GetTransform();
    options->BodyComponent = BodyRoot();
    options->HeadComponent = HeadRoot();
    options->EfaComponent = efa.EfaComponent;
    EfaAssetImporter importer;
    importer.Import(efa, options);
    // The empty list goes in before the loop, because each round looks it up again to append its
    // container.
    AnimationContainers.Set(efa.AssetId, {});
    for (auto& clips : importer.AnimationClips) {
        AnimationContainer container;
        // The longest clip sets the length for the whole container, so clips of 1.2 and 2 seconds
        // both report their end at 2.
        for (auto& [layer, clip] : clips) container.clipLength = std::max(container.clipLength, clip->Length());
        for (auto& [layer, clip] : clips) AttachAnimation(clip, container, layer, efa.AssetId);
        AnimationContainers.Find(efa.AssetId)->push_back(std::move(container));
    }
}

AnimLayers CharacterClips::AttachAnimation(const std::shared_ptr<AnimationClip>& ueClip,
                                           AnimationContainer& animationContainer, AnimLayers animationLayer,
                                           const std::string& assetId) {
    // A clip that comes without a layer gets a spare one, and the holder is noted so that
    // RemoveAnimation can free the layer.
    if (animationLayer == Unknown) {
        animationLayer = GetAvailableOtherAnimationLayer();
        OtherAnimationLayers.Set(animationLayer, assetId);
    }
    ueClip->name = ClipName(assetId, animationLayer);
    animationContainer.Clips.Set(animationLayer, ueClip);
    return animationLayer;
}

AnimLayers CharacterClips::GetAvailableOtherAnimationLayer() const {
    for (AnimLayers layer : spareLayers) {
        const auto* holder = OtherAnimationLayers.Find(layer);
        if (!holder || holder->empty()) return layer;
    }
    // With all eight spares held, the layer of the first entry is given out again, and
    // AttachAnimation then writes the new holder over the old.
    return OtherAnimationLayers.begin()->first;
}
AnimLayers CharacterClips::GetAssignedOtherAnimationLayer(const std::string& efaPath) const {
    for (auto& [layer, holder] : OtherAnimationLayers) {
        if (holder == efaPath) return layer;
    }
    return Unknown;
}
std::vector<AnimLayers> CharacterClips::GetAnimationLayersByEfa(const EfaLoader& efa) const {
    std::vector<AnimLayers> layers;
    const auto* containers = AnimationContainers.Find(efa.AssetId);
    if (!containers) return layers;
    for (auto& container : *containers) {
        for (auto& [layer, clip] : container.Clips) {
            if (std::ranges::find(layers, layer) == layers.end()) layers.push_back(layer);
        }
    }
    return layers;
}

// Plays one clip set on the layers in the mask and returns how many of them got an end event,
// which is how many ends a caller can wait for. An unknown archive or index gives 0, and the
// callback is then not stored.
int CharacterClips::ApplyAnimation(const Loader& efa, AnimLayers layer, EndCallback callback, int ClipIndex) {
    if (efa->EfaObject && efa->EfaComponent && !efa->EfaComponent->ParentNode.empty()) {
        for (auto* root : {HeadRoot(), BodyRoot()}) {
            if (!root || !root->Bones.Contains(efa->EfaComponent->ParentNode)) continue;
            efa->EfaComponent->AttachTo(root);
            break;
        }
        efa->EfaObject->SetActive(true);
    }
    const auto* containers = AnimationContainers.Find(efa->AssetId);
    AnimationPlayer* player = Player();
    if (!containers || !player || ClipIndex < 0 || size_t(ClipIndex) >= containers->size()) {
        KovrelDebugTrace::TaggedError("Character", "ACK!!!!! unable to find the efa?!?!");
        return 0;
    }
    AppliedAnimation.push_back(efa->AssetId);
    std::vector<AnimLayers> all(std::begin(baseLayers), std::end(baseLayers));
    all.insert(all.end(), std::begin(spareLayers), std::end(spareLayers));
    int ends = 0;
    for (AnimLayers target : all) {
        ends += CreateAnimationEvent((*containers)[size_t(ClipIndex)], *player, layer, target, callback, efa);
    }
    for (AnimLayers target : all) {
        if ((target & layer) == Unknown) continue;
        player->CrossFade(ClipName(efa->AssetId, target), crossfadetime, PlayMode::StopSameLayer);
    }
    return ends;
}

bool CharacterClips::CreateAnimationEvent(const AnimationContainer& animationContainer, AnimationPlayer& player,
                                          AnimLayers layer, AnimLayers targetLayer, const EndCallback& callback,
                                          const Loader& efa) {
    const auto* clip = animationContainer.Clips.Find(targetLayer);
    // Layers are bit masks, so one call can address several; a target counts when it shares a bit
    // with the mask and the container has a clip for it.
    if (!clip || (targetLayer & layer) == Unknown) return false;
    const std::string name = ClipName(efa->AssetId, targetLayer);
    // The latest callback for a layer replaces the one before. The AnimationFSM is made once per
    // layer and can stay, as it looks the callback up only when the event fires.
    AnimationCallbacks[targetLayer] = callback;
    auto& end = AnimationFSMs[targetLayer];
    if (!end) {
        end = std::make_shared<AnimationFSM>();
        end->theObject = efa;
        end->EndAction = [this, targetLayer](const Event& evt) {
            const EndCallback now = AnimationCallbacks[targetLayer];  // it may apply another animation
            if (now) now(evt);
        };
    }
    const float length = AnimationClipLength.try_emplace(name, animationContainer.clipLength).first->second;
    // Only a clip that is new to the player gets the event; otherwise playing it again would add a
    // second one and report the end twice.
    if (!player.State(name)) {
        (*clip)->AddEvent({length, "EndClip", end, nullptr});
        player.AddClip(*clip, name);
    }
    if (const auto state = player.State(name)) {
        state->layer = int(targetLayer);
        state->time = 0;
        // Held at its last pose, a clip shorter than its container can wait there for the longest
        // one to end.
        state->wrapMode = ClipWrap::ClampForever;
    } else {
        Log::Warning(Format("AnimationState[{0}] not found", name));
    }
    return true;
}

void CharacterClips::EndClip(Event theObject) {
    const auto end = std::dynamic_pointer_cast<AnimationFSM>(theObject->objectParameter);
    if (!end) {
        Log::Error("FSM is null!!!!");
        Log::Error(theObject->objectParameter ? theObject->objectParameter->TypeName() : "Reference is null!!!!");
    } else if (!end->EndAction) {
        Log::Error("No call back!!!!!");
    } else {
        Guarded([&] { end->EndAction(theObject); });
    }
}

void CharacterClips::ReturnIdleCallback(const Event& evt) {
    AnimationPlayer* player = Player();
    if (!idle || !player || !evt->state) return;
    const auto layer = AnimLayers(evt->state->layer);
    const auto* containers = AnimationContainers.Find(idle->AssetId);
    // If the idle has no clip for the layer that ended, nothing is faded in and the ended clip
    // keeps its place.
    if (!containers || containers->empty() || !containers->front().Clips.Contains(layer)) return;
    player->CrossFade(ClipName(idle->AssetId, layer), crossfadetime, PlayMode::StopSameLayer);
}

void CharacterClips::Restart(const Event& evt, std::initializer_list<AnimLayers> idleLayers) {
    const auto end = std::dynamic_pointer_cast<AnimationFSM>(evt->objectParameter);
    AnimationPlayer* player = Player();
    // When the event belongs to the idle, the listed idle layers are rewound together so that they
    // stay in step. For other clips only the state that ended goes back to 0.
    if (idle && player && end && end->theObject == idle) {
        for (AnimLayers layer : idleLayers) {
            if (const auto state = player->State(ClipName(idle->AssetId, layer))) state->time = 0;
        }
    }
    if (evt->state) evt->state->time = 0;
}
void CharacterClips::LoopBodyAnimationCallback(const Event& evt) {
    Restart(evt, {LowerBody, UpperBody, RightArm, LeftArm});
}
void CharacterClips::LoopHeadAnimationCallback(const Event& evt) {
    Restart(evt, {Head});
}

void CharacterClips::ForEachAnimationLayer(const StateAction& action, AnimLayers layer) const {
    const AnimationPlayer* player = Player();
    if (!player) return;
    // Walks a copy of the list, so that an action which changes the player's states doesn't upset
    // the loop.
    for (auto& state : std::vector(player->States())) {
        for (AnimLayers base : baseLayers) {
            // The layer is read from the end of the state's name, after the colon. Only the five
            // base layers are tested, so clips on spare layers are passed over.
            if ((base & layer) == Unknown || !state->name.ends_with(":" + EnumText(base))) continue;
            if (!action(*state, base)) return;
        }
    }
}

// The lambda returns false to stop the walk at the first match. Without a match the result is 0,
// which Character::OnUpdate reads as no lower body clip.
static float FirstOf(const CharacterClips& clips, AnimLayers layer, float (*read)(const AnimationState&)) {
    float found = 0;
    clips.ForEachAnimationLayer([&](AnimationState& state, AnimLayers) { return found = read(state), false; }, layer);
    return found;
}
float CharacterClips::GetAnimationLength(AnimLayers layer) const {
    return FirstOf(*this, layer, [](const AnimationState& state) { return state.Length(); });
}
float CharacterClips::GetAnimationTime(AnimLayers layer) const {
    return FirstOf(*this, layer, [](const AnimationState& state) { return state.time; });
}
float CharacterClips::GetAnimationSpeed(AnimLayers layer) const {
    return FirstOf(*this, layer, [](const AnimationState& state) { return state.speed; });
}
void CharacterClips::SetAnimationTime(float time, AnimLayers layer) {
    ForEachAnimationLayer([&](AnimationState& state, AnimLayers) { state.time = time; }, layer);
}
void CharacterClips::SetAnimationSpeed(float speed, AnimLayers layer) {
    ForEachAnimationLayer([&](AnimationState& state, AnimLayers) { state.speed = speed; }, layer);
}

bool CharacterClips::RemoveAnimation(const std::string& efaAssetId) {
    auto* containers = AnimationContainers.Find(efaAssetId);
    if (!containers) return false;
    AnimationPlayer* player = Player();
    for (auto& container : *containers) {
        for (auto& [layer, clip] : container.Clips) {
            // The player lets go of the clip by name before the clip is destroyed.
            if (player) player->RemoveClip(clip->name);
            Destroy(clip);
        }
    }
    AnimationContainers.Remove(efaAssetId);
    const AnimLayers spare = GetAssignedOtherAnimationLayer(efaAssetId);
    if (spare != Unknown) OtherAnimationLayers.Remove(spare);
    const auto applied = std::ranges::find(AppliedAnimation, efaAssetId);
    if (applied != AppliedAnimation.end()) AppliedAnimation.erase(applied);
    return true;
}
// The key is copied because RemoveAnimation erases the entry that owns it and still reads the name
// afterwards.
void CharacterClips::RemoveAllAnimations() {
    while (!AnimationContainers.empty()) RemoveAnimation(std::string(AnimationContainers.begin()->first));
}

}  // namespace Kovrel::Efa
