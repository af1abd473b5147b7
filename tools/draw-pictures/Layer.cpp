/*
 * Blends single pixels and blurs a whole layer in place, both on colours multiplied by their
 * alpha.
 */
#include "Layer.h"

#include "engine/base/Common.h"

using namespace engine;

void Lay(Vec4& below, const Vec4& above, Blend blend) {
    // Where the ground is clear, the upper colour stays as it is; only the share over painted
    // ground is mixed. Multiplying 0.5 on an opaque 0.5 gives 0.25.
    Vec3 mixed = Vec3(above) * (blend == Blend::Normal ? 1 : 1 - below.a);
    if (blend == Blend::Multiply) mixed += Vec3(above) * Vec3(below);
    if (blend == Blend::Screen) mixed += Vec3(above) * below.a + Vec3(below) * above.a - Vec3(above) * Vec3(below);
    below = Vec4(mixed + Vec3(below) * (1 - above.a), above.a + below.a * (1 - above.a));
}

// Three passes of a moving average look like a soft lens.
void Blur(Layer& layer, float radius) {
    int reach = std::max(1, int(std::lround(radius * 0.94f)));
    float share = 1 / float(2 * reach + 1);
    if (layer.right <= layer.left) return;
    // Each pass carries colour outwards by the reach, so three need this margin. A radius of 10
    // gives a reach of 9.
    layer.Use(layer.left - 3 * reach, layer.top - 3 * reach, layer.right + 3 * reach, layer.bottom + 3 * reach);
    std::vector<Vec4> line;
    auto pass = [&](Vec4* first, int count, int step) {
        line.resize(size_t(count));
        for (int i = 0; i < count; ++i) line[size_t(i)] = first[ptrdiff_t(i) * step];
        auto at = [&](int i) { return line[size_t(std::clamp(i, 0, count - 1))]; };
        Vec4 sum(0);
        // The window starts without its last pixel, which the loop adds.
        for (int i = -reach; i < reach; ++i) sum += at(i);
        for (int i = 0; i < count; ++i) {
            sum += at(i + reach);
            // Rounding in the running sum could leave values just below zero.
            first[ptrdiff_t(i) * step] = glm::max(sum * share, Vec4(0));
            sum -= at(i - reach);
        }
    };
    for (int round = 0; round < 3; ++round) {
        for (int y = layer.top; y < layer.bottom; ++y) pass(layer.Row(y) + layer.left, layer.right - layer.left, 1);
        for (int x = layer.left; x < layer.right; ++x) {
            pass(layer.Row(layer.top) + x, layer.bottom - layer.top, layer.width);
        }
    }
}
