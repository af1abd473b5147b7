// What things are made of: cloth with its prints, leather, metal, stones. A pattern has the first colour as its ground
// and the second drawn on it.
#pragma once

#include "make-wardrobe/Paint.h"

namespace wardrobe {

struct Fabric {
    std::string print;  // "plain", "denim", "gingham"...
    Rgb one{1}, two{1};
    bool Has(std::initializer_list<std::string_view> names) const {
        return std::find(names.begin(), names.end(), print) != names.end();
    }
};

// `at` runs round the piece and up, in decimetres, so that a print keeps its size; `height` goes from 0 at the hem
// to 1. The alpha says how it shines: from 1 for cotton down to three quarters for metal.
Vec4 Weave(const Fabric& fabric, Vec2 at, float height);
// The mean of several looks close together, so that prints have soft edges.
Vec4 WeaveSoftly(const Fabric& fabric, Vec2 at, float height);
// How far the threads stand out there.
float Thickness(const Fabric& fabric, Vec2 at);

}  // namespace wardrobe
