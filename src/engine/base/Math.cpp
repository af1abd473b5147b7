#include "engine/base/Math.h"

#include "engine/base/Common.h"

namespace engine {

Rect Rect::Intersect(const Rect& o) const {
    float left = std::max(x, o.x), bottom = std::max(y, o.y);
    float right = std::min(XMax(), o.XMax()), top = std::min(YMax(), o.YMax());
    return {left, bottom, std::max(0.f, right - left), std::max(0.f, top - bottom)};
}

void Bounds::Include(Vec3 point) {
    *this = Between(glm::min(Min(), point), glm::max(Max(), point));
}
void Bounds::Include(const Bounds& other) {
    *this = Between(glm::min(Min(), other.Min()), glm::max(Max(), other.Max()));
}

Quat FromEuler(Vec3 degrees) {
    Vec3 half = glm::radians(degrees) / 2.f;
    Quat x(std::cos(half.x), std::sin(half.x), 0, 0), y(std::cos(half.y), 0, std::sin(half.y), 0),
        z(std::cos(half.z), 0, 0, std::sin(half.z));
    return y * x * z;
}

Vec3 ToEuler(const Quat& q) {
    glm::mat3 m = glm::mat3_cast(glm::normalize(q));  // m[column][row]
    float sinX = -m[2][1];
    Vec3 angles;
    if (std::abs(sinX) < 0.99999f) {
        angles = {std::asin(sinX), std::atan2(m[2][0], m[2][2]), std::atan2(m[0][1], m[1][1])};
    } else {
        angles = {std::copysign(glm::half_pi<float>(), sinX), std::atan2(-m[0][2], m[0][0]), 0};
    }
    angles = glm::degrees(angles);
    for (int i = 0; i < 3; ++i) {
        if (angles[i] < 0) angles[i] += 360;
    }
    return angles;
}

Quat LookRotation(Vec3 forward, Vec3 up) {
    Vec3 z = Normalize(forward);
    if (z == Vec3(0)) return Quat(1, 0, 0, 0);
    Vec3 x = Normalize(glm::cross(up, z));
    if (x == Vec3(0)) x = Normalize(glm::cross(std::abs(z.y) < 0.9f ? Vec3(0, 1, 0) : Vec3(1, 0, 0), z));
    return glm::normalize(glm::quat_cast(glm::mat3(x, glm::cross(z, x), z)));
}

Mat4 TRS(Vec3 position, const Quat& rotation, Vec3 scale) {
    glm::mat3 m = glm::mat3_cast(rotation);
    return Mat4(Vec4(m[0] * scale.x, 0), Vec4(m[1] * scale.y, 0), Vec4(m[2] * scale.z, 0), Vec4(position, 1));
}
Vec3 MultiplyPoint(const Mat4& m, Vec3 p) {
    return Vec3(m * Vec4(p, 1));
}

Vec3 Normalize(Vec3 v) {
    float length = glm::length(v);
    return length > 1e-5f ? v / length : Vec3(0);
}

void OrthoNormalize(Vec3& normal, Vec3& tangent) {
    normal = Normalize(normal);
    if (normal == Vec3(0)) normal = {0, 0, 1};
    tangent = Normalize(tangent - normal * glm::dot(normal, tangent));
    if (tangent != Vec3(0)) return;
    tangent = Normalize(glm::cross(std::abs(normal.y) < 0.9f ? Vec3(0, 1, 0) : Vec3(1, 0, 0), normal));
}

bool NearlyEqual(float a, float b) {
    constexpr float Smallest = std::numeric_limits<float>::denorm_min();
    return std::abs(b - a) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 8 * Smallest);
}
bool NearlyEqual(Vec3 a, Vec3 b) {
    return glm::dot(a - b, a - b) < 1e-10f;
}
bool NearlyEqual(const Quat& a, const Quat& b) {
    return glm::dot(a, b) > 0.999999f;
}

double RoundHalfToEven(double value) {
    double down = std::floor(value), rest = value - down;
    if (rest != 0.5) return std::floor(value + 0.5);
    return std::fmod(down, 2) == 0 ? down : down + 1;
}

}  // namespace engine
