#include "character/AssetEfaManager.h"

#include "character/import/AnimationClipBuilder.h"
#include "character/import/CharacterComponent.h"
#include "character/import/EfaLoader.h"
#include "character/import/MaterialPropertyBlockSetter.h"
#include "character/material/MaterialComponent.h"
#include "core/ProjectPath.h"
#include "core/ThreadService.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/file/Files.h"
#include "engine/run/Threads.h"
#include "io/ResourcesManager.h"
#include "io/imaging/TextureDecoder.h"
#include "io/imaging/TextureEncoder.h"

using namespace engine;
using namespace Kovrel::Efa;
using Kovrel::ReferenceCounter;

void AssetEfaManager::Describe(TypeBuilder<AssetEfaManager>& type) {
    type.Base<Component>();
}

void AssetEfaManager::OnCreated() {
    if (Instance) return DestroyNow(&Owner());
    Instance = this;
    // Before the pipeline's own names, which come with its start.
    InitForEfa();
}

void AssetEfaManager::OnDestroyed() {
    for (auto& group : {preloadGroup_, preparing_}) {
        if (!group) continue;
        group->SetOnIdle(nullptr);
        group->Cancel();
        group->WaitForIdle();
    }
    for (auto& asset : assetTemplates_) {
        if (asset) Destroy(&asset->Owner());
    }
    auto free = [](TextureSets& sets) {
        for (auto& [id, set] : sets) {
            for (auto& texture : set.value) Destroy(texture);
        }
        sets.clear();
    };
    for (auto& [resolution, sets] : textureQuality_) free(sets);
    free(textures_);
    for (auto& [name, clip] : animationClips_) {
        if (clip.value) Destroy(clip.value);
    }
    animationClips_.clear();
    if (FemaleBone) Destroy(&FemaleBone->Owner());
}

void AssetEfaManager::Init(AssetEfaManagerInfo info) {
    ManagerInfo = std::move(info);
    const std::string save = ProjectPath::SAVE_PATH();
    ProjectPath::CreateFolders(
        {save + ManagerInfo.AvatarPath, save + ManagerInfo.AnimationPath, save + ManagerInfo.MaterialPath});
}

void AssetEfaManager::ChangeWardrobe(const std::string& folder) {
    ResourcesManager::Instance->SetWardrobe(folder);
    efasCache_.clear(), textureEfasCache_.clear(), ahead_.clear(), lately_.clear();
}

void AssetEfaManager::InitForEfa() {
    EfaLoader::DefaultEyeShader = "Trovale/Surface/Eye Masked";
    EfaLoader::DefaultEyeLensShader = "Trovale/Surface/Eye";
    EfaLoader::DefaultEyeLashShader = "Transparent/Diffuse TwoSided";
    EfaLoader::DefaultFaceShader = "Diffuse";
    EfaLoader::DefaultHairShader = "Transparent/Cutout/Diffuse TwoSided";
    EfaLoader::DefaultLowerLimbsShader = "Diffuse";
    EfaLoader::DefaultShader = "Transparent/Cutout/Diffuse TwoSided";
    EfaLoader::DefaultSkinShader = "Diffuse";
    EfaLoader::DefaultUpperLimbsShader = "Diffuse";
}

// --- Archives

// None when the file isn't there; a damaged one may go at any moment.
static std::optional<DateTime> WrittenAt(const std::string& fileName) {
    const std::string path = ResourcesManager::Instance->GetLocalPath(fileName);
    std::optional<DateTime> time;
    if (Files::Exists(path)) Guarded([&] { time = Files::WriteTime(path); });
    return time;
}

static AssetEfaManager::Bundle NewBundle(const std::string& fileName, bool defaultTextures) {
    auto bundle = std::make_shared<EfaBundle>(fileName);
    bundle->DefaultTextures = defaultTextures;
    return bundle;
}

