/*
 * Holds together one imported piece of an avatar: it hangs the piece on the bones of another,
 * passes skin binding, morphs and material changes on to its parts, and frees what it owns at the
 * end. CollectComponents fills the lists of parts that those calls go through, so it has to run
 * before them. Textures is both the store in which CreateTexture finds pictures again and the list
 * from which OnDestroyed frees them. Bones and morph values live in maps, which are copied into
 * plain lists for saving and rebuilt from them after loading. Listed objects may be gone by the
 * time they are used, so the loops test them first.
 */
#include "character/import/EfaRootComponent.h"

#include "assets/efa/archive/MaterialCustomizer.h"
#include "character/binding/CopiedMap.h"
#include "character/binding/MorphComponent.h"
#include "character/binding/SkinBindComponent.h"
#include "character/material/MaterialComponent.h"
#include "core/KovrelDebugTrace.h"
#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/scene/SceneObject.h"
#include "io/imaging/TextureDecoder.h"

using namespace engine;
using Kovrel::KovrelDebugTrace;

void EfaRootComponent::Describe(TypeBuilder<EfaRootComponent>& type) {
    type.Base<Component>();
    FIELDS(ParentNode, HasShoeHeight, ShoeHeight, HasHeelHeight, HeelHeight, VisualObjects, Textures, Materials,
           SkinBindComponents, MorphComponents, MaterialComponents, MeshFilters, MeshRenderers, SkinnedMeshRenderers,
           CleanUpOnDestroy, TextureMipLevel, MinTextureRes);
    // These lists stand in for Bones and MorphChannelParameters, which are not described here
    // themselves. The names given are the ones the fields are described under, without the
    // underscore.
    type.Field<&EfaRootComponent::skinBindBoneSources_>("skinBindBoneSources")
        .Field<&EfaRootComponent::boneKeys_>("boneKeys")
        .Field<&EfaRootComponent::boneValues_>("boneValues")
        .Field<&EfaRootComponent::morphKeys_>("morphKeys")
        .Field<&EfaRootComponent::morphValues_>("morphValues");
}

template <class T>
static void Collect(const SceneObject& below, std::vector<Ref<T>>& list) {
    auto found = below.GetComponentsInChildren<T>(true);
    list.assign(found.begin(), found.end());
}

// Each list is replaced, not added to, so this can run again after parts have come or gone without
// listing one twice.
void EfaRootComponent::CollectComponents() {
    Collect(Owner(), SkinBindComponents);
    Collect(Owner(), MorphComponents);
    Collect(Owner(), MaterialComponents);
    Collect(Owner(), MeshFilters);
    Collect(Owner(), MeshRenderers);
    Collect(Owner(), SkinnedMeshRenderers);
}

// Position, rotation and scale are reset after the change of parent, so the piece sits exactly on
// it and whatever offset it had is lost.
static void Place(Transform& root, Transform* parent) {
    root.SetParent(parent, false);
    root.SetLocalPosition(Vec3(0));
    root.SetLocalRotation(Quat(1, 0, 0, 0));
    root.SetLocalScale(Vec3(1));
}

// Heads were named by their number, before there was one that is called "Head".
static bool IsHeadLike(const std::string& name) {
    // "Head" must be the whole name, in this spelling; the numbers may stand anywhere in it.
    if (name == "Head") return true;
    for (const char* number : {".9539", ".9536", ".9544", ".9547"}) {
        if (name.find(number) != std::string::npos) return true;
    }
    return false;
}

// Tries the bone called ParentNode, then the head bone for pieces that look like heads, and at
// last the target's own root. A missing target means detaching. Faults on the way are logged and
// don't reach the caller.
void EfaRootComponent::AttachTo(EfaRootComponent* target) {
    if (!target || !target->Alive()) return Detach();
    try {
        auto bone = [&](const std::string& name) -> Transform* {
            // A bone that is listed but gone gives null too, so the next choice is tried.
            auto* found = name.empty() ? nullptr : target->Bones.Find(name);
            return found ? found->Get() : nullptr;
        };
        Transform* parent = bone(ParentNode);
        if (!parent && IsHeadLike(Owner().name)) parent = bone("Bip01 Head");
        Place(GetTransform(), parent ? parent : &target->GetTransform());
    } catch (const std::exception& e) {
        Log::Error(std::string("attach have error : ") + e.what());
    }
}
void EfaRootComponent::Detach() {
    Place(GetTransform(), nullptr);
}

