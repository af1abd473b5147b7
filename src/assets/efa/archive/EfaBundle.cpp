#include "assets/efa/archive/EfaBundle.h"

#include "assets/fob/FileNameExtensionMethods.h"
#include "assets/fob/FobLoader.h"
#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "io/compression/ZipStreamReader.h"
#include "io/imaging/TextureDecoder.h"

using Kovrel::Fob::FileNameExtensionMethods;

namespace Kovrel::Efa {

std::string EfaBundle::GetAssetIdFromPath(std::string_view path) {
    return engine::Replace(engine::Replace(path, "/", ":"), "\\", ":");
}

bool EfaBundle::HasAnimations() const {
    return std::any_of(FobLoaders.begin(), FobLoaders.end(), [](auto& fob) { return fob->isAnimation(); });
}

void EfaBundle::Preload(engine::Stream& stream, const std::function<void(const std::exception&)>&) {
    if (Loaded) return;
    AssetId = GetAssetIdFromPath(FilePath);
    try {
        ZipStreamReader zip(stream);
        while (zip.Next()) {
            const std::string& name = zip.Name();
            if (name.ends_with(".fob") || FileNameExtensionMethods::HasImageExtension(name) ||
                FileNameExtensionMethods::HasDefinitionFileExtension(name)) {
                ReadMember(name, zip.Read());
            }
        }
        Complete = true;
    } catch (const std::exception& e) {
        engine::Log::Error(std::string("Exception happened FOB parser:") + e.what() + ":" + FilePath);
    }
    Loaded = true;
}

void EfaBundle::Unload() {
    AssetDefinition = nullptr;
    FobLoaders.clear();
    DecompressedTextures.clear();
    MaterialCustomizer = nullptr;
    Loaded = Complete = false;
}

void EfaBundle::ReadMember(const std::string& name, std::vector<uint8_t> bytes) {
    auto stream = std::make_shared<engine::MemoryStream>(std::move(bytes));
    if (name.ends_with(".fob")) {
        auto fob = std::make_shared<Fob::FobLoader>();
        fob->Filename = name;
        fob->Parse(*stream);
        FobLoaders.push_back(fob);
    } else if (FileNameExtensionMethods::HasImageExtension(name)) {
        const std::string key = FileNameExtensionMethods::GetPathWithoutImageExtension(name);
        if (DecompressedTextures.Contains(key)) return;  // the same picture in another form
        auto decoder = TextureDecoder::Create(stream);
        decoder->Decode(stream, nullptr);
        if (CombineAlpha) decoder->CombineAlphaIfPossible();
        decoder->Filestream = nullptr;  // the pixels are enough
        DecompressedTextures.Add(key, decoder);
    } else {
        auto definition = std::make_shared<AssetXMLParser>();
        if (!definition->Parse(*stream)) engine::Log::Warning(FilePath + ": " + definition->ErrorStr());
        MaterialCustomizer = definition->MaterialCustomizer;
        MaterialCustomizer->AssetId = AssetId;
        AssetDefinition = definition;
    }
}

}  // namespace Kovrel::Efa