// What was damaged is read again once another file has come.
AssetEfaManager::Bundle AssetEfaManager::Known(const std::string& fileName, BundleCache& cache, bool defaultTextures) {
    Bundle& bundle = cache[fileName];
    const bool damaged = bundle && IsRead(*bundle) && !bundle->Complete;
    if (auto ahead = ahead_.extract(fileName); !bundle && ahead && ahead.mapped().second == WrittenAt(fileName)) {
        bundle = ahead.mapped().first;
    }
    if (!bundle || (damaged && ResourcesManager::Instance->Exists(fileName))) {
        bundle = NewBundle(fileName, defaultTextures);
    }
    return bundle;
}

void AssetEfaManager::ReadAhead(const std::string& fileName) {
    const auto time = WrittenAt(fileName);
    if (!time || efasCache_.contains(fileName) || ahead_.contains(fileName)) return;
    const Bundle bundle = NewBundle(fileName, true);
    ahead_[fileName] = {bundle, time};
    PreloadLater(bundle, [](bool) {});
}

AssetEfaManager::Bundle AssetEfaManager::BodyEfa() {
    return Known(ProjectPath::PathCombine(ManagerInfo.AvatarPath, BodyEfaFileNameFormat), efasCache_, true);
}
AssetEfaManager::Bundle AssetEfaManager::HeadEfa() {
    return Known(ProjectPath::PathCombine(ManagerInfo.AvatarPath, HeadEfaFileNameFormat), efasCache_, true);
}

// From any thread: whoever comes while another one reads the same archive waits for it.
void AssetEfaManager::Preload(EfaBundle& bundle) {
    {
        std::unique_lock hold(reading_);
        readingEnded_.wait(hold, [&] { return !beingRead_.contains(&bundle); });
        if (bundle.Loaded) return;
        beingRead_.insert(&bundle);
    }
    Guarded([&] {
        if (auto stream = ResourcesManager::Instance->GetStream(bundle.FilePath)) bundle.Preload(*stream);
        if (bundle.Loaded && !bundle.Complete) ResourcesManager::Instance->Delete(bundle.FilePath);
    });
    std::lock_guard hold(reading_);
    beingRead_.erase(&bundle);
    readingEnded_.notify_all();
}

void AssetEfaManager::PreloadEfa(const std::vector<std::string>& assets, const std::vector<std::string>& animations,
                                 std::function<void(bool)> completed, Failed failed) {
    preloadGroup_ =
        ThreadService::Pool().CreateWorkItemsGroup(INT_MAX, true, Kovrel::Threading::WorkItemPriority::Lowest);
    auto add = [&](const Bundle& bundle) {
        preloadGroup_->QueueWorkItem([this, bundle, failed] {
            Preload(*bundle);
            if (!bundle->Loaded && failed) failed(bundle->FilePath);
        });
    };
    add(BodyEfa()), add(HeadEfa());
    auto addNew = [&](const std::vector<std::string>& files, bool defaultTextures) {
        for (auto& file : files) {
            if (!efasCache_.contains(file)) add(Known(file, efasCache_, defaultTextures));
        }
    };
    addNew(assets, true), addNew(animations, false);
    preloadGroup_->SetOnIdle([completed] {
        if (completed) completed(true);
    });
    preloadGroup_->Start();
}

bool AssetEfaManager::IsRead(const EfaBundle& bundle) {
    std::lock_guard hold(reading_);
    return !beingRead_.contains(&bundle) && bundle.Loaded;
}

bool AssetEfaManager::IsShown(const EfaBundle& bundle) const {
    return std::any_of(assetTemplates_.begin(), assetTemplates_.end(),
                       [&](auto& asset) { return asset && asset->Owner().name == bundle.AssetId; });
}

// Unpacked pictures take most of the memory: a phone would end the game of a player who tries on the whole wardrobe.
// Only on the main thread, which is the one that uses what was read.
void AssetEfaManager::KeepLately(const Bundle& bundle) {
    constexpr size_t Enough = 30;
    if (!IsRead(*bundle) || bundle->DecompressedTextures.empty()) return;
    std::erase(lately_, bundle);
    lately_.push_back(bundle);
    for (size_t i = 0; lately_.size() > Enough && i < lately_.size() - Enough;) {
        // What she wears would soon be asked for again.
        if (IsShown(*lately_[i])) {
            ++i;
            continue;
        }
        {
            std::lock_guard hold(reading_);
            lately_[i]->Unload();
        }
        lately_.erase(lately_.begin() + ptrdiff_t(i));
    }
}

