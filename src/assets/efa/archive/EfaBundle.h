// One archive of the avatar in memory: her body, a dress, a pose or a lipstick. It holds the character files, decoded
// pictures and definition from which the importer builds her, as often as she wears the piece. Archives are read on the
// pool, several at once; after that a bundle is only read, until it is unloaded.
#pragma once

#include <exception>

#include "assets/efa/archive/AnimLayers.h"
#include "assets/efa/archive/AssetXMLParser.h"

namespace engine {
class AnimationClip;
}
namespace Kovrel::Fob {
class FobLoader;
}

namespace Kovrel::Efa {

class EfaBundle {
public:
    explicit EfaBundle(std::string efaPath) : FilePath(std::move(efaPath)) {}

    const std::string FilePath;  // "3DPackages/Animation/animation.12.efa"
    // What the cache knows about the kind of archive, for the importer.
    bool CanLoadFobs = true;
    bool DefaultTextures = false;
    bool CombineAlpha = true;
    int32_t MinMipLevel = 0;
    int32_t MinTextureRes = 0;

    std::string AssetId;  // "3DPackages:Animation:animation.12.efa"
    std::shared_ptr<AssetXMLParser> AssetDefinition;
    std::vector<std::shared_ptr<Fob::FobLoader>> FobLoaders;
    DecodedTextures DecompressedTextures;
    std::shared_ptr<Efa::MaterialCustomizer> MaterialCustomizer;
    std::vector<engine::OrderedMap<AnimLayers, std::shared_ptr<engine::AnimationClip>>> AnimationClips;
    bool Loaded = false;
    bool Complete = false;  // Loaded, and nothing in the archive was damaged

    // Reads the archive once, and never throws: what stands before a damage is kept, and the log says what was wrong.
    // The callback isn't called; the stream stays open.
    void Preload(engine::Stream& stream, const std::function<void(const std::exception&)>& exceptionCallback = {});
    // Lets go of all that was read, until the next Preload. Imported clips stay.
    void Unload();
    bool HasAnimations() const;
    static std::string GetAssetIdFromPath(std::string_view path);

private:
    void ReadMember(const std::string& name, std::vector<uint8_t> bytes);
};

}  // namespace Kovrel::Efa
