/*
 * Works on rectangles, meshes and colours. The mesh steps take a copy of the points or normals,
 * change it and hand it back, since editing the copy alone would leave the mesh as it was. Where
 * points move, the bounds are worked out again afterwards.
 */
#include "core/util/ShapeExtensions.h"

#include "core/util/Random.h"

using namespace engine;

namespace CoreExtensions {

bool RectExtensions::Intersects(const Rect& rect, const Rect& other) {
    // Touching edges count: a rectangle that ends at x = 2 meets one that starts there.
    return rect.XMax() >= other.x && rect.x <= other.XMax() && rect.YMax() >= other.y && rect.y <= other.YMax();
}
std::array<Vec3, 4> RectExtensions::Vertices(const Rect& rect, float grow) {
    // `grow` is added on every side, so a width of 4 with a grow of 1 becomes 6; a negative value
    // shrinks.
    float left = rect.x - grow, right = rect.XMax() + grow, low = rect.y - grow, high = rect.YMax() + grow;
    return {Vec3(left, low, 0), Vec3(left, high, 0), Vec3(right, high, 0), Vec3(right, low, 0)};
}

void MeshExtensions::Scale(Mesh& mesh, Vec3 scale) {
    auto points = mesh.Vertices();
    for (Vec3& point : points) point *= scale;
    mesh.SetVertices(std::move(points));
    mesh.RecalculateBounds();
}
void MeshExtensions::Deform(Mesh& mesh, float scale) {
    auto points = mesh.Vertices(), normals = mesh.Normals();
    // Stops at the shorter list, as a mesh may have fewer normals than points. Each point draws
    // its own share of `scale`, so equal points with separate entries can drift apart.
    for (size_t i = 0; i < std::min(points.size(), normals.size()); ++i)
        points[i] += normals[i] * Random::Value() * scale;
    mesh.SetVertices(std::move(points));
    mesh.RecalculateBounds();
}
void MeshExtensions::FlipNormals(Mesh& mesh) {
    auto normals = mesh.Normals();
    for (Vec3& normal : normals) normal = -normal;
    mesh.SetNormals(std::move(normals));
}

Color HSV::ToRGB() const {
    if (S == 0) return {Clamp01(V), Clamp01(V), Clamp01(V)};
    if (V == 0) return Color::Black;
    // Hue runs from 0 to 1 over six sectors, and `f` is the place within one. A hue of 0.5 with S
    // and V at 1 gives sector 3 and f = 0, so p = 0, q = 1 and the colour is (0, 1, 1).
    float sector = std::floor(H * 6), f = H * 6 - sector;
    float p = V * (1 - S), q = V * (1 - S * f), t = V * (1 - S * (1 - f));
    Vec3 rgb{0};
    switch (int(sector)) {
        case 0:
        // A hue of exactly 1 lands here with f = 0 and gives the same red as 0.
        case 6:
            rgb = {V, t, p};
            break;
        case 1:
            rgb = {q, V, p};
            break;
        case 2:
            rgb = {p, V, t};
            break;
        case 3:
            rgb = {p, q, V};
            break;
        case 4:
            rgb = {t, p, V};
            break;
        case 5:
        // A hue slightly below 0 wraps round: -0.1 gives sector -1 and f = 0.4, as 0.9 does in
        // sector 5. Hues further out match no case and stay black.
        case -1:
            rgb = {V, p, q};
            break;
    }
    return {Clamp01(rgb.r), Clamp01(rgb.g), Clamp01(rgb.b), Clamp01(A)};
}

}  // namespace CoreExtensions
