// Small steps with rectangles, meshes and colours.
#pragma once

#include <array>

#include "engine/gpu/Mesh.h"

namespace CoreExtensions {

struct RectExtensions {
    using Rect = engine::Rect;
    static bool Intersects(const Rect& rect, const Rect& other);  // touching edges count
    template <class Rects>
    static bool Intersects(const Rect& rect, const Rects& rects) {
        return std::any_of(std::begin(rects), std::end(rects), [&](const Rect& one) { return Intersects(rect, one); });
    }
    // Clockwise from the lower left, `grow` further out.
    static std::array<engine::Vec3, 4> Vertices(const Rect& rect, float grow);
};

struct MeshExtensions {
    static void Scale(engine::Mesh& mesh, float factor) { Scale(mesh, engine::Vec3(factor)); }
    static void Scale(engine::Mesh& mesh, engine::Vec3 scale);
    static void Deform(engine::Mesh& mesh, float scale);  // each point outwards by chance
    static void FlipNormals(engine::Mesh& mesh);
};

// A colour by hue, saturation and value, all from 0 to 1.
struct HSV {
    float H, S, V, A;
    HSV(float h, float s, float v, float a = 1) : H(h), S(s), V(v), A(a) {}
    engine::Color ToRGB() const;  // greys are always opaque
};

}  // namespace CoreExtensions
