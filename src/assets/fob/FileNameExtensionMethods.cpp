/*
 * Compares the end of a name, from its last dot on, with lists of extensions regardless of case,
 * and cuts picture extensions off.
 */
#include "assets/fob/FileNameExtensionMethods.h"

#include "engine/base/Common.h"
#include "engine/base/Text.h"

namespace Kovrel::Fob {

static std::string_view ExtensionOf(std::string_view name) {
    // Without a dot rfind gives npos, which min turns into the size, so the extension is empty.
    return name.substr(std::min(name.size(), name.rfind('.')));
}

bool FileNameExtensionMethods::Has(std::string_view name, std::span<const std::string_view> extensions) {
    std::string_view own = ExtensionOf(name);
    return std::any_of(extensions.begin(), extensions.end(),
                       [&](std::string_view one) { return engine::EqualsIgnoreCase(own, one); });
}

std::string FileNameExtensionMethods::GetPathWithoutImageExtension(std::string_view name) {
    if (StripImageExtension) {
        if (Has(name, imageExtensions)) name.remove_suffix(ExtensionOf(name).size());
        // Has to come second: in "skin.etc2.pvr" the ".etc2" is last only once ".pvr" is gone.
        if (Has(name, subImageExtensions)) name.remove_suffix(ExtensionOf(name).size());
    }
    return std::string(name);
}

}  // namespace Kovrel::Fob
