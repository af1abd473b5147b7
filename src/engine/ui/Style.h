// The game's look in one file, content/style/style.xml: colours, text styles, fonts, spacings, sprites and sounds, each
// named once and used by name everywhere, so that a designer changes a thing in one place.
#pragma once

#include "engine/base/Types.h"

namespace engine {

struct TextStyle {
    std::string font;
    float size = 32, lineSpacing = 1, letterSpacing = 0;
    Color color;
};

class Style {
public:
    // Reads the style sheet and the atlases that it names. Throws FormatError with file, line and reason.
    static void Load(const std::string& path);

    // Names that nobody gave get a loud pink, none, 0 or "", and one line in the log.
    static Color GetColor(std::string_view name);
    static const TextStyle* FindText(std::string_view name);
    static float Number(std::string_view name);       // spacings and radii
    static std::string Sound(std::string_view name);  // the file
};

}  // namespace engine