void EfaRootComponent::SetLayer(int layer) {
    for (auto& [name, bone] : Bones) {
        if (bone) bone->Owner().layer = layer;
    }
    for (auto& object : VisualObjects) {
        if (object) object->layer = layer;
    }
}

// Adding a source twice has no effect. This only notes it; the parts are bound when ApplySkinBind
// is called.
void EfaRootComponent::AddSkinBindBoneSource(EfaRootComponent* source) {
    if (std::find(skinBindBoneSources_.begin(), skinBindBoneSources_.end(), source) != skinBindBoneSources_.end())
        return;
    skinBindBoneSources_.push_back(source);
}
void EfaRootComponent::RemoveSkinBindBoneSource(EfaRootComponent* source) {
    std::erase_if(skinBindBoneSources_, [&](auto& one) { return one.Get() == source; });
}
void EfaRootComponent::ApplySkinBind() {
    for (auto& part : SkinBindComponents) {
        if (part) part->ApplySkinBind(skinBindBoneSources_);
    }
}
void EfaRootComponent::ResetSkinBind() {
    for (auto& part : SkinBindComponents) {
        if (part) part->ResetSkinBind();
    }
}
// The sum over all parts, so a bone that two parts miss counts twice. 0 means that no part reports
// an unapplied bone.
int EfaRootComponent::CheckSkinBind() const {
    int missing = 0;
    for (auto& part : SkinBindComponents) {
        if (part) missing += int(part->GetUnappliedBones().size());
    }
    return missing;
}

void EfaRootComponent::ResetMorphChannelParameters() {
    for (auto& part : MorphComponents) {
        if (part) part->ResetMorphChannelParameters();
    }
}
void EfaRootComponent::ApplyMorph(const OrderedMap<std::string, float>& parameters) {
    // New values are merged into the remembered ones, so names that are not in this call keep
    // theirs. The parts below get only the new values.
    for (auto& [name, value] : parameters) MorphChannelParameters.Set(name, value);
    for (auto& part : MorphComponents) {
        if (part) part->ApplyMorph(parameters);
    }
}

// Tongue and teeth are left out, by the name of their object and in either spelling, so rendering,
// quality and customizers pass them by. The words are matched in lower case only.
std::vector<MaterialComponent*> EfaRootComponent::Surfaces() const {
    std::vector<MaterialComponent*> surfaces;
    for (auto& part : MaterialComponents) {
        if (!part) continue;
        const std::string& name = part->Owner().name;
        auto has = [&](const char* word) { return name.find(word) != std::string::npos; };
        if (!has("tongue") && !has("tougue") && !has("tooth")) surfaces.push_back(part);
    }
    return surfaces;
}

void EfaRootComponent::RenderMaterials(CosmeticPart part) {
    bool all = part == CosmeticPart::None || part == CosmeticPart::FullBody || part == CosmeticPart::All;
    for (MaterialComponent* surface : Surfaces()) {
        // For a single part, the material's name must equal the text of the enum value exactly,
        // also in case.
        if (all || surface->MaterialName == EnumText(part)) surface->RenderMaterial(false);
    }
}
void EfaRootComponent::SetRenderQuality(bool compressed, ShaderBinaryBlend::Quality RTQuality,
                                        ShaderBinaryBlend::Colorbits RTColorType, TextureFormat tempformat) {
    for (MaterialComponent* surface : Surfaces()) {
        surface->SetRenderQuality(compressed, RTQuality, RTColorType, tempformat);
    }
}
void EfaRootComponent::ApplyMaterialCustomizers(Kovrel::Efa::MaterialCustomizer* mc, bool IsUndo) {
    if (!mc) return;
    // The importer gives parts with the same material name one Material. Without this list, a
    // customizer would be applied to it once for each part that uses it.
    std::vector<Material*> done;  // several parts may share one
    for (MaterialComponent* surface : Surfaces()) {
        Material* material = surface->Material.get();
        if (std::find(done.begin(), done.end(), material) != done.end()) continue;
        done.push_back(material);
        surface->Apply(*mc, IsUndo);
    }
}

// Goes by the texture's name, which CreateTexture sets to the key, and passes over destroyed
// pictures, so these can be made anew.
std::shared_ptr<Texture> EfaRootComponent::Kept(const std::string& key) const {
    for (auto& texture : Textures) {
        if (Live(texture) && EqualsIgnoreCase(texture->name, key)) return texture;
    }
    return nullptr;
}

