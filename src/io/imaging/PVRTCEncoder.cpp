#include "io/imaging/PVRTCEncoder.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/gpu/Texture.h"

namespace PVRTCEncoder {
namespace {

using Color = std::array<int, 4>;

// The two colours of a block, as the device reads them: red, green and blue of five bits, alpha of four.
struct Ends {
    Color dark, bright;
    uint32_t packed;
};

// `v` of 0 to 255 with `bits` bits, never brighter (or never darker) than it was.
int Quantise(int v, int bits, bool up) {
    const int top = (1 << bits) - 1;
    return (v * top + (up ? 254 : 0)) / 255;
}
int FiveBits(int v, int bits) {
    return bits == 5 ? v : bits == 4 ? v << 1 | v >> 3 : v << 2 | v >> 1;
}

// Packs one end of a block into 16 bits; the dark end has a bit less of blue, which says how weights are read.
uint32_t PackEnd(const Color& c, bool bright, Color& asRead) {
    const int blueBits = bright ? 5 : 4;
    if (c[3] == 255) {
        const int r = Quantise(c[0], 5, bright), g = Quantise(c[1], 5, bright), b = Quantise(c[2], blueBits, bright);
        asRead = {r, g, FiveBits(b, blueBits), 15};
        return uint32_t(0x8000 | r << 10 | g << 5 | b << (5 - blueBits));
    }
    const int r = Quantise(c[0], 4, bright), g = Quantise(c[1], 4, bright), b = Quantise(c[2], blueBits - 1, bright);
    const int a = std::min(7, Quantise(c[3], 3, bright));
    asRead = {FiveBits(r, 4), FiveBits(g, 4), FiveBits(b, blueBits - 1), a << 1};
    return uint32_t(a << 12 | r << 8 | g << 4 | b << (5 - blueBits));
}

// The ends of the line along which the colours of a block spread most.
Ends FindEnds(const uint8_t* rgba, int width, int x0, int y0) {
    Color low{255, 255, 255, 255}, high{}, sum{};
    auto pixel = [&](int i) { return rgba + (size_t(y0 + i / 4) * size_t(width) + size_t(x0 + i % 4)) * 4; };
    for (int i = 0; i < 16; i++)
        for (size_t c = 0; c < 4; c++) {
            const int v = pixel(i)[c];
            low[c] = std::min(low[c], v), high[c] = std::max(high[c], v), sum[c] += v;
        }
    size_t widest = 0;
    for (size_t c = 1; c < 4; c++)
        if (high[c] - low[c] > high[widest] - low[widest]) widest = c;
    // Channels that fall while the widest one rises change ends.
    for (size_t c = 0; c < 4; c++) {
        int together = 0;
        for (int i = 0; i < 16; i++)
            together += (pixel(i)[c] * 16 - sum[c]) / 16 * (pixel(i)[widest] * 16 - sum[widest]) / 16;
        if (together < 0) std::swap(low[c], high[c]);
    }
    Ends ends;
    ends.packed = PackEnd(low, false, ends.dark) | PackEnd(high, true, ends.bright) << 16;
    return ends;
}

// Blocks lie along a curve that visits each square of 2, 4, 8 ... blocks as a whole.
size_t Place(size_t x, size_t y, size_t columns, size_t rows) {
    size_t place = 0, bit = 0;
    for (; size_t(1) << bit < std::min(columns, rows); bit++)
        place |= (y >> bit & 1) << (2 * bit) | (x >> bit & 1) << (2 * bit + 1);
    return place | (columns > rows ? x : y) >> bit << (2 * bit);
}

}  // namespace

std::vector<uint8_t> EncodeToPVRTC(std::span<const uint8_t> rgba, int32_t width, int32_t height) {
    auto usable = [](int32_t side) { return side >= 8 && (side & (side - 1)) == 0; };
    if (!usable(width) || !usable(height) || rgba.size() / 4 / size_t(width) < size_t(height))
        throw engine::ArgumentError("PVRTC pictures need sides that are powers of two.");
    const int columns = width / 4, rows = height / 4;
    std::vector<Ends> ends;
    ends.reserve(size_t(columns) * size_t(rows));
    for (int y = 0; y < rows; y++)
        for (int x = 0; x < columns; x++) ends.push_back(FindEnds(rgba.data(), width, x * 4, y * 4));

    std::vector<uint8_t> blocks(ends.size() * 8);
    for (int by = 0; by < rows; by++)
        for (int bx = 0; bx < columns; bx++) {
            uint32_t weights = 0;
            for (int i = 0; i < 16; i++) {
                // The device enlarges the two pictures of ends smoothly; each pixel lies between four blocks.
                const int x = bx * 4 + i % 4, y = by * 4 + i / 4, u = (x + 2) & 3, v = (y + 2) & 3;
                const int left = (x + width - 2) / 4 % columns, top = (y + height - 2) / 4 % rows;
                const int right = (left + 1) % columns, bottom = (top + 1) % rows;
                const Ends* corner[4] = {&ends[size_t(top * columns + left)], &ends[size_t(top * columns + right)],
                                         &ends[size_t(bottom * columns + left)],
                                         &ends[size_t(bottom * columns + right)]};
                const int share[4] = {(4 - u) * (4 - v), u * (4 - v), (4 - u) * v, u * v};
                const uint8_t* pixel = &rgba[(size_t(y) * size_t(width) + size_t(x)) * 4];
                int64_t along = 0, length = 0;
                for (size_t c = 0; c < 4; c++) {
                    int dark = 0, bright = 0;
                    for (int k = 0; k < 4; k++)
                        dark += corner[k]->dark[c] * share[k], bright += corner[k]->bright[c] * share[k];
                    auto widen = [&](int s) { return c < 3 ? (s >> 1) + (s >> 6) : s + (s >> 4); };
                    const int from = widen(dark), span = widen(bright) - from;
                    along += span * (pixel[c] - from);
                    length += span * span;
                }
                // The bright end counts 0, 3, 5 or 8 eighths; the bounds lie half-way.
                const int64_t eighths = along * 16;
                const uint32_t weight = eighths < 3 * length    ? 0
                                        : eighths < 8 * length  ? 1
                                        : eighths < 13 * length ? 2
                                                                : 3;
                weights |= (length ? weight : 0) << (2 * i);
            }
            uint8_t* block = &blocks[Place(size_t(bx), size_t(by), size_t(columns), size_t(rows)) * 8];
            const uint64_t bits = uint64_t(ends[size_t(by * columns + bx)].packed) << 32 | weights;
            for (int i = 0; i < 8; i++) block[i] = uint8_t(bits >> (8 * i));
        }
    return blocks;
}

std::shared_ptr<engine::Texture2D> Encode(const engine::Texture2D& src) {
    std::vector<uint8_t> pixels = src.GetPixels32();
    for (size_t i = 3; i < pixels.size(); i += 4) pixels[i] = 255;
    auto texture =
        std::make_shared<engine::Texture2D>(src.Width(), src.Height(), engine::TextureFormat::PVRTC_RGB4, false);
    texture->LoadRawTextureData(EncodeToPVRTC(pixels, src.Width(), src.Height()));
    texture->Apply(false, true);
    texture->name = "PVRTCEncoder Default";
    return texture;
}

}  // namespace PVRTCEncoder