void AssetEfaManager::Prepare(const std::string& fileName, std::function<void(bool whole)> ready) {
    const Bundle bundle = Known(fileName, efasCache_, true);
    IsRead(*bundle) ? ready(bundle->Complete) : PreloadLater(bundle, std::move(ready));
}
void AssetEfaManager::PreloadLater(const Bundle& bundle, std::function<void(bool whole)> ready) {
    if (!preparing_) {
        preparing_ =
            ThreadService::Pool().CreateWorkItemsGroup(INT_MAX, false, Kovrel::Threading::WorkItemPriority::Highest);
    }
    preparing_->QueueWorkItem([this, bundle, ready = std::move(ready)] {
        Preload(*bundle);
        PostToMain([bundle, ready, whole = bundle->Complete] {
            if (Instance) Instance->KeepLately(bundle);
            ready(whole);
        });
    });
}

AssetEfaManager::Bundle AssetEfaManager::GetEfa(const std::string& fileName, BundleCache& cache, bool defaultTextures,
                                                const Failed& failed) {
    const Bundle bundle = Known(fileName, cache, defaultTextures);
    Preload(*bundle);
    if (!bundle->Loaded && failed) failed(fileName);
    KeepLately(bundle);
    return bundle;
}
AssetEfaManager::Bundle AssetEfaManager::GetAssetEfa(const std::string& fileName, const Failed& failed) {
    return GetEfa(fileName, efasCache_, true, failed);
}
AssetEfaManager::Bundle AssetEfaManager::GetTemplateEfa(const std::string& fileName, const Failed& failed) {
    return GetEfa(fileName, efasCache_, false, failed);
}
AssetEfaManager::Bundle AssetEfaManager::GetAnimationEfa(const std::string& fileName, const Failed& failed) {
    return GetEfa(fileName, efasCache_, false, failed);
}
AssetEfaManager::Bundle AssetEfaManager::GetTextureEfa(const std::string& fileName, const Failed& failed) {
    // What was read as a garment has the pictures as well.
    if (efasCache_.contains(fileName)) {
        if (auto bundle = GetEfa(fileName, efasCache_, true, nullptr); bundle->Loaded) return bundle;
    }
    return GetEfa(fileName, textureEfasCache_, true, failed);
}

// --- Things in the scene

EfaRootComponent* AssetEfaManager::Import(const EfaBundle& bundle, bool modifiable) {
    auto options = std::make_shared<EfaAssetImporter::ImportOptions>();
    options->MakeNonReadable = !modifiable;
    if (!modifiable) {
        options->TextureMipLevel = bundle.MinMipLevel;
        options->MinTextureRes = bundle.MinTextureRes;
    }
    EfaAssetImporter importer;
    if (!Guarded([&] { importer.Import(bundle, options); })) Log::Error("Not imported: " + bundle.FilePath);
    EfaRootComponent* asset = importer.EfaComponent().Get();
    if (!asset) return nullptr;
    asset->Owner().name = bundle.AssetId;
    for (auto& material : asset->Materials) {
        if (material->HasProperty("_AlphaTestRef")) material->SetFloat("_AlphaTestRef", 0.95f);
    }
    asset->CleanUpOnDestroy = true;
    Transform& place = asset->GetTransform();
    place.SetLocalPosition(Vec3(0));
    place.SetLocalRotation(Quat(1, 0, 0, 0));
    place.SetLocalScale(Vec3(1));
    std::erase_if(assetTemplates_, [](auto& one) { return !one; });
    assetTemplates_.push_back(asset);
    return asset;
}

