/*
 * Puts an avatar together from a body and a head archive, dresses it with further archives and
 * corrects its eyes, mouth and toes each frame. When the second part arrives, DefaultCallback
 * caches bones, joins the head to the body, builds bone groups and colliders, and then sets
 * characterLoaded_. Until that flag is set, item callbacks wait in EfaReadyQueue, and Apply and
 * OnLateUpdate do nothing. Applying or removing items changes HeelSize and ShoeHeight; OnUpdate
 * turns such a change into a difference and a flag, which OnLateUpdate spends on the bones.
 */
#include "character/legacy/Character.h"

#include "assets/efa/archive/EfaBundle.h"
#include "assets/efa/archive/MaterialCustomizer.h"
#include "character/import/AnimationClipBuilder.h"
#include "character/material/MaterialComponent.h"
#include "core/KovrelDebugTrace.h"
#include "core/ThreadService.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/Bodies.h"

using namespace engine;

namespace Kovrel::Efa {

static constexpr const char* Tag = "Character";

// AddColliders runs this table once for the body and once for the head. A null end bone gives a
// capsule of height 0 centred on its bone, while an end bone that is named but not found drops the
// row.
static constexpr Character::CharacterColliderBone characterColliderBones[] = {
    {Character::SPINE, Character::SPINE1, .15f},
    {Character::SPINE1, Character::SPINE2, .15f},
    {Character::BREAST, nullptr, .17f},
    {Character::HEAD, Character::HEAD_NUB, .15f},
    {Character::HEAD_NUB, nullptr, .1f},
    {Character::LEFT_UPPER_ARM, Character::LEFT_FOREARM, .05f},
    {Character::LEFT_FOREARM, Character::LEFT_HAND, .05f},
    {Character::RIGHT_UPPER_ARM, Character::RIGHT_FOREARM, .05f},
    {Character::RIGHT_FOREARM, Character::RIGHT_HAND, .05f},
    {Character::LEFT_THIGH, Character::LEFT_CALF, .1f},
    {Character::LEFT_CALF, Character::LEFT_FOOT, .05f},
    {Character::RIGHT_THIGH, Character::RIGHT_CALF, .1f},
    {Character::RIGHT_CALF, Character::RIGHT_FOOT, .05f},
};

void Character::Describe(TypeBuilder<Character>& type) {
    type.Base<CharacterClips>();
    FIELDS(CameraFullBodyHeight, UpdateHeel, UpdateEyesAnimation, EyesLookAt);
}

Character& Character::Instantiate(const std::string& name) {
    return SceneObject::Create(name).AddComponent<Character>();
}

// --- Loading

void Character::LoadMale(bool, LoadedCallback characterLoadedCallback) {
    CameraFullBodyHeight = .715f;
    Sex = CharacterSex::Male;
    CharacterLoadedCallback = std::move(characterLoadedCallback);
    LoadCharacter(MaleBodyTemplateFileName, MaleHeadTemplateFileName);
}
void Character::LoadFemale(bool, LoadedCallback characterLoadedCallback) {
    CameraFullBodyHeight = .8f;
    Sex = CharacterSex::Female;
    CharacterLoadedCallback = std::move(characterLoadedCallback);
    LoadCharacter(FemaleBodyTemplateFileName, FemaleHeadTemplateFileName);
}

void Character::LoadCharacter(const char* body, const char* head) {
    // DefaultCallback later activates the body and head objects but not this owner, so the caller
    // has to show her, for instance from the loaded callback.
    SetActive(false);
    auto prepare = [](const char* file) {
        auto loader = std::make_shared<EfaLoader>(file);
        const auto shared = sharedEfaLoaders.find(file);
        if (shared != sharedEfaLoaders.end()) loader->CloneFrom(*shared->second);
        loader->DefaultTextures = true;
        return loader;
    };
    // Both members are assigned before either load starts, since DefaultCallback tells the parts
    // apart by comparing the loader with Body and Head.
    Body = prepare(body);
    Head = prepare(head);
    try {
        for (auto& part : {Body, Head}) {
            part->Load(WhileAlive(this, [this, part](EfaLoader*) { DefaultCallback(part); }));
        }
    } catch (const std::exception& e) {
        KovrelDebugTrace::TaggedError(Tag, "Exception happened while loading {0}\n{1}",
                                      Sex == CharacterSex::Male ? "Male" : "Female", e.what());
    }
}

void Character::DefaultCallback(const Loader& efa) {
    BodyLoaded = BodyLoaded || efa == Body;
    HeadLoaded = HeadLoaded || efa == Head;
    if (!BodyLoaded || !HeadLoaded) return;
    CacheBones();
    BindCharacter();
    // Comes after BindCharacter because the capsules copy the layer of their bones, which
    // BindCharacter has just set. The player is added before the queue is drained, so waiting
    // callbacks can already apply animations.
    GroupBones();
    if (!Player()) Owner().AddComponent<AnimationPlayer>();
    SetCharacterLoaded(true);
    if (CharacterLoadedCallback) CharacterLoadedCallback(*this);
}

void Character::Preload(const std::string&, const std::function<void()>&) {
    throw NotImplementedError("Refactoring");
}
void Character::PreloadAll(const std::function<void()>& callback) {
    std::vector<Task<void>> tasks;
    for (auto [name, preload] : {std::pair{"Preload Head", &PreloadHead},
                                 {"Preload Female", &PreloadFemale},
                                 {"Preload Male", &PreloadMale}}) {
        tasks.push_back(ThreadService::StartThread(name, [preload = preload] { preload(); }));
    }
    if (callback) return;
    for (auto& task : tasks) Guarded([&] { task.Wait(); });
}

void Character::SetCharacterLoaded(bool loaded) {
    characterLoaded_ = loaded;
    while (characterLoaded_ && !EfaReadyQueue.empty()) {
        // Taken out of the queue before the call, so a callback may queue or remove entries
        // itself. The flag is tested again each round, so a callback that unsets it leaves the
        // rest waiting.
        const EfaReadyCallback next = std::move(EfaReadyQueue.front());
        EfaReadyQueue.pop_front();
        if (next.Callback) next.Callback(next.EfaLoader);
    }
}
void Character::InvokeOrEnqueueCallback(const Loader& efa, const ItemCallback& callback) {
    if (!characterLoaded_) return void(EfaReadyQueue.push_back({efa, callback}));
    if (callback) callback(efa);
}
void Character::RemoveCallback(const Loader& efa) {
    std::erase_if(EfaReadyQueue, [&](auto& waiting) { return waiting.EfaLoader == efa; });
}

// --- Items

static std::string KeyOfPath(std::string path) {
    // Both kinds of slash become a colon, so a/b.efa and a\b.efa share the key a:b.efa and
    // therefore one loader. Case is kept, so A.efa and a.efa are two.
    for (char& c : path) {
        if (c == '/' || c == '\\') c = ':';
    }
    return path;
}

Character::Loader Character::GetOrCreateEfaLoader(const std::string& efaPath) {
    KovrelDebugTrace::TaggedTrace(Tag, "GetOrCreate:{0}", efaPath);
    const std::string key = KeyOfPath(efaPath);
    if (auto* known = loadedEfaLoaders.Find(key)) return *known;
    auto loader = std::make_shared<EfaLoader>(efaPath);
    loadedEfaLoaders.Set(key, loader);
    return loader;
}
void Character::RemoveEfaLoader(const std::string& efaPath) {
    const bool removed = loadedEfaLoaders.Remove(KeyOfPath(efaPath));
    KovrelDebugTrace::TaggedTrace(Tag, "Character Remove EFALoader:{0}:{1}", efaPath, removed);
}

Character::Loader Character::LoadItem(const std::string& templateFileName, const std::string& materialFileName,
                                      const std::string&, bool, const ItemCallback& callback, bool) {
    const Loader item = GetOrCreateEfaLoader(templateFileName);
    // Set on each call, because the loader may be a known one that served as another item's
    // material, with the opposite flags.
    item->CanLoadFobs = true;
    item->DefaultTextures = false;
    std::string texturePath;
    // With no material file, or the same file as the template, texturePath stays empty and no
    // second loader is made. Otherwise the material's loader is registered and set up here, but
    // only the item is loaded, with the material's path.
    if (!materialFileName.empty() && materialFileName != templateFileName) {
        const Loader material = GetOrCreateEfaLoader(materialFileName);
        material->CanLoadFobs = false;
        material->DefaultTextures = true;
        texturePath = materialFileName;
    }
    item->Load(WhileAlive(this, [this, item, callback](EfaLoader*) { InvokeOrEnqueueCallback(item, callback); }),
               texturePath);
    return item;
}
Character::Loader Character::LoadFromProperties(const std::string& type, const ValueMap& properties,
                                                ItemCallback callback) {
    // This loader is not entered in loadedEfaLoaders, so RemoveItems doesn't visit it; to take its
    // effect back, pass it to UnApply or Unload. On a loaded character the callback runs before
    // this returns.
    Loader efa = EfaLoader::LoadFromProperties(type, properties);
    InvokeOrEnqueueCallback(efa, callback);
    return efa;
}

// The highest entry counts, not the sum: .03 and .05 give .05. An empty map gives 0.
static float HighestOf(const std::map<std::string, float>& heights) {
    float highest = 0;
    for (auto& [asset, height] : heights) highest = std::max(highest, height);
    return highest;
}

// Each step is skipped when the item lacks its data, so an item may be just a face shape or just a
// material change. Calls made too early are traced and dropped, not queued, which is why this
// belongs in the item callback.
void Character::Apply(const Loader& efa) {
    if (!characterLoaded_) return KovrelDebugTrace::TaggedTrace(Tag, "Apply failed, character not loaded");
    if (!efa->Loaded) return KovrelDebugTrace::TaggedTrace(Tag, "Apply failed, efa not loaded");
    if (!efa->FaceShape.empty()) ApplyFaceShape(efa->FaceShape);
    if (efa->MaterialCustomizer && !efa->MaterialCustomizer->IsEmpty()) {
        efa->MaterialCustomizer->DecompressedTextures = efa->DecompressedTextures;
        ApplyMaterialCustomizer(efa->MaterialCustomizer, false);
    }
    BindEfaToCharacter(*efa);
}

void Character::BindEfaToCharacter(EfaLoader& efa) {
    if (!efa.EfaObject || !efa.EfaComponent) return;
    EfaRootComponent &asset = *efa.EfaComponent, &body = *BodyRoot(), &head = *HeadRoot();
    // A parent node found in the head wins, even if the body has a bone of that name; anything
    // else hangs on the body.
    asset.AttachTo(head.Bones.Contains(asset.ParentNode) ? &head : &body);
    asset.AddSkinBindBoneSource(&head);
    asset.AddSkinBindBoneSource(&body);
    asset.ApplySkinBind();
    efa.EfaObject->SetActive(true);
    RecursiveSetLayer(efa.EfaObject->GetTransform(), Owner().layer);
    if (asset.HasHeelHeight) {
        HeelSizes[efa.AssetId] = asset.HeelHeight;
        HeelSize = HighestOf(HeelSizes);
    }
    if (asset.HasShoeHeight) {
        ShoeHeights[efa.AssetId] = asset.ShoeHeight;
        ShoeHeight = HighestOf(ShoeHeights);
    }
}

// Takes back what Apply did. With heels of .05 and .03 on, removing the .05 pair brings HeelSize
// down to .03, and OnUpdate sees the change. A face shape is cleared, and the shape of an earlier
// item isn't brought back.
void Character::UnApply(const Loader& efa) {
    if (HeelSizes.erase(efa->AssetId)) HeelSize = HighestOf(HeelSizes);
    if (ShoeHeights.erase(efa->AssetId)) ShoeHeight = HighestOf(ShoeHeights);
    if (efa->EfaObject && efa->EfaComponent) {
        efa->EfaObject->SetActive(false);
        efa->EfaComponent->Detach();
        for (auto* root : {BodyRoot(), HeadRoot()}) {
            if (root) efa->EfaComponent->RemoveSkinBindBoneSource(root);
        }
        efa->EfaComponent->ResetSkinBind();
    }
    if (efa->MaterialCustomizer && !efa->MaterialCustomizer->IsEmpty())
        ApplyMaterialCustomizer(efa->MaterialCustomizer, true);
    if (!efa->FaceShape.empty()) ApplyFaceShape({});
}

// The order matters: the queue entry goes first so that no late callback gets a disposed loader,
// and Dispose comes last because the steps before it still read the object, the clips and AssetId.
void Character::Unload(const Loader& efa) {
    RemoveCallback(efa);
    UnApply(efa);
    if (efa->HasAnimations()) RemoveAnimation(*efa);
    if (efa->EfaObject) Destroy(efa->EfaObject.Get());
    RemoveEfaLoader(efa->AssetId);
    efa->Dispose();
}

void Character::RemoveItems(const std::function<bool(const Loader&)>& predicate) {
    // A copy, since Unload removes entries from loadedEfaLoaders while the loop runs. It also
    // keeps the loaders alive until the end.
    const auto items = loadedEfaLoaders;
    for (auto& [key, efa] : items) {
        if (!predicate || predicate(efa)) Unload(efa);
    }
}

void Character::ApplyFaceShape(const ValueMap& properties) {
    EfaRootComponent* head = HeadRoot();
    if (!head) return KovrelDebugTrace::TaggedTrace(Tag, "Not ready!!!!!!!!!!!!!!");
    // Reset first, so that a channel set by the last shape and absent from this one doesn't
    // linger. UnApply relies on this by passing an empty map.
    head->ResetMorphChannelParameters();
    OrderedMap<std::string, float> values;
    for (auto& [name, value] : properties) values.Set(name, float(value.ToNumber()));
    head->ApplyMorph(values);
}

void Character::ApplyMaterialCustomizer(const std::shared_ptr<MaterialCustomizer>& mc, bool undo) {
    if (!characterLoaded_) return KovrelDebugTrace::TaggedTrace(Tag, "Character not loaded!!!!");
    for (auto* root : undo ? std::array{BodyRoot(), HeadRoot()} : std::array{HeadRoot(), BodyRoot()}) {
        if (root) root->ApplyMaterialCustomizers(mc.get(), undo);
    }
    RenderMaterials();
}
void Character::RenderMaterials() {
    for (auto* root : {HeadRoot(), BodyRoot()}) {
        if (root) root->RenderMaterials(CosmeticPart::None);
    }
}

// --- Putting her together

static Transform* FindBone(const EfaRootComponent::BoneMap& bones, const char* name) {
    const auto* bone = bones.Find(name);
    return bone ? bone->Get() : nullptr;
}

// Without both roots it clears the eye, mouth and leg references, and the frame methods then
// return early.
void Character::CacheBones() {
    EfaRootComponent *body = BodyRoot(), *head = HeadRoot();
    if (!body || !head) {
        LeftEye = RightEye = {};
        UpperTooth = LowerTooth = Tongue = {};
        LeftLeg = RightLeg = {};
        return;
    }
    for (auto [part, name] : {std::pair{&UpperTooth, UPPER_TOOTH}, {&LowerTooth, LOWER_TOOTH}, {&Tongue, TONGUE}}) {
        // A bone already held is kept, while its rest position is read anew. MoveMouth adds its
        // offsets to this value and not to the current position, so they don't pile up.
        if (!part->Bone) part->Bone = FindBone(head->Bones, name);
        if (part->Bone) part->LocalPos = part->Bone->LocalPosition();
    }
    struct EyeNames {
        Eye* eye;
        const char *bone, *mesh;
    };
    for (auto [eye, bone, mesh] :
         {EyeNames{&LeftEye, LEFT_EYE, LEFT_EYE_MESH}, EyeNames{&RightEye, RIGHT_EYE, RIGHT_EYE_MESH}}) {
        if (!eye->Bone) eye->Bone = FindBone(head->Bones, bone);
        for (auto& object : head->VisualObjects) {
            if (!eye->Mesh && IgnoreCaseEqual()(object->name, mesh)) eye->Mesh = object->GetComponent<Renderer>();
        }
    }
    CacheLegs(body->Bones);
}

void Character::CacheLegs(const BoneMap& bones) {
    // Collected so that one trace names each missing bone. Bones that were found stay set, so
    // MoveHeels still works without a calf twist, as it asks only for the toes.
    std::vector<std::string> missing;
    for (auto [bone, name] : {std::pair{&LeftLeg.Toe, LEFT_TOE},
                              {&LeftLeg.Foot, LEFT_FOOT},
                              {&LeftLeg.Calf, LEFT_CALF},
                              {&LeftLeg.CalfTwist, LEFT_CALF_TWIST},
                              {&LeftLeg.Thigh, LEFT_THIGH},
                              {&RightLeg.Toe, RIGHT_TOE},
                              {&RightLeg.Foot, RIGHT_FOOT},
                              {&RightLeg.Calf, RIGHT_CALF},
                              {&RightLeg.CalfTwist, RIGHT_CALF_TWIST},
                              {&RightLeg.Thigh, RIGHT_THIGH}}) {
        if (!*bone) *bone = FindBone(bones, name);
        if (!*bone) missing.emplace_back(name);
    }
    if (!missing.empty()) {
        return KovrelDebugTrace::TaggedTrace(Tag, "Avatar: CacheBones() Cannot find bones: {0}", Join(missing, ", "));
    }
    leftLegTransforms = {LeftLeg.Thigh, LeftLeg.Calf, LeftLeg.Foot, LeftLeg.Toe};
    rightLegTransforms = {RightLeg.Thigh, RightLeg.Calf, RightLeg.Foot, RightLeg.Toe};
}

void Character::BindCharacter() {
    EfaRootComponent *body = BodyRoot(), *head = HeadRoot();
    if (!body || !head) return;
    body->ApplySkinBind();
    // The body sits under the character with no offset of its own, and the head hangs on the
    // body's head bone. MoveHeels raises just the body and the head goes along.
    Transform& place = body->GetTransform();
    place.SetParent(&GetTransform(), false);
    place.SetLocalPosition(Vec3(0));
    place.SetLocalRotation(Quat(1, 0, 0, 0));
    head->ParentNode = HEAD;
    head->AttachTo(body);
    head->ApplySkinBind();
    for (auto* root : {body, head}) {
        RecursiveSetLayer(root->GetTransform(), Owner().layer);
        root->Owner().SetActive(true);
    }
}

void Character::GroupBones() {
    EfaRootComponent *body = BodyRoot(), *head = HeadRoot();
    if (!body || !head) return;
    AnimationClipBuilder groups;
    groups.SetBoneSources(head, body, nullptr);
    groups.CharacterizeBones();
    HeadBones = groups.HeadBones;
    UpperBodyBones = groups.UpperBodyBones;
    LowerBodyBones = groups.LowerBodyBones;
    LeftArmBones = groups.LeftArmBones;
    RightArmBones = groups.RightArmBones;
    auto* solid = GetComponent<RigidBody>();
    if (!solid) solid = &Owner().AddComponent<RigidBody>();
    solid->kinematic = true;
    AddColliders(*body);
    AddColliders(*head);
}

void Character::AddColliders(const EfaRootComponent& root) {
    for (auto& row : characterColliderBones) {
        Transform *from = FindBone(root.Bones, row.From), *to = row.To ? FindBone(root.Bones, row.To) : nullptr;
        // The same table serves both roots, so rows for the other part's bones are skipped here. A
        // row with an end bone needs both bones in one root.
        if (!from || (row.To && !to)) continue;
        auto& object = SceneObject::Create("Capsule_" + from->Owner().name, from);
        object.layer = from->Owner().layer;
        auto& capsule = object.AddComponent<CapsuleCollider>();
        capsule.direction = 0;
        // The capsule lies along the bone's own x axis: a forearm .25 long gets height .25 and
        // centre (.125, 0, 0), halfway to the hand.
        capsule.height = to ? glm::distance(from->Position(), to->Position()) : 0;
        capsule.center = {capsule.height * .5f, 0, 0};
        capsule.radius = row.Radius;
    }
}

void Character::RecursiveSetLayer(Transform& trans, int layer) {
    trans.Owner().layer = layer;
    for (Transform* child : trans.Children()) RecursiveSetLayer(*child, layer);
}

static Bounds BoundsOf(std::initializer_list<const EfaRootComponent*> roots) {
    Bounds all;
    for (auto* root : roots) {
        for (auto& renderer : root->SkinnedMeshRenderers) {
            if (renderer->sharedMesh) renderer->sharedMesh->RecalculateBounds();
            const Bounds one = renderer->WorldBounds();
            // A centre at zero is taken as still empty. The first box replaces it, because joining
            // the two would stretch the result to the origin.
            if (all.center == Vec3(0)) {
                all = one;
            } else {
                all.Include(one);
            }
        }
    }
    return all;
}
Bounds Character::FaceBounds() const {
    return HeadRoot() ? BoundsOf({HeadRoot()}) : Bounds();
}
Bounds Character::FullBodyBounds() const {
    if (HeadRoot() && BodyRoot()) return BoundsOf({HeadRoot(), BodyRoot()});
    KovrelDebugTrace::TaggedTrace(Tag, "Not ready!!!");
    return {};
}

// --- Every frame

void Character::OnUpdate() {
    if (HeelSize != heelSize_) {
        // The difference is signed: going from .03 to .05 gives .02, and taking off a .05 pair
        // with no other on gives -.05.
        heelSizeDiff_ = HeelSize - std::exchange(heelSize_, HeelSize);
        updateHeelAngleNow_ = updateHeelHeightNow_ = true;
    }
    LowerBodyAnimationLength = GetAnimationLength(AnimLayers::LowerBody);
    const auto* player = Player();
    // Only the angle is raised again in each frame of a clip. The height is added once to the
    // body's own position and stays there.
    if (player && player->Enabled() && player->IsPlaying() && LowerBodyAnimationLength > 0) updateHeelAngleNow_ = true;
    if (ShoeHeight != shoeHeight_) {
        shoeHeightDiff_ = ShoeHeight - std::exchange(shoeHeight_, ShoeHeight);
        updateShoeHeightNow_ = true;
    }
}

void Character::OnLateUpdate() {
    if (!characterLoaded_) return;
    UpdateEyes();
    MoveMouth();
    MoveHeels();
}

void Character::UpdateEyes() {
    if (!LeftEye.Bone || !RightEye.Bone || !LeftEye.Mesh || !RightEye.Mesh) return;
    // The flag is spent only once both bones and both meshes are there, so the rest positions come
    // from the first frame that can use them.
    const bool first = std::exchange(firstTimeLateUpdate_, false);
    for (Eye* eye : {&LeftEye, &RightEye}) {
        const Vec3 middle = MultiplyPoint(GetTransform().WorldToLocal(), eye->Mesh->WorldBounds().center);
        if (first) {
            eye->LocalPos = eye->Bone->LocalPosition();
            eye->MeshLocalPos = middle;
        }
        // The bone follows its mesh: when the mesh centre is .01 higher than in the first frame,
        // the bone's local y is .01 above its rest value.
        eye->Bone->SetLocalPosition(eye->LocalPos + middle - eye->MeshLocalPos);
        if (EyesLookAt) {
            // The direction runs from the target to the eye, not the other way round.
            eye->Bone->SetRotation(LookRotation(eye->Bone->Position() - EyesLookAt->Position(), eye->Bone->Up()));
        }
        if (UpdateEyesAnimation) MoveEyeTextures(*eye);
    }
}

void Character::MoveEyeTextures(Eye& eye) {
    auto* component = eye.Mesh->GetComponent<MaterialComponent>();
    if (!component || !component->Material) return;
    // Brings an angle into -180 to 180, so that 350 degrees counts as -10 and not as almost a full
    // turn the other way.
    auto upright = [](float degrees) { return std::remainder(degrees, 360.f); };
    const Vec3 turned = eye.Bone->LocalEuler();
    // The texture shift per degree, about .00524, so an eye turned 10 degrees moves its textures
    // by about .052.
    const float share = .6f * glm::pi<float>() / 180 * .5f;
    const Vec2 shift{upright(turned.y) * share, -upright(turned.x) * share};
    for (auto [property, scale] :
         {std::pair{"_MainTex", 1.f}, {"_EyeTex", 1.f}, {"_PupilTex", 1.f}, {"_ContactLensTex", 2.f}}) {
        if (!component->Material->HasProperty(property)) continue;
        // Keeps the scaling centred: with scale 2 and no shift the offset is -.5, and the middle
        // of the texture stays put, as .5 * 2 - .5 = .5. With scale 1 the offset is the shift
        // alone.
        component->Material->SetTextureOffset(property, shift + .5f - scale / 2);
        component->Material->SetTextureScale(property, Vec2(scale));
    }
}

void Character::MoveMouth() {
    const auto* up = HeadRoot() ? HeadRoot()->MorphChannelParameters.Find("mouth_up") : nullptr;
    if (!UpperTooth.Bone || !LowerTooth.Bone || !Tongue.Bone || !up) return;
    // k runs from 1 at mouth_up 0 through 0 at 50 to -1 at 100. The teeth move by .006 in y at 0,
    // not at all at 50, and by -.003 at 100, where LowerMovementScaling halves the way.
    const float k = (50 - *up) / 50;
    const bool low = *up < 50;
    const Vec3 tooth = ToothPos_LocalPos * (low ? k : k * LowerMovementScaling);
    // Above 50 k is negative, so z is negated beforehand and still comes out positive. The offset
    // is (0, .0072, .012) at mouth_up 0 and (0, -.0015, .0025) at 100.
    const Vec3 tongue = low ? TonguePos_LocalPos * k * TongueScalingLower
                            : Vec3(TonguePos_LocalPos.x, TonguePos_LocalPos.y, -TonguePos_LocalPos.z) * k *
                                  LowerMovementScaling * TongueScalingUpper;
    UpperTooth.Bone->SetLocalPosition(UpperTooth.LocalPos + tooth);
    LowerTooth.Bone->SetLocalPosition(LowerTooth.LocalPos + tooth);
    Tongue.Bone->SetLocalPosition(Tongue.LocalPos + tongue);
}

void Character::MoveHeels() {
    if (!LeftLeg.Toe || !RightLeg.Toe) return;
    // Reading the flag also clears it. Without a clip the toes still hold the earlier heel, so
    // only the change is added to them.
    if (std::exchange(updateHeelAngleNow_, false)) {
        // A clip puts the toes back with each frame.
        const float by = LowerBodyAnimationLength > 0 ? heelSize_ : heelSizeDiff_;
        if (LowerBodyAnimationLength > 0) KovrelDebugTrace::TaggedTrace(Tag, "Update Heel Angle:{0}", by);
        for (auto* toe : {LeftLeg.Toe.Get(), RightLeg.Toe.Get()}) {
            toe->SetLocalPosition(toe->LocalPosition() + Vec3(by, 0, -by));
        }
    }
    auto lift = [this](bool& now, float by) {
        // The flag is cleared even when UpdateHeel is off, so a change that comes then isn't made
        // up for later.
        if (!std::exchange(now, false) || !UpdateHeel) return;
        if (HeelMode == HeelModes::Pelvis) throw NotImplementedError("Heels can't lift the pelvis");
        Transform& body = BodyRoot()->GetTransform();
        body.SetLocalPosition(body.LocalPosition() + Vec3(0, by, 0));
    };
    lift(updateHeelHeightNow_, heelSizeDiff_);
    lift(updateShoeHeightNow_, shoeHeightDiff_);
}

void Character::OnDestroyed() {
    // Items go first, as Unload takes their clips along; the second call clears the clips that
    // remain.
    RemoveAllItems();
    RemoveAllAnimations();
}

}  // namespace Kovrel::Efa
