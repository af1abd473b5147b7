// Knows which shader draws which part of the avatar: the importer asks for them by name, and the render pipeline
// changes the names. Its objects are the older way to load an archive, or a colour or face shape of the catalogue,
// which the older character component still has.
#pragma once

#include <unordered_set>

#include "assets/efa/archive/AssetXMLParser.h"
#include "engine/base/Action.h"
#include "engine/base/Ref.h"
#include "engine/base/Value.h"
#include "engine/gpu/TextureFormat.h"
#include "engine/run/Routine.h"
#include "io/compression/ZipFile.h"

class EfaRootComponent;
namespace engine {
class SceneObject;
class Shader;
class Transform;
}  // namespace engine
namespace Kovrel::Fob {
class FobLoader;
}

namespace Kovrel::Efa {

class EfaLoader {
public:
    // --- Shaders, on the main thread
    // The name for each kind of material. These are the ones for lit scenes; AssetEfaManager sets its own at start.
    static std::string DefaultShader, DefaultHairShader, DefaultFaceShader, DefaultUpperLimbsShader,
        DefaultLowerLimbsShader, DefaultSkinShader, DefaultEyeShader, DefaultEyeLensShader, DefaultEyeLashShader;
    static void InitDefaultShadersLit();
    // Each name is looked up once in a run, also one that no shader has.
    static std::shared_ptr<engine::Shader> GetOrCreateShader(const std::string& name);
    static void PrewarmShaders() { PrewarmDefaultShaders(); }
    static void PrewarmDefaultShaders();
    static engine::Routine PrewarmShader_Enumerator();  // five with each frame

    // --- The older loader
    using TextSet = std::unordered_set<std::string, engine::IgnoreCaseHash, engine::IgnoreCaseEqual>;
    using Callback = engine::Action<EfaLoader*>;

    inline static ::InflateMethod InflateMethod = ::InflateMethod::TinyInflater;
    inline static bool CombineAlphaIfPossible = true;
    inline static double totalPreloadSeconds = 0;

    explicit EfaLoader(const std::string& path);
    ~EfaLoader();
    EfaLoader(const EfaLoader&) = delete;
    EfaLoader& operator=(const EfaLoader&) = delete;

    bool CanLoadFobs = true;
    bool DefaultTextures = false;  // decode the pictures
    bool NeedTextureData = false;  // and keep their files
    std::string FilePath;
    bool CreateYield = true;
    engine::Ref<engine::SceneObject> EfaObject;  // what was imported
    engine::Ref<engine::Transform> EfaTransform;
    engine::Ref<EfaRootComponent> EfaComponent;
    TextSet TextureDecompressionFilterList;  // when not empty, no other pictures are decoded
    std::shared_ptr<AssetXMLParser> AssetDefinition;
    std::vector<std::shared_ptr<Fob::FobLoader>> FobLoaders;
    engine::Event<> OnBeforeDestroy;
    engine::OrderedMap<std::string, std::vector<uint8_t>> TextureDatas;
    Efa::DecodedTextures DecompressedTextures;
    TextSet UsedMaterialTextures;
    std::string AssetId;
    std::shared_ptr<Efa::MaterialCustomizer> MaterialCustomizer;
    engine::ValueMap FaceShape;
    bool Loaded = false;

    // Never throws; what was read before a fault stays.
    void Preload(const std::shared_ptr<engine::Stream>& stream, const Callback& callback = {});
    bool HasAnimations() const;
    // Builds the scene objects of what was read: at once, or step by step with a pause after each.
    using ReplacementShaders = engine::OrderedMap<engine::TextureFormat, std::string>;
    void LoadOnMainThread(const Callback& callback = {}, const ReplacementShaders& replacementShaders = {});
    engine::Routine LoadOnMainThreadStepwise(Callback callback = {}, ReplacementShaders replacementShaders = {});
    // Withdrawn: these throw NotImplementedError.
    [[noreturn]] void Load(const Callback& callback = {}, const std::string& texturePath = {});
    [[noreturn]] void Load(const Callback& callback, const std::string& texturePath, bool onMainThread);
    [[noreturn]] void LoadMayBeThreaded(const Callback& callback = {});
    void ImportDecompressedTextures(const EfaLoader& textureEfa);
    void CloneFrom(const EfaLoader& source);
    void Dispose();

    // A colour or a face shape of the catalogue. Throws NotImplementedError for other types.
    static std::shared_ptr<EfaLoader> LoadFromProperties(const std::string& type, const engine::ValueMap& properties);
    static std::shared_ptr<EfaLoader> LoadFaceShape(const engine::ValueMap& properties);
    static std::shared_ptr<EfaLoader> LoadColor(const std::string& jsonType, const engine::Color& color);
    static std::shared_ptr<EfaLoader> LoadSkinColor(const engine::Color& c) { return LoadColor("skin_color", c); }
    static std::shared_ptr<EfaLoader> LoadLipColor(const engine::Color& c) { return LoadColor("lip_color", c); }
    static std::shared_ptr<EfaLoader> LoadEyelashColor(const engine::Color& c) { return LoadColor("eyelash_color", c); }
    static std::shared_ptr<EfaLoader> LoadEyeColor(const engine::Color& c) { return LoadColor("eye_color", c); }
    static std::shared_ptr<EfaLoader> LoadEyebrowColor(const engine::Color& c) { return LoadColor("eyebrow_color", c); }

private:
    void ReadDefinition(IZipFile& zip);
    void ReadFobs(IZipFile& zip);
    void ReadTextures(IZipFile& zip);

    bool disposed_ = false;
};

}  // namespace Kovrel::Efa