// Shape and pictures both come from the texture's archive; the template's name only says whether the asset was made of
// two files.
EfaRootComponent* AssetEfaManager::SpawnAsset(const std::string& templateFile, const std::string& textureFile,
                                              const Failed& failed, int mipLevel, int minTextureRes) {
    auto bundle = templateFile == textureFile ? GetAssetEfa(textureFile, failed) : GetTemplateEfa(textureFile, failed);
    if (bundle->FobLoaders.empty()) return nullptr;
    bundle->MinMipLevel = mipLevel;
    bundle->MinTextureRes = minTextureRes;
    return Import(*bundle, false);
}

EfaRootComponent* AssetEfaManager::SpawnAvatarPart(const Bundle& bundle, const Failed& failed, bool modifiable,
                                                   int mipLevel, int minTextureRes) {
    Preload(*bundle);
    if (!bundle->Loaded && failed) failed(bundle->FilePath);
    if (bundle->FobLoaders.empty()) return nullptr;
    bundle->MinMipLevel = mipLevel;
    bundle->MinTextureRes = minTextureRes;
    EfaRootComponent* part = Import(*bundle, modifiable);
    if (!part) return nullptr;
    // Her colours must not reach other avatars.
    for (auto& component : part->MaterialComponents) {
        if (auto* renderer = component ? component->GetComponent<Renderer>() : nullptr) {
            component->Material = renderer->GetMaterial();
        }
    }
    return part;
}
EfaRootComponent* AssetEfaManager::SpawnBody(const Failed& failed, bool, int mipLevel, int minTextureRes) {
    return SpawnAvatarPart(BodyEfa(), failed, false, mipLevel, minTextureRes);
}
EfaRootComponent* AssetEfaManager::SpawnHead(const Failed& failed, bool) {
    EfaRootComponent* head = SpawnAvatarPart(HeadEfa(), failed, true, 0, 0);
    if (!head) return nullptr;
    head->Owner().Walk([](SceneObject& object) {
        if (object.name == "tougue") object.SetActive(false);
        return true;
    });
    return head;
}

void AssetEfaManager::DespawnAsset(EfaRootComponent* asset) {
    if (!asset) return;
    if (auto* setter = asset->GetComponent<MaterialPropertyBlockSetter>()) {
        setter->Reset();
        auto shown = setter->TextureOverrides.empty() ? nullptr : setter->TextureOverrides.front().Value;
        setter->TextureOverrides.clear();
        setter->UpdateMaterialPropertyBlock();
        setter->Apply();
        ReleaseTexture(std::dynamic_pointer_cast<Texture2D>(shown));
    }
    asset->Owner().SetActive(false);  // it is drawn no more, also not in this frame
    Destroy(&asset->Owner());
}

std::shared_ptr<engine::Texture> AssetEfaManager::RecompressTextures(const std::string& property, Material* material,
                                                                     EfaRootComponent* asset) {
    auto old = material && material->HasProperty(property)
                   ? std::dynamic_pointer_cast<Texture2D>(material->GetTexture(property))
                   : nullptr;
    if (!old) return nullptr;
    auto packed = TextureEncoder::Compress(old);
    if (!packed) return nullptr;
    material->SetTexture(property, packed);
    std::replace(asset->Textures.begin(), asset->Textures.end(), std::shared_ptr<engine::Texture>(old),
                 std::shared_ptr<engine::Texture>(packed));
    Destroy(old);
    return packed;
}

// --- Shared textures

// "3DPackages:Material:12.efa_Main:128" of a set for avatars whose textures may be 128 wide.
static std::string TextureName(const std::string& id, size_t index, int resolution) {
    if (index > 1) return id;
    return id + (index == 0 ? "_Main:" : "_Alpha:") + std::to_string(resolution);
}

