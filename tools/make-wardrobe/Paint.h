// Pictures that are painted by place: each texel knows where on her it lies, so that a print keeps its size, a seam
// doesn't show and make-up sits where the face has its features.
#pragma once

#include "engine/gpu/PictureFiles.h"
#include "make-wardrobe/Woman.h"

namespace wardrobe {

using engine::Picture;
using Rgb = Vec3;  // as it is seen, 0..1

struct Texel {
    Vec3 point, normal;  // as in the shape
    Vec2 uv;
};
// Rows from the bottom. Texels without a place take the colour of their neighbours.
Picture Paint(const Shape& shape, int width, int height, const std::function<Vec4(const Texel&)>& color);
// The colour at a place, between texels too; it repeats.
Vec4 Sample(const Picture& picture, Vec2 uv);

// Soft noise, 0..1 with a mean of a half; one bump for each unit.
float Noise(Vec3 at);
float Noise(Vec3 at, int octaves);
// Always the same for the same numbers, 0..1.
float Chance(int a, int b = 0, int c = 0);

Rgb FromHex(const std::string& hex);
inline float Grey(Rgb color) {
    return glm::dot(color, Rgb(.3f, .59f, .11f));
}
inline Vec4 Opaque(Rgb color) {
    return Vec4(glm::clamp(color, Rgb(0), Rgb(1)), 1);
}

}  // namespace wardrobe
