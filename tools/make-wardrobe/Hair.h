// Hair that is grown for her: a few guides span a smooth surface over head and shoulders, and each lock is a strip of
// that surface, so that layers never cut through each other.
#pragma once

#include "make-wardrobe/Fabric.h"

namespace wardrobe {

struct HairStyle {
    float front, side, nape;  // how far below the eyes it ends, in millimetres; 0 leaves it long
    float wave;               // how far locks swing, in millimetres
    float turnIn;             // at the tips
};
// None for hair that comes from the data package.
const HairStyle* FindHairStyle(const std::string& source);

Shape GrowHair(const Woman& her, const HairStyle& style);
Picture PaintHair(Rgb color, const HairStyle& style);

}  // namespace wardrobe
