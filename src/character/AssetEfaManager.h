// Owns every archive of the avatar: her body and head, what she wears, make-up, poses and expressions. What was tried
// on long ago is unloaded, and read again when she wants it; textures and clips made from a file are shared by all who
// show them and freed with the last one. It only reads files that are in their place: fetching them is up to the
// caller.
//
//   auto dress = AssetEfaManager::Instance->SpawnAsset(template, file, failed, 0, 0);
#pragma once

#include <condition_variable>
#include <mutex>
#include <set>

#include "assets/efa/archive/EfaBundle.h"
#include "character/import/EfaAssetImporter.h"
#include "core/ReferenceCounter.h"
#include "core/WorkItemPool.h"

namespace Kovrel::Efa {
class CharacterComponent;
}

// Folders below the save folder.
struct AssetEfaManagerInfo {
    std::string AvatarPath, AnimationPath, MaterialPath;
};

class AssetEfaManager : public engine::Component {
    DESCRIBED(AssetEfaManager)
public:
    using EfaBundle = Kovrel::Efa::EfaBundle;
    using Bundle = std::shared_ptr<EfaBundle>;
    using AnimLayers = Kovrel::Efa::AnimLayers;
    using Clip = std::shared_ptr<engine::AnimationClip>;
    using Texture = std::shared_ptr<engine::Texture2D>;
    using TextureSet = std::vector<Texture>;  // the picture, then its separate alpha
    using Failed = std::function<void(const std::string& file)>;

    enum class TextureLOD_Resolution { R1024 = 1024, R512 = 512, R256 = 256, R128 = 128, R64 = 64, R32 = 32, R16 = 16 };
    inline static TextureLOD_Resolution BoutiqueBakedAssetFashion = TextureLOD_Resolution::R128,
                                        BoutiqueBakedAssetCloseup = TextureLOD_Resolution::R512,
                                        BoutiqueBakedAssetFurniture = TextureLOD_Resolution::R128,
                                        BoutiqueAvatarEquipmentFashion = TextureLOD_Resolution::R128,
                                        BoutiqueAvatarEquipmentFashionIOS = TextureLOD_Resolution::R128;
    inline static bool ETC2IsSupported = true;
    static constexpr const char *BodyEfaFileNameFormat = "Female_body_new.efa",
                                *HeadEfaFileNameFormat = "UniversalHead_new.efa",
                                *StandardShader = "Standard 2-Sided (3Pass)";

    static inline const AssetEfaManagerInfo Folders{"Avatar/", "3DPackages/Animation/", "3DPackages/Material/"};

    inline static engine::Ref<AssetEfaManager> Instance;
    AssetEfaManagerInfo ManagerInfo;
    engine::Ref<Kovrel::Efa::CharacterComponent> FemaleBone;  // a skeleton without a body, on which clips are built

    // Makes the folders.
    void Init(AssetEfaManagerInfo info);
    // Takes all from that folder of the asset host (ResourcesManager::SetWardrobe). What was read for another body is
    // forgotten; she may not be on her stage yet.
    void ChangeWardrobe(const std::string& folder);
    static void InitForEfa();  // by which shaders she is drawn until the pipeline says otherwise

    // --- Archives. One that wasn't there is looked for again with the next request. What a caller was given stays read
    // until it asks for many others.
    Bundle BodyEfa();
    Bundle HeadEfa();
    void PreLoadBody() { Preload(*BodyEfa()); }
    void PreLoadHead() { Preload(*HeadEfa()); }
    // Reads them in the background; `completed` hears of the end on a thread of the pool.
    void PreloadEfa(const std::vector<std::string>& assets, const std::vector<std::string>& animations,
                    std::function<void(bool)> completed, Failed failed);
    // Begins to read what will be asked for. If the file is replaced until then, it is read anew.
    void ReadAhead(const std::string& fileName);
    // Reads what is about to be worn without holding up the picture; `ready` comes on the main thread, at once when
    // there is nothing to do. An archive that isn't whole loses its file, so that it can be fetched anew.
    void Prepare(const std::string& fileName, std::function<void(bool whole)> ready);
    bool IsRead(const EfaBundle& bundle);
    Bundle GetAssetEfa(const std::string& fileName, const Failed& failed = nullptr);
    Bundle GetTemplateEfa(const std::string& fileName, const Failed& failed = nullptr);
    Bundle GetAnimationEfa(const std::string& fileName, const Failed& failed = nullptr);
    Bundle GetTextureEfa(const std::string& fileName, const Failed& failed = nullptr);
    // What was asked for so far, by file name.
    using BundleCache = std::map<std::string, Bundle>;
    const BundleCache& AssetEfasCache() const { return efasCache_; }
    const BundleCache& TemplateEfasCache() const { return efasCache_; }
    const BundleCache& AnimationEfasCache() const { return efasCache_; }
    const BundleCache& TextureEfasCache() const { return textureEfasCache_; }

