// What the members of an efa archive are, by their names, and the key under which a picture is known: its name without
// the extensions. Materials name their textures by key, so that a device may get another form of the same picture.
#pragma once

#include <span>
#include <string>
#include <string_view>

namespace Kovrel::Fob {

class FileNameExtensionMethods {
public:
    static constexpr std::string_view imageExtensions[] = {".astc", ".pvr", ".png", ".jpg"};
    static constexpr std::string_view subImageExtensions[] = {".etc1", ".etc2"};  // "skin.etc2.pvr"
    static constexpr std::string_view definitionFileExtensions[] = {".fop", ".sip", ".sgp", ".act", ".ita", ".cos"};
    inline static bool StripImageExtension = true;

    static bool HasImageExtension(std::string_view name) { return Has(name, imageExtensions); }
    static bool HasDefinitionFileExtension(std::string_view name) { return Has(name, definitionFileExtensions); }
    // "Tex/Skin.etc2.PVR" gives "Tex/Skin".
    static std::string GetPathWithoutImageExtension(std::string_view name);

private:
    static bool Has(std::string_view name, std::span<const std::string_view> extensions);
};

}  // namespace Kovrel::Fob