AssetEfaManager::TextureSet AssetEfaManager::GetTexture(TextureSets& sets, const std::string& fileName,
                                                        const Failed& failed, int mipLevel, int minTextureRes,
                                                        bool named) {
    const std::string id = EfaBundle::GetAssetIdFromPath(fileName);
    if (auto known = sets.find(id); known != sets.end()) {
        known->second.users->Retain();
        return known->second.value;
    }
    auto bundle = GetTextureEfa(fileName, failed);
    if (bundle->DecompressedTextures.empty()) return {};
    const TextureDecoder& decoder = *bundle->DecompressedTextures.begin()->second;
    auto& set = sets[id];
    for (int32_t i = 0; i < decoder.TextureCount(); ++i) {
        set.value.push_back(decoder.CreateTexture(false, true, i, uint32_t(mipLevel), minTextureRes));
        set.value.back()->name = named ? TextureName(id, size_t(i), minTextureRes) : id;
    }
    set.users = std::make_unique<ReferenceCounter>(id);
    set.users->Retain();
    return set.value;
}

void AssetEfaManager::Release(TextureSets& sets, const std::string& id) {
    auto known = sets.find(id);
    if (known == sets.end()) return Log::Line("Unable to find the ref counter!!:" + id);
    known->second.users->Release();
    if (known->second.users->Count() > 0) return;
    for (auto& texture : known->second.value) Destroy(texture);
    sets.erase(known);
}

AssetEfaManager::TextureSet AssetEfaManager::GetTexture(const std::string& fileName, const Failed& failed, int mipLevel,
                                                        int minTextureRes) {
    return GetTexture(textureQuality_[minTextureRes], fileName, failed, mipLevel, minTextureRes, true);
}
void AssetEfaManager::ReleaseTexture(const Texture& texture) {
    if (!texture) return;
    const std::string& name = texture->name;
    const size_t colon = name.rfind(':');
    const int resolution =
        colon == std::string::npos ? texture->Width() : int(ReadInt(name.substr(colon + 1)).value_or(0));
    Release(textureQuality_[resolution], name.substr(0, name.rfind('_')));
}

AssetEfaManager::TextureSet AssetEfaManager::GetTexture_Old(const std::string& fileName, const Failed& failed,
                                                            int mipLevel, int minTextureRes) {
    Log::Line("AssetEFA GetTexture:" + std::to_string(mipLevel));
    return GetTexture(textures_, fileName, failed, mipLevel, minTextureRes, false);
}
void AssetEfaManager::ReleaseTexture_Old(const Texture& texture) {
    if (texture) Release(textures_, texture->name);
}
bool AssetEfaManager::IsReferenceCounted(const Texture& texture) const {
    return texture && textures_.contains(texture->name);
}

// --- Shared clips

void AssetEfaManager::MakeSkeleton() {
    if (FemaleBone) return;
    SceneObject& object = SceneObject::Create("FemaleBone", &GetTransform());
    auto& skeleton = object.AddComponent<CharacterComponent>();
    FemaleBone = &skeleton;
    skeleton.Animation = &object.AddComponent<AnimationPlayer>();
    skeleton.SetEnabled(false);
    auto bones = [this](const Bundle& bundle) {
        Preload(*bundle);
        auto options = std::make_shared<EfaAssetImporter::ImportOptions>();
        options->IgnoreTexture = options->IgnoreMesh = options->IgnoreMorph = options->IgnoreAnimation = true;
        EfaAssetImporter importer;
        importer.Import(*bundle, options);
        return importer.EfaComponent().Get();
    };
    EfaRootComponent *body = bones(BodyEfa()), *head = bones(HeadEfa());
    skeleton.SetBody(body);
    skeleton.SetHead(head);
    if (body) body->GetTransform().SetLocalRotation(FromEuler({0, 180, 0}));
    for (auto* part : {body, head}) {
        if (part) part->Owner().SetActive(true);
    }
}

std::shared_ptr<EfaAssetImporter::ImportOptions> AssetEfaManager::ClipOptions(EfaRootComponent* asset) {
    MakeSkeleton();
    auto options = std::make_shared<EfaAssetImporter::ImportOptions>();
    options->IgnoreAsset = options->IgnoreTexture = true;
    options->AnimationRoot = &FemaleBone->GetTransform();
    options->BodyComponent = FemaleBone->Body();
    options->HeadComponent = FemaleBone->Head();
    options->EfaComponent = asset;
    return options;
}

