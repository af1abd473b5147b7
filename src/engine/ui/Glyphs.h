// The letters that are on the screen, drawn once for each size and kept in one texture that all texts share.
#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H
#include <hb.h>

#include <memory>

#include "engine/gpu/Texture.h"

namespace engine {

// One opened font file.
struct Face {
    ~Face();
    FT_Face outlines = nullptr;
    hb_font_t* shaper = nullptr;
    float unitsPerEm = 1000;
    uint32_t id = 0;
    bool Has(char32_t letter) const { return FT_Get_Char_Index(outlines, letter) != 0; }
    // "NotoSans-Regular.ttf", or with one of several faces in a file "NotoSansCJK-Regular.ttc#Noto Sans CJK TC".
    static std::shared_ptr<Face> Open(const std::string& name);
};

class Glyphs {
public:
    struct Place {
        Rect uv;
        Vec2 corner{0}, size{0};  // pixels from the pen to the lower left corner; no size for blanks
    };
    // `size` in pixels; `phase` is how many quarters of a pixel the pen stands to the right of a whole one.
    static const Place& Find(const Face& face, uint32_t glyph, float size, int phase);
    static const std::shared_ptr<Texture2D>& Sheet();
    // Grows when the sheet was full and begun anew: what was painted with it before must be painted again.
    static uint32_t Generation();
};

}  // namespace engine
