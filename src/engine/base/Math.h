// Vectors, matrices, rectangles and colours. The world is left-handed: x right, y up, z away from the viewer;
// Euler angles are degrees and turn about z, then x, then y.
#pragma once

#define GLM_FORCE_LEFT_HANDED
#define GLM_FORCE_QUAT_DATA_XYZW
#define GLM_ENABLE_EXPERIMENTAL
#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

namespace engine {

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using IVec2 = glm::ivec2;
using Quat = glm::quat;
using Mat4 = glm::mat4;

struct Color {
    float r = 1, g = 1, b = 1, a = 1;
    Color() = default;
    constexpr Color(float red, float green, float blue, float alpha = 1) : r(red), g(green), b(blue), a(alpha) {}
    static constexpr Color Bytes(int red, int green, int blue, int alpha = 255) {
        return {float(red) / 255, float(green) / 255, float(blue) / 255, float(alpha) / 255};
    }
    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    friend bool operator==(const Color&, const Color&) = default;
    friend Color operator*(const Color& x, const Color& y) { return {x.r * y.r, x.g * y.g, x.b * y.b, x.a * y.a}; }
    static const Color White, Black, Clear;
};
inline const Color Color::White{1, 1, 1, 1}, Color::Black{0, 0, 0, 1}, Color::Clear{0, 0, 0, 0};

// x and y are the lower left corner.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    Vec2 Position() const { return {x, y}; }
    Vec2 Size() const { return {width, height}; }
    Vec2 Center() const { return {x + width / 2, y + height / 2}; }
    float XMax() const { return x + width; }
    float YMax() const { return y + height; }
    bool Contains(Vec2 p) const { return p.x >= x && p.x < XMax() && p.y >= y && p.y < YMax(); }
    Rect Intersect(const Rect& o) const;
    friend bool operator==(const Rect&, const Rect&) = default;
};

struct Bounds {
    Vec3 center{0}, extents{0};
    Vec3 Size() const { return extents * 2.f; }
    Vec3 Min() const { return center - extents; }
    Vec3 Max() const { return center + extents; }
    void Include(Vec3 point);
    void Include(const Bounds& other);
    static Bounds Between(Vec3 min, Vec3 max) { return {(min + max) / 2.f, (max - min) / 2.f}; }
};

Quat FromEuler(Vec3 degrees);
Vec3 ToEuler(const Quat& rotation);
Quat LookRotation(Vec3 forward, Vec3 up = {0, 1, 0});
Mat4 TRS(Vec3 position, const Quat& rotation, Vec3 scale);
Vec3 MultiplyPoint(const Mat4& m, Vec3 point);  // without the projective divide
// The zero vector when its length is at most 1e-5.
Vec3 Normalize(Vec3 v);
// Turns the tangent so that it stands on the normal; both get length 1. A tangent that gives no direction is replaced.
void OrthoNormalize(Vec3& normal, Vec3& tangent);
// Equal but for rounding, as shapes and poses are compared.
bool NearlyEqual(float a, float b);
bool NearlyEqual(Vec3 a, Vec3 b);
bool NearlyEqual(const Quat& a, const Quat& b);
// Halves go to the even neighbour: 2.5 gives 2, 3.5 gives 4.
double RoundHalfToEven(double value);
inline float Clamp01(float v) {
    return v < 0 ? 0 : v > 1 ? 1 : v;
}

}  // namespace engine
