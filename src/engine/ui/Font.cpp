/*
 * Opens the files of a typeface in their given order and keeps fonts in one table by name. A bold
 * sister is kept as a name and looked up at each call, so it may be added after the font that
 * refers to it.
 */
#include "engine/ui/Font.h"

#include "engine/base/Common.h"
#include "engine/base/Log.h"
#include "engine/base/OrderedMap.h"
#include "engine/ui/Glyphs.h"

namespace engine {

static OrderedMap<std::string, std::shared_ptr<Font>>& Known() {
    static OrderedMap<std::string, std::shared_ptr<Font>> fonts;
    return fonts;
}

Font::Font(std::string fontName, const std::vector<std::string>& files, std::string boldName)
    : Asset(std::move(fontName)), boldName_(std::move(boldName)) {
    // A file that doesn't open is skipped, so the next one may become the first face, which sets
    // the line height.
    for (const std::string& file : files) {
        if (auto face = Face::Open(file)) faces_.push_back(std::move(face));
    }
    if (faces_.empty()) {
        Log::Error("The font '" + name + "' has no file on this device; its texts stay empty.");
        return;
    }
    // Lines are as far apart as the first face wants them, whoever stands in for a letter.
    const FT_Face outlines = faces_[0]->outlines;
    // Font units become shares of the size: 1069 of 1000 units give 1.069. FreeType counts a
    // descender below the baseline as negative, hence the turned sign.
    float em = float(outlines->units_per_EM);
    ascent_ = float(outlines->ascender) / em;
    descent_ = -float(outlines->descender) / em;
}

std::shared_ptr<Font> Font::ByName(std::string_view name) {
    auto* found = Known().Find(name);
    return found ? *found : nullptr;
}
void Font::Add(std::shared_ptr<Font> font) {
    std::string name = font->name;
    Known().Set(name, std::move(font));
}
std::shared_ptr<Font> Font::Bold() const {
    auto bold = boldName_.empty() ? nullptr : ByName(boldName_);
    return bold ? bold : std::const_pointer_cast<Font>(std::static_pointer_cast<const Font>(shared_from_this()));
}

}  // namespace engine
