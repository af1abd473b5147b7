/*
 * Reads an archive into memory and later has scene objects made of it. Preload unpacks the
 * definition, then the fobs, then the textures; LoadOnMainThread works on what that left, hands
 * the loader to an EfaAssetImporter and takes over the root object, transform and component. A
 * loader can also stand for no archive at all, just a colour or a face shape, and is then marked
 * Loaded from the start. The default shader names and the cache of shaders found by name are
 * shared by all loaders.
 */
#include "character/import/EfaLoader.h"

#include "assets/efa/archive/EfaBundle.h"
#include "assets/fob/BlendNodes.h"
#include "assets/fob/FileNameExtensionMethods.h"
#include "assets/fob/FobLoader.h"
#include "assets/fob/MaterialBlock.h"
#include "character/import/EfaAssetImporter.h"
#include "core/KovrelDebugTrace.h"
#include "engine/base/Common.h"
#include "engine/gpu/Shader.h"
#include "engine/scene/SceneObject.h"
#include "io/imaging/TextureDecoder.h"

using namespace engine;
using Kovrel::Fob::FileNameExtensionMethods;

namespace Kovrel::Efa {

// --- Shaders

std::string EfaLoader::DefaultShader, EfaLoader::DefaultHairShader, EfaLoader::DefaultFaceShader,
    EfaLoader::DefaultUpperLimbsShader, EfaLoader::DefaultLowerLimbsShader, EfaLoader::DefaultSkinShader,
    EfaLoader::DefaultEyeShader, EfaLoader::DefaultEyeLensShader, EfaLoader::DefaultEyeLashShader;
// Fills the names while the program starts. Initialisation within one file goes from top to
// bottom, so this has to stay below the strings it assigns. The comma turns the void call into a
// value for the constant.
[[maybe_unused]] static const bool ShadersAreNamed = (EfaLoader::InitDefaultShadersLit(), true);

void EfaLoader::InitDefaultShadersLit() {
    DefaultShader = "Trovale/Surface/Transparent/Cutout/Diffuse ThreePass";
    DefaultHairShader = "Zedizor/Hair Shader";
    DefaultFaceShader = "Trovale/Surface/Face";
    DefaultUpperLimbsShader = DefaultLowerLimbsShader = DefaultSkinShader = "Trovale/Surface/Skin";
    DefaultEyeShader = "Trovale/Surface/Eye";
    DefaultEyeLensShader = "";
    DefaultEyeLashShader = "Trovale/Surface/EyeLash";
}

std::shared_ptr<Shader> EfaLoader::GetOrCreateShader(const std::string& name) {
    static std::unordered_map<std::string, std::shared_ptr<Shader>> PrewarmedShaders;
    auto known = PrewarmedShaders.find(name);
    // A name is searched for once; whatever Shader::Find gave is kept and returned from then on.
    return known != PrewarmedShaders.end() ? known->second : PrewarmedShaders[name] = Shader::Find(name);
}

// Copies the names at the time of the call, so names changed before warming are respected. By
// default three of the seven are the same skin shader, which leaves five searches on an empty
// cache.
static std::array<std::string, 7> ShadersToWarm() {
    return {EfaLoader::DefaultFaceShader,
            EfaLoader::DefaultEyeShader,
            EfaLoader::DefaultEyeLashShader,
            EfaLoader::DefaultUpperLimbsShader,
            EfaLoader::DefaultLowerLimbsShader,
            EfaLoader::DefaultSkinShader,
            EfaLoader::DefaultShader};
}
void EfaLoader::PrewarmDefaultShaders() {
    Shader::WarmupAll();
    for (const std::string& name : ShadersToWarm()) GetOrCreateShader(name);
}
Routine EfaLoader::PrewarmShader_Enumerator() {
    Shader::WarmupAll();
    int count = 0;
    for (const std::string& name : ShadersToWarm()) {
        GetOrCreateShader(name);
        // Pauses after the fifth name; the other two follow in the next frame.
        if (++count % 5 == 0) co_await EndOfFrame();
    }
}

// --- Reading an archive

EfaLoader::EfaLoader(const std::string& path) : FilePath(path) {}
EfaLoader::~EfaLoader() = default;

void EfaLoader::Preload(const std::shared_ptr<Stream>& stream, const Callback& callback) {
    if (!Loaded) {
        const auto start = std::chrono::steady_clock::now();
        AssetId = EfaBundle::GetAssetIdFromPath(FilePath);
        try {
            auto zip = ZipFileFactory::Read(InflateMethod, FilePath, stream);
            // The definition comes first because ReadFobs asks it for SmoothTangents.
            ReadDefinition(*zip);
            if (CanLoadFobs) ReadFobs(*zip);
            if (DefaultTextures) ReadTextures(*zip);
        } catch (const std::exception& e) {
            KovrelDebugTrace::TaggedError("EfaLoader", "{0} Exception while parsing zip stream\n{1}", AssetId,
                                          e.what());
        }
        totalPreloadSeconds += std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        // Set after a failure too: a broken archive isn't read again, and the callback gets the
        // loader with whatever was read before the error.
        Loaded = true;
    }
    callback(this);
}

static std::shared_ptr<MemoryStream> Extract(IZipEntry& entry) {
    auto stream = std::make_shared<MemoryStream>();
    entry.Extract(*stream);
    // Writing left the position at the end, where a reader would find nothing.
    stream->SetPosition(0);
    return stream;
}

void EfaLoader::ReadDefinition(IZipFile& zip) {
    for (auto& entry : zip.Entries()) {
        if (!FileNameExtensionMethods::HasDefinitionFileExtension(entry->FileName())) continue;
        AssetDefinition = std::make_shared<AssetXMLParser>();
        AssetDefinition->Parse(*Extract(*entry));
        MaterialCustomizer = AssetDefinition->MaterialCustomizer;
        // The loader and the definition share this one customizer, so the id set here is seen
        // through both.
        MaterialCustomizer->AssetId = AssetId;
        return;
    }
    if (CanLoadFobs) KovrelDebugTrace::TaggedWarning("EfaLoader", "{0} no definition file found", AssetId);
}

void EfaLoader::ReadFobs(IZipFile& zip) {
    for (auto& entry : zip.Entries()) {
        if (!ToLower(entry->FileName()).ends_with(".fob")) continue;
        auto fob = std::make_shared<Fob::FobLoader>();
        fob->Filename = entry->FileName();
        fob->SmoothAnimationTangents = AssetDefinition && AssetDefinition->SmoothTangents;
        fob->Parse(*Extract(*entry));
        for (auto& [id, material] : fob->matBlockMap) {
            for (auto& [slot, texture] : material->textureFileNames) UsedMaterialTextures.insert(texture);
            if (material->blendTrees.empty() || !material->blendTrees[0]) continue;
            auto first = material->blendTrees[0]->FindNodeByFirstMatchType(Fob::BlendNodeType::bitmap);
            // The cast holds because the search asked for a bitmap node.
            if (first) UsedMaterialTextures.insert(static_cast<const Fob::BitmapNode&>(*first).FileName());
        }
        // Reached only when Parse succeeded. An error keeps the earlier fobs but skips the later
        // ones and the textures.
        FobLoaders.push_back(fob);
    }
}

void EfaLoader::ReadTextures(IZipFile& zip) {
    std::vector<std::shared_ptr<IZipEntry>> images;
    for (auto& entry : zip.Entries()) {
        if (FileNameExtensionMethods::HasImageExtension(entry->FileName())) images.push_back(entry);
    }
    for (auto& entry : images) {
        const std::string key = FileNameExtensionMethods::GetPathWithoutImageExtension(entry->FileName());
        const bool wanted = TextureDecompressionFilterList.empty() || TextureDecompressionFilterList.contains(key);
        // An empty filter lets everything through. With the filter {a}, a.png is decoded and b.png
        // is passed over, unless b.png is the archive's sole image. Images that differ just in
        // extension share a key, and the first wins.
        if (DecompressedTextures.Contains(key) || (!wanted && images.size() != 1)) continue;
        auto stream = Extract(*entry);
        if (NeedTextureData) TextureDatas.Set(entry->FileName(), stream->Bytes());
        auto decoder = TextureDecoder::Create(stream);
        decoder->Decode();
        if (CombineAlphaIfPossible) decoder->CombineAlphaIfPossible();
        DecompressedTextures.Add(key, decoder);
    }
}

bool EfaLoader::HasAnimations() const {
    return std::any_of(FobLoaders.begin(), FobLoaders.end(), [](auto& fob) { return fob->isAnimation(); });
}

void EfaLoader::LoadOnMainThread(const Callback& callback, const ReplacementShaders& replacementShaders) {
    Routine steps = LoadOnMainThreadStepwise(callback, replacementShaders);
    while (steps.Advance()) {
    }
}
// The callback and shaders are taken by value because the routine outlives the call. The loader
// itself isn't copied, so it has to stay alive and undisposed until the last step.
Routine EfaLoader::LoadOnMainThreadStepwise(Callback callback, ReplacementShaders replacementShaders) {
    auto options = std::make_shared<EfaAssetImporter::ImportOptions>();
    options->ReplacementShaders = std::move(replacementShaders);
    EfaAssetImporter importer;
    Routine steps = importer.ImportStepwise(*this, options);
    while (steps.Advance()) {
        if (CreateYield) co_yield steps.Current();
    }
    // Read only after the last step, since the importer changes them with each tree it builds. No
    // AnimationRoot was given, so there are no clips to take over.
    EfaObject = importer.EfaRootObject();
    EfaTransform = importer.EfaTransform();
    EfaComponent = importer.EfaComponent();
    callback(this);
}

void EfaLoader::Load(const Callback&, const std::string&) {
    throw NotImplementedError("Refactor ");
}
void EfaLoader::Load(const Callback&, const std::string&, bool) {
    throw NotImplementedError("Refactor in progress");
}
void EfaLoader::LoadMayBeThreaded(const Callback&) {
    throw NotImplementedError("Refactor in process");
}

void EfaLoader::ImportDecompressedTextures(const EfaLoader& textureEfa) {
    // Where both have a key, the other loader's texture replaces this one's.
    for (auto& [key, decoder] : textureEfa.DecompressedTextures) DecompressedTextures.Set(key, decoder);
}

void EfaLoader::CloneFrom(const EfaLoader& source) {
    FilePath = source.FilePath;
    AssetId = source.AssetId;
    FobLoaders = source.FobLoaders;
    DecompressedTextures = source.DecompressedTextures;
    DefaultTextures = source.DefaultTextures;
    UsedMaterialTextures = source.UsedMaterialTextures;
    TextureDecompressionFilterList = source.TextureDecompressionFilterList;
    AssetDefinition = source.AssetDefinition;
    // Preload then leaves the archive alone. The parsed fobs are shared with the source, not read
    // again; its scene objects aren't taken over, so the clone has to make its own.
    Loaded = true;
}

void EfaLoader::Dispose() {
    if (std::exchange(disposed_, true)) return;
    // Called while everything is still in place, so it can use the objects and data that go next.
    OnBeforeDestroy();
    if (EfaObject) Destroy(EfaObject.Get());
    TextureDatas.clear();
    DecompressedTextures.clear();
    UsedMaterialTextures.clear();
    TextureDecompressionFilterList.clear();
    FobLoaders.clear();
    AssetDefinition = nullptr;
    MaterialCustomizer = nullptr;
    FaceShape.clear();
}

// --- Colours and face shapes

std::shared_ptr<EfaLoader> EfaLoader::LoadFromProperties(const std::string& type, const ValueMap& properties) {
    if (type == "face_shape") return LoadFaceShape(properties);
    for (const char* color : {"skin_color", "lip_color", "eyelash_color", "eye_color", "eyebrow_color"}) {
        if (type != color) continue;
        auto part = [&](const char* name) {
            // A missing channel counts as 0: r = 1 and g = 0.5 without b give (1, 0.5, 0).
            const Value* value = properties.Find(name);
            return value ? float(value->ToNumber()) : 0;
        };
        return LoadColor(type, {part("r"), part("g"), part("b")});
    }
    throw NotImplementedError(type + " not implemented");
}

std::shared_ptr<EfaLoader> EfaLoader::LoadFaceShape(const ValueMap& properties) {
    auto loader = std::make_shared<EfaLoader>("FaceShape");
    loader->FaceShape = properties;
    // There is no archive behind the name, and this keeps Preload from trying to open one.
    loader->Loaded = true;
    return loader;
}

std::shared_ptr<EfaLoader> EfaLoader::LoadColor(const std::string& jsonType, const Color& color) {
    std::string path;
    // Joins the words with capitals: skin_color becomes SkinColor.
    for (const std::string& word : Split(jsonType, "_", true)) path += ToUpper(word.substr(0, 1)) + word.substr(1);
    auto loader = std::make_shared<EfaLoader>(path);
    // The type needs its namespace here because the member of the same name hides it.
    loader->MaterialCustomizer = std::make_shared<Efa::MaterialCustomizer>();
    loader->MaterialCustomizer->AddColor(jsonType, color);
    loader->Loaded = true;
    return loader;
}

}  // namespace Kovrel::Efa