std::shared_ptr<Texture> EfaRootComponent::CreateTexture(const std::string& textureName,
                                                         const DecodedTextures* decompressedTextures,
                                                         WrapMode textureWrapMode, int textureIndex, bool mipMap,
                                                         const std::string& givenKey) {
    // textureName says what to look for in the archive, the key under which name the result is
    // kept. They differ for an alpha: "shirt" is searched, "shirtAlpha" kept.
    const std::string& key = givenKey.empty() ? textureName : givenKey;
    // A kept picture is returned as it was first made, even if this call asks for another wrap
    // mode or mip maps. Without an archive that is the only source, and a miss gives null with no
    // warning.
    if (auto kept = Kept(key); kept || !decompressedTextures) return kept;
    auto* found = decompressedTextures->Find(textureName);
    // An archive with a single picture gives it for any name. Callers that need the right one must
    // ask Contains before, as the importer does for reliefs and masks.
    if (!found && decompressedTextures->size() == 1) found = &decompressedTextures->begin()->second;
    const TextureDecoder* decoder = found ? found->get() : nullptr;
    if (!decoder || textureIndex >= decoder->TextureCount()) {
        std::vector<std::string> names;
        for (auto& [name, other] : *decompressedTextures) names.push_back(name);
        std::string text = Format("Unable to find texture: {0}[{1}]\n", textureName, textureIndex);
        text += decoder ? Format("texture count: {0}\n", decoder->TextureCount())
                        : "DecompressedTextures: " + Join(names, ", ");
        KovrelDebugTrace::TaggedWarning("EfaRootComponent", "{0}", text);
        return nullptr;
    }
    auto texture = decoder->CreateTexture(mipMap && decoder->MipMap, false, textureIndex, uint32_t(TextureMipLevel),
                                          MinTextureRes);
    if (!texture) return nullptr;
    // Only pictures with both sides a power of two get the wrap mode that was asked for. One of
    // 512 x 300 is clamped even if Repeat was wanted.
    bool powerOfTwo = TextureDecoder::IsPowerOfTwo(decoder->Width) && TextureDecoder::IsPowerOfTwo(decoder->Height);
    texture->name = key;
    texture->wrapMode = powerOfTwo ? textureWrapMode : WrapMode::Clamp;
    texture->anisoLevel = 9;
    texture->filterMode = FilterMode::Trilinear;
    // From here on Kept can find it, and OnDestroyed frees it if CleanUpOnDestroy is set.
    Textures.push_back(texture);
    return texture;
}

// Needs the same key that CreateTexture was given: the alpha of "shirt" goes only with
// "shirtAlpha". Materials that still use the picture are not changed.
void EfaRootComponent::RemoveTexture(const std::string& textureName, const std::string& key) {
    auto texture = Kept(key.empty() ? textureName : key);
    if (!texture) return;
    std::erase(Textures, texture);
    engine::Destroy(texture);
}

// A bone from outside this object's own tree is ignored without a word, but a second one with the
// same name throws.
void EfaRootComponent::AddBone(Transform& bone) {
    if (!bone.IsChildOf(&GetTransform())) return;
    if (!Bones.Add(bone.Owner().name, &bone)) throw ArgumentError("There are two bones named " + bone.Owner().name);
    SaveBoneMapChanges();
}
void EfaRootComponent::AddAllBones(Transform& bone) {
    if (!bone.IsChildOf(&GetTransform())) return;
    // The objects are gathered first and added afterwards. Those with a renderer are shapes, not
    // bones, and are left out. Unlike in AddBone, a name that is already taken raises no error.
    for (SceneObject* object : [&] {
             std::vector<SceneObject*> all;
             bone.Owner().Walk([&](SceneObject& one) { return one.Active() && (all.push_back(&one), true); });
             return all;
         }()) {
        if (!object->GetComponent<Renderer>()) Bones.Add(object->name, &object->GetTransform());
    }
    SaveBoneMapChanges();
}
// Looks for the bone itself and not for its name, so another bone that happens to have the same
// name stays.
bool EfaRootComponent::RemoveEntry(const Transform& bone) {
    for (auto& [name, value] : Bones) {
        // The name is copied because the loop's own one belongs to the entry being removed.
        // Returning at once matters too, as the loop can't go on over a changed map.
        if (value == &bone) return Bones.Remove(std::string(name));
    }
    return false;
}
void EfaRootComponent::RemoveBone(Transform& bone) {
    if (RemoveEntry(bone)) SaveBoneMapChanges();
}
void EfaRootComponent::RemoveAllBones(Transform& bone) {
    bone.Owner().Walk([&](SceneObject& one) {
        if (one.Active() && !one.GetComponent<Renderer>()) RemoveEntry(one.GetTransform());
        return one.Active();
    });
    SaveBoneMapChanges();
}
// To be called after each change of Bones, or the saved lists fall behind the map.
void EfaRootComponent::SaveBoneMapChanges() {
    CopiedMap::Save(Bones, boneKeys_, boneValues_);
}