AssetEfaManager::Clip AssetEfaManager::GetAnimationClip(const std::string& fileName, AnimLayers layer,
                                                        bool stateMachine, const Failed& failed) {
    const std::string name = GetAnimationClipNameByPath(fileName, layer);
    if (auto known = animationClips_.find(name); known != animationClips_.end()) {
        known->second.users->Retain();
        return known->second.value;
    }
    auto bundle = GetAnimationEfa(fileName, failed);
    if (!bundle->HasAnimations()) return nullptr;
    auto options = ClipOptions(nullptr);
    options->AnimationLayers = layer;
    options->StateMachineAnimation = stateMachine;
    EfaAssetImporter importer;
    // What can't be imported is remembered as none: it would be tried again with each tap.
    const bool imported = Guarded([&] { importer.Import(*bundle, options); });
    if (!imported) Log::Error("Not imported: " + fileName);
    if (imported && importer.AnimationClips.empty()) return nullptr;
    auto* found = imported ? importer.AnimationClips.front().Find(layer) : nullptr;
    auto& clip = animationClips_[name];
    clip.value = found ? *found : nullptr;
    clip.users = std::make_unique<ReferenceCounter>(name);
    clip.users->Retain();
    return clip.value;
}

void AssetEfaManager::ReleaseAnimationClip(const Clip& clip) {
    auto known = clip ? animationClips_.find(clip->name) : animationClips_.end();
    if (known == animationClips_.end()) return;
    known->second.users->Release();
    if (known->second.users->Count() > 0) return;
    Destroy(known->second.value);
    animationClips_.erase(known);
}
bool AssetEfaManager::IsReferenceCounted(const Clip& clip) const {
    return clip && animationClips_.contains(clip->name);
}

EfaRootComponent* AssetEfaManager::ImportAsset_New(EfaBundle& bundle) {
    Log::Line("Import Asset new");
    EfaRootComponent* asset = Import(bundle, false);
    const size_t before = bundle.AnimationClips.size();
    ImportAnimation(bundle, nullptr, GetTransform());
    Log::Error("NumClips:" + std::to_string(bundle.AnimationClips.size() - before));
    return asset;
}

void AssetEfaManager::ImportAnimation(EfaBundle& bundle, EfaRootComponent* asset, Transform& animationRoot) {
    auto options = ClipOptions(asset);
    EfaAssetImporter importer;
    auto keepFirst = [&] {
        if (!importer.AnimationClips.empty()) bundle.AnimationClips.push_back(importer.AnimationClips.front());
    };
    const bool imported = Guarded([&] {
        importer.Import(bundle, options);
        keepFirst();
        if (!asset) return;
        // Once more for the avatar that wears it.
        options->AnimationRoot = &animationRoot;
        importer.AnimationClips.clear();
        importer.ImportAnimationClips(options);
        keepFirst();
    });
    if (!imported && bundle.AnimationClips.empty()) bundle.AnimationClips.emplace_back();  // not with each tap
}

std::string AssetEfaManager::GetAnimationPath(int animationId) {
    return animationId < 1 ? "" : Format("3DPackages/Animation/animation.{0}.efa", animationId);
}
std::string AssetEfaManager::GetAnimationClipNameByPath(const std::string& path, AnimLayers layer) {
    return AnimationClipBuilder::GetAnimationClipName(EfaBundle::GetAssetIdFromPath(path), layer);
}
std::vector<std::string> AssetEfaManager::GetAnimationClipNamesByPath(const std::string& path, AnimLayers layers) {
    std::vector<std::string> names;
    for (int bit = 1; bit <= 32768; bit <<= 1) {
        if (!(int(layers) & bit)) continue;
        Log::Line("Layer name:" + EnumText(AnimLayers(bit)));
        names.push_back(GetAnimationClipNameByPath(path, AnimLayers(bit)));
    }
    return names;
}