    // --- Things in the scene: built inactive, given back with DespawnAsset. None when the archive has no shape.
    EfaRootComponent* SpawnAsset(const std::string& templateFile, const std::string& textureFile, const Failed& failed,
                                 int mipLevel, int minTextureRes);
    EfaRootComponent* SpawnBody(const Failed& failed, bool compress, int mipLevel, int minTextureRes);
    EfaRootComponent* SpawnHead(const Failed& failed, bool compress);
    void DespawnAsset(EfaRootComponent* asset);
    std::shared_ptr<engine::Texture> RecompressTextures(const std::string& property, engine::Material* material,
                                                        EfaRootComponent* asset);
    EfaRootComponent* GetAssetEFAComponent(const std::string&) { return nullptr; }
    void ClearSpawnPool() {}

    // --- Shared textures, one set for each smallest width that was asked for. Empty when the archive has none.
    TextureSet GetTexture(const std::string& fileName, const Failed& failed, int mipLevel, int minTextureRes);
    void ReleaseTexture(const Texture& texture);  // any of the set
    TextureSet GetTexture_Old(const std::string& fileName, const Failed& failed, int mipLevel, int minTextureRes);
    void ReleaseTexture_Old(const Texture& texture);
    bool IsReferenceCounted(const Texture& texture) const;

    // --- Shared clips, one for each layer
    Clip GetAnimationClip(const std::string& fileName, AnimLayers layer, bool stateMachine, const Failed& failed);
    void ReleaseAnimationClip(const Clip& clip);
    bool IsReferenceCounted(const Clip& clip) const;
    // Shape and clips at once; the clips go into the bundle.
    EfaRootComponent* ImportAsset_New(EfaBundle& bundle);
    // The clips of a thing that moves by itself, into its bundle.
    void ImportAnimation(EfaBundle& bundle, EfaRootComponent* asset, engine::Transform& animationRoot);

    static std::string GetAnimationPath(int animationId);  // "" below 1
    static std::string GetAnimationClipNameByPath(const std::string& path, AnimLayers layer);
    static std::vector<std::string> GetAnimationClipNamesByPath(const std::string& path, AnimLayers layers);

    void OnCreated() override;
    void OnDestroyed() override;

private:
    template <class T>
    struct Shared {
        T value;
        std::unique_ptr<Kovrel::ReferenceCounter> users;
    };
    using TextureSets = std::map<std::string, Shared<TextureSet>>;

    Bundle Known(const std::string& fileName, BundleCache& cache, bool defaultTextures);
    Bundle GetEfa(const std::string& fileName, BundleCache& cache, bool defaultTextures, const Failed& failed);
    void Preload(EfaBundle& bundle);
    void PreloadLater(const Bundle& bundle, std::function<void(bool whole)> ready);
    void KeepLately(const Bundle& bundle);
    bool IsShown(const EfaBundle& bundle) const;
    EfaRootComponent* Import(const EfaBundle& bundle, bool modifiable);
    EfaRootComponent* SpawnAvatarPart(const Bundle& bundle, const Failed& failed, bool modifiable, int mipLevel,
                                      int minTextureRes);
    TextureSet GetTexture(TextureSets& sets, const std::string& fileName, const Failed& failed, int mipLevel,
                          int minTextureRes, bool named);
    static void Release(TextureSets& sets, const std::string& id);
    void MakeSkeleton();
    std::shared_ptr<Kovrel::Efa::EfaAssetImporter::ImportOptions> ClipOptions(EfaRootComponent* asset);

    std::vector<engine::Ref<EfaRootComponent>> assetTemplates_;
    BundleCache efasCache_, textureEfasCache_;
    std::map<std::string, std::pair<Bundle, std::optional<engine::DateTime>>> ahead_;  // with the file's time
    std::vector<Bundle> lately_;  // read, with pictures; the last one asked for comes last
    std::map<int, TextureSets> textureQuality_;
    TextureSets textures_;
    std::map<std::string, Shared<Clip>> animationClips_;
    std::shared_ptr<Kovrel::Threading::WorkItemsGroup> preloadGroup_, preparing_;
    std::mutex reading_;  // of all below
    std::condition_variable readingEnded_;
    std::set<const EfaBundle*> beingRead_;
};