template <class T>
static void DestroyAll(std::vector<Ref<T>>& parts) {
    // The list is emptied before the first part goes, so nothing that happens during destruction
    // can disturb the loop or find a dead part in it.
    for (auto& part : std::exchange(parts, {})) {
        if (part) DestroyNow(part.Get());
    }
}

// Freezes the skinned meshes in their present pose and puts plain renderers in their place. There
// is no way back: the skinned renderers are destroyed, and with them the parts for binding and
// morphs.
void EfaRootComponent::BakeMesh() {
    for (auto& skinned : std::exchange(SkinnedMeshRenderers, {})) {
        if (!skinned || !Live(skinned->sharedMesh)) continue;
        auto baked = std::make_shared<Mesh>();
        skinned->BakeMesh(*baked);
        baked->name = skinned->sharedMesh->name + "_baked";
        baked->UploadMeshData(true);
        // The object and its material must be fetched while the skinned renderer still exists. The
        // old mesh, too, may go only after the baking and after its name was read.
        SceneObject& object = skinned->Owner();
        auto material = skinned->SharedMaterial();
        if (CleanUpOnDestroy) engine::Destroy(skinned->sharedMesh);
        DestroyNow(skinned.Get());
        auto& filter = object.AddComponent<MeshFilter>();
        filter.mesh = baked;
        auto& plain = object.AddComponent<MeshRenderer>();
        plain.SetSharedMaterial(material);
        MeshFilters.push_back(&filter);
        MeshRenderers.push_back(&plain);
    }
    DestroyAll(SkinBindComponents);
    DestroyAll(MorphComponents);
    skinBindBoneSources_ = {this};
}

void EfaRootComponent::OnDestroyed() {
    // These go in any case; CleanUpOnDestroy decides only about what follows.
    for (auto& other : std::exchange(Others, {})) {
        if (other) engine::Destroy(other.Get());
    }
    if (!CleanUpOnDestroy) return;
    // Live is asked each time, so a mesh that was already destroyed through another part isn't
    // destroyed again.
    auto free = [](std::shared_ptr<Mesh>& mesh) {
        if (Live(mesh)) engine::Destroy(mesh);
        mesh = nullptr;
    };
    for (auto& filter : MeshFilters) {
        if (filter) free(filter->mesh);
    }
    for (auto& skinned : SkinnedMeshRenderers) {
        if (skinned) free(skinned->sharedMesh);
    }
    for (auto& material : Materials) {
        if (!Live(material)) continue;
        // A composed tattoo picture is reached through its material, so it has to be fetched
        // before the material goes. Other main pictures are left to the list of Textures below.
        auto composed = material->MainTexture();
        if (Live(composed) && composed->name.find("TattooRendered") != std::string::npos) engine::Destroy(composed);
        engine::Destroy(material);
    }
    for (auto& texture : Textures) {
        if (Live(texture)) engine::Destroy(texture);
    }
    DestroyAll(SkinBindComponents);
    DestroyAll(MorphComponents);
    DestroyAll(MaterialComponents);
}

void EfaRootComponent::OnBeforeSerialize() {
    // ApplyMorph changes only its map, so the morph lists are brought up to date here, just before
    // saving. Bones are copied once more as well, which also catches changes made to the map
    // directly.
    SaveBoneMapChanges();
    CopiedMap::Save(MorphChannelParameters, morphKeys_, morphValues_);
}
void EfaRootComponent::OnAfterDeserialize() {
    CopiedMap::Load(Bones, boneKeys_, boneValues_);
    CopiedMap::Load(MorphChannelParameters, morphKeys_, morphValues_);
}
