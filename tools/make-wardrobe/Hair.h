// Hair that is grown for her: a few lines span a smooth surface over head and shoulders, and each lock is a strip of
// that surface, so that layers never cut through each other. Short hair and curls are single strips on their own ways.
#pragma once

#include "make-wardrobe/Fabric.h"

namespace wardrobe {

struct HairStyle {
    enum Kind { Loose, Tail, Plait, Updo, Crop, Afro } kind = Loose;
    float front = 0, side = 0, nape = 0;  // how far below the eyes it ends, in millimetres; 0 leaves it long
    float wave = 0;                       // how far locks swing, in millimetres
    float turnIn = 0;                     // at the tips
    float curl = 0;                       // how wide single locks wind
    enum Fringe { None, Curtain, Full } fringe = None;
    std::optional<Rgb> ribbon = {};  // from ear to ear
    struct Short {
        float top, sides, nape, fringe;  // lengths in millimetres
        float body;                      // how far it stands off
        float sweep;                     // from combed forward to combed to her right
        float tousled;
    } cut{};
};
// None for what isn't hair.
const HairStyle* FindHairStyle(const std::string& source);

// `tones` say how bright each point is, before the light that reaches it, and the tone of its lock.
Shape GrowHair(const Woman& her, const HairStyle& style);
Picture PaintHair(Rgb color, const HairStyle& style);

}  // namespace wardrobe
