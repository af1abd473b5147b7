/*
 * Rasterises a shape's triangles in the flat space of its uvs and asks a callback for the colour
 * of each texel, handing it the point and normal that belong there. Colours then spread outwards
 * over texels that no triangle reached. The other functions serve such callbacks: a lookup between
 * the texels of a finished picture, hashed numbers, soft noise built on them and a reader of hex
 * colours. Nothing is kept between calls.
 */
#include "make-wardrobe/Paint.h"

#include <charconv>

using namespace engine;

namespace wardrobe {

Picture Paint(const Shape& shape, int width, int height, const std::function<Vec4(const Texel&)>& color) {
    Picture picture{width, height, std::vector<uint8_t>(size_t(width) * size_t(height) * 4)};
    // 0 is untouched, 1 was painted from just outside a triangle or filled from a neighbour, 2
    // lies inside a triangle, 3 was filled in the present round.
    std::vector<uint8_t> known(size_t(width) * size_t(height));
    const Vec2 size(width, height);
    for (size_t t = 0; t + 2 < shape.triangles.size(); t += 3) {
        const size_t corner[] = {size_t(shape.triangles[t]), size_t(shape.triangles[t + 1]),
                                 size_t(shape.triangles[t + 2])};
        Vec2 at[3];
        // Whole numbers are the middles of texels: with a width of 4, a u of .5 lies at 1.5,
        // halfway between texels 1 and 2.
        for (int c = 0; c < 3; ++c) at[c] = shape.uvs[corner[c]] * size - .5f;
        const Vec2 a = at[1] - at[0], b = at[2] - at[0];
        const float area = a.x * b.y - a.y * b.x;
        if (std::abs(area) < 1e-6f) continue;
        const Vec2 low = glm::min(glm::min(at[0], at[1]), at[2]), high = glm::max(glm::max(at[0], at[1]), at[2]);
        // A little over the edge, so that no gap stays between neighbours.
        constexpr float Over = .7f;
        for (int y = std::max(0, int(std::ceil(low.y - Over))); y <= std::min(height - 1, int(high.y + Over)); ++y) {
            for (int x = std::max(0, int(std::ceil(low.x - Over))); x <= std::min(width - 1, int(high.x + Over)); ++x) {
                const Vec2 p = Vec2(x, y) - at[0];
                // The area keeps its sign, so the shares come out right for either winding.
                Vec3 share(0, (p.x * b.y - p.y * b.x) / area, (a.x * p.y - a.y * p.x) / area);
                share.x = 1 - share.y - share.z;
                const bool inside = share.x >= 0 && share.y >= 0 && share.z >= 0;
                const size_t index = size_t(y) * size_t(width) + size_t(x);
                // The first triangle that holds a texel keeps it. One that merely passes nearby
                // takes untouched texels, and a later one that holds them paints over it.
                if (known[index] == 2 || (!inside && known[index])) continue;
                if (!inside) {
                    // Negative shares are cut off and the rest scaled to a sum of 1, which gives a
                    // point on the triangle's edge; off is the way to it in texels.
                    const Vec3 held = glm::max(share, Vec3(0));
                    const Vec3 near = held / (held.x + held.y + held.z);
                    const Vec2 off = (near.y - share.y) * a + (near.z - share.z) * b;
                    if (glm::dot(off, off) > Over * Over) continue;
                    share = near;
                }
                Texel texel{Vec3(0), Vec3(0), (Vec2(x, y) + .5f) / size};
                for (int c = 0; c < 3; ++c) {
                    texel.point += share[c] * shape.points[corner[c]];
                    texel.normal += share[c] * shape.normals[corner[c]];
                }
                const Vec4 value = glm::clamp(color(texel), Vec4(0), Vec4(1)) * 255.f + .5f;
                for (int c = 0; c < 4; ++c) picture.rgba[index * 4 + size_t(c)] = uint8_t(value[c]);
                known[index] = inside ? 2 : 1;
            }
        }
    }
    // Smaller copies and soft edges look beyond the border.
    std::vector<size_t> edge;
    for (int round = 0; round < 12; ++round) {
        edge.clear();
        for (int y = 0; y < height; ++y) {
            for (int x = 0; x < width; ++x) {
                const size_t index = size_t(y) * size_t(width) + size_t(x);
                if (known[index]) continue;
                const size_t near[] = {x > 0 ? index - 1 : index, x + 1 < width ? index + 1 : index,
                                       y > 0 ? index - size_t(width) : index,
                                       y + 1 < height ? index + size_t(width) : index};
                for (size_t from : near) {
                    // A 3 doesn't count as a source until the next round. Otherwise one colour
                    // would run along a whole row in a single round, as the scan goes the same
                    // way.
                    if (!known[from] || known[from] == 3) continue;
                    memcpy(&picture.rgba[index * 4], &picture.rgba[from * 4], 4);
                    known[index] = 3;
                    edge.push_back(index);
                    break;
                }
            }
        }
        for (size_t index : edge) known[index] = 1;
        if (edge.empty()) break;
    }
    return picture;
}

Vec4 Sample(const Picture& picture, Vec2 uv) {
    const Vec2 at = uv * Vec2(picture.width, picture.height) - .5f, low = glm::floor(at), part = at - low;
    auto texel = [&](int dx, int dy) {
        // The remainder of a negative number is negative, hence the second step: -1 in a width of
        // 4 becomes 3.
        const int x = ((int(low.x) + dx) % picture.width + picture.width) % picture.width;
        const int y = ((int(low.y) + dy) % picture.height + picture.height) % picture.height;
        const uint8_t* p = &picture.rgba[size_t(y * picture.width + x) * 4];
        return Vec4(p[0], p[1], p[2], p[3]) / 255.f;
    };
    return glm::mix(glm::mix(texel(0, 0), texel(1, 0), part.x), glm::mix(texel(0, 1), texel(1, 1), part.x), part.y);
}

float Chance(int a, int b, int c) {
    uint32_t h = uint32_t(a) * 0x9E3779B1u ^ uint32_t(b) * 0x85EBCA77u ^ uint32_t(c) * 0xC2B2AE3Du;
    h ^= h >> 15;
    h *= 0x2C1B3C6Du;
    h ^= h >> 12;
    h *= 0x297A2D39u;
    h ^= h >> 15;
    // 24 bits fit a float exactly, so the result stays below 1.
    return float(h >> 8) / float(1 << 24);
}

float Noise(Vec3 at) {
    // The weight s is flat at whole numbers, so neighbouring cells join without a crease.
    const Vec3 low = glm::floor(at), t = at - low, s = t * t * (3.f - 2.f * t);
    const int x = int(low.x), y = int(low.y), z = int(low.z);
    auto row = [&](int dy, int dz) {
        const float a = Chance(x, y + dy, z + dz), b = Chance(x + 1, y + dy, z + dz);
        return a + (b - a) * s.x;
    };
    const float near = glm::mix(row(0, 0), row(1, 0), s.y), far = glm::mix(row(0, 1), row(1, 1), s.y);
    return glm::mix(near, far, s.z);
}

float Noise(Vec3 at, int octaves) {
    float sum = 0, whole = 0, share = 1;
    // Three octaves weigh 1, .5 and .25, and the sum is divided by 1.75. At least one is needed,
    // or it would be 0 / 0.
    for (int i = 0; i < octaves; ++i, share *= .5f, at = at * 2.03f + 17.f) {
        sum += share * Noise(at);
        whole += share;
    }
    return sum / whole;
}

Rgb FromHex(const std::string& hex) {
    // Stays white when the text doesn't begin with a hex digit, as with a leading "#".
    uint32_t value = 0xFFFFFF;
    std::from_chars(hex.data(), hex.data() + hex.size(), value, 16);
    return Rgb(float(value >> 16 & 255), float(value >> 8 & 255), float(value & 255)) / 255.f;
}

}  // namespace wardrobe
