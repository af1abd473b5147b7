// Turns words into placed letters: finds a font for each, lets the shaper join them, and breaks lines. All measures are
// shares of the font size, so a text is shaped once whatever size it is shown at.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "engine/ui/Glyphs.h"

namespace engine {

class Font;

struct Letter {
    const Face* face = nullptr;
    uint32_t glyph = 0;
    uint32_t byte = 0;  // where it begins in the text as shown, without marks
    float advance = 0;
    Vec2 offset{0};
    int color = -1;  // of `colors`
    bool blank = false, breakAfter = false, lineEnd = false;
};

struct TextLine {
    size_t first = 0, count = 0;
    float width = 0;  // without blanks at its end
};

struct TextLines {
    std::string shown;  // without marks
    std::vector<Letter> letters;
    std::vector<Color> colors;
    std::vector<std::shared_ptr<Face>> faces;  // kept while they are used

    // `spacing` is added after each letter.
    static TextLines Shape(const std::string& text, const Font& font, bool markup);
    // Lines of at most that width; a word that is longer is cut.
    std::vector<TextLine> Break(float width, float spacing) const;
    TextLine Measure(size_t first, size_t end, float spacing) const;
    // Ends the line with "…" inside the width.
    void Shorten(TextLine& line, float width, float spacing, const Font& font);
};

}  // namespace engine
