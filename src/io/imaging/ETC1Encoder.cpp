#include "io/imaging/ETC1Encoder.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/gpu/Texture.h"
#include "io/imaging/Simd.h"

namespace ETC1Encoder {
namespace {

using simd::I16;
using simd::U16;
using simd::U32;
using simd::U64;
using simd::U8;

constexpr int Modifiers[8][2] = {{2, 8}, {5, 17}, {9, 29}, {13, 42}, {18, 60}, {24, 80}, {33, 106}, {47, 183}};

// For each distance of a pixel from its base, the squared error that each of the eight tables leaves. It is cut at 90,
// so that eight of them fit a short number.
struct ErrorTable {
    alignas(16) uint16_t of[256][8];
    constexpr ErrorTable() : of{} {
        for (int distance = 0; distance < 256; distance++)
            for (int t = 0; t < 8; t++) {
                int error = 90;
                for (int m : Modifiers[t]) error = std::min(error, distance < m ? m - distance : distance - m);
                of[distance][t] = uint16_t(error * error);
            }
    }
};
constexpr ErrorTable Errors;

// From which distance on a pixel takes the larger step of a table.
constexpr auto Limits = [] {
    std::array<std::array<uint8_t, 8>, 8> limits{};
    for (size_t t = 0; t < 8; t++) limits[t].fill(uint8_t((Modifiers[t][0] + Modifiers[t][1]) / 2));
    return limits;
}();

// Red + green + blue of each pixel of two rows, column by column: (0,0) (0,1) (1,0) (1,1) ...
U32 Brightness(U32 upper, U32 lower) {
    auto sum = [](U32 row) { return (row & 255) + (row >> 8 & 255) + (row >> 16 & 255); };
    return sum(upper) | sum(lower) << 16;
}

// A block cut into two halves of eight pixels. Each half has a base colour, and a table that says by how much its
// pixels may be brighter or darker. Blocks differ so much that a branch would often be guessed wrong, so there are
// none.
struct Cut {
    I16 colors;     // the first three bytes of the block: both bases
    uint32_t near;  // 2 when the bases are near enough to each other to have five bits a channel, else they have four
    U8 distance;    // of each pixel from its base, as the mean of the channels
    U8 dark;        // 255 for pixels darker than their base
    U16 errors[2];  // that each table leaves in a half
    int rest;       // the other errors in which the two cuts of a block differ

    // `sums` are red, green, blue and 0 of the first half, then of the second; `first` and `second` the brightnesses of
    // the pixels.
    Cut(I16 sums, U32 first, U32 second) {
        auto swapped = [](I16 v) { return __builtin_shufflevector(v, v, 4, 5, 6, 7, 0, 1, 2, 3); };
        const I16 five = simd::MulHigh(sums + 33, simd::Splat16(996)),
                  four = simd::MulHigh(sums + 68, simd::Splat16(482));
        const I16 step = swapped(five) - five;
        near = (simd::Mask(U8(U16(step + 4) > 7)) & 0xff) == 0 ? 2 : 0;
        const I16 isNear = simd::Splat16(-int(near >> 1));
        colors = ((five << 3 | (step & 7)) & isNear) | ((four << 4 | swapped(four)) & ~isNear);

        I16 base = ((five << 3 | five >> 2) & isNear) | (four * 17 & ~isNear);
        base += __builtin_shufflevector(base, base, 1, 0, 3, 2, 5, 4, 7, 6);
        base += __builtin_shufflevector(base, base, 2, 3, 0, 1, 6, 7, 4, 5);
        const I16 one = I16(first) - __builtin_shufflevector(base, base, 0, 1, 2, 3, 0, 1, 2, 3);
        const I16 two = I16(second) - __builtin_shufflevector(base, base, 4, 5, 6, 7, 4, 5, 6, 7);
        const I16 oneDark = one >> 15, twoDark = two >> 15, third = simd::Splat16(21846);
        dark = simd::Pack(oneDark & 255, twoDark & 255);
        distance = simd::Pack(simd::MulHigh((one ^ oneDark) - oneDark + 1, third),
                              simd::MulHigh((two ^ twoDark) - twoDark + 1, third));
        auto errorsOf = [](uint64_t sixteenTimes) {
            return simd::Load<U16>(reinterpret_cast<const uint8_t*>(Errors.of) + (sixteenTimes & 0xff0));
        };
#pragma GCC unroll 2
        for (int half = 0; half < 2; half++) {
            const uint64_t each = U64(distance)[half];
            errors[half] = errorsOf(each << 4);
#pragma GCC unroll 7
            for (int i = 1; i < 8; i++) errors[half] += errorsOf(each >> (8 * i - 4));
        }

        // What the bases catch of the colours, and what they lose with four bits.
        const I16 apart = sums - swapped(sums);
        const int r = apart[0], g = apart[1], b = apart[2];
        rest = 600 - 300 * int(near) - (3 * (r * r + g * g + b * b) - (r + g + b) * (r + g + b)) / 48;
    }
};

void EncodeBlock(const U8 (&rows)[4], uint8_t* block) {
    const I16 topLeft = simd::Low(rows[0]) + simd::Low(rows[1]), topRight = simd::High(rows[0]) + simd::High(rows[1]);
    const I16 lowLeft = simd::Low(rows[2]) + simd::Low(rows[3]), lowRight = simd::High(rows[2]) + simd::High(rows[3]);
    const U32 upper = Brightness(U32(rows[0]), U32(rows[1])), lower = Brightness(U32(rows[2]), U32(rows[3]));
    // Two pixels side by side are added into one, alpha is left out.
    auto colors = [](I16 first, I16 second) {
        const I16 sums = __builtin_shufflevector(first, second, 0, 1, 2, 3, 8, 9, 10, 11) +
                         __builtin_shufflevector(first, second, 4, 5, 6, 7, 12, 13, 14, 15);
        return sums & I16{-1, -1, -1, 0, -1, -1, -1, 0};
    };
    // Left and right, or the upper and the lower two rows.
    const Cut cuts[2] = {
        Cut(colors(topLeft + lowLeft, topRight + lowRight), __builtin_shufflevector(upper, lower, 0, 4, 1, 5),
            __builtin_shufflevector(upper, lower, 2, 6, 3, 7)),
        Cut(colors(topLeft + topRight, lowLeft + lowRight), upper, lower)};

    // The smallest of eight errors for each of the four halves. The last three bits make way for the table's number,
    // and the order is that of signed numbers.
    auto keys = [](U16 errors) { return I16(((errors & 0xfff8) | U16{0, 1, 2, 3, 4, 5, 6, 7}) ^ 0x8000); };
    auto merge = [](I16 a, I16 b) {
        return simd::Min(I16(__builtin_shufflevector(a, b, 0, 8, 1, 9, 2, 10, 3, 11)),
                         I16(__builtin_shufflevector(a, b, 4, 12, 5, 13, 6, 14, 7, 15)));
    };
    I16 least = merge(merge(keys(cuts[0].errors[0]), keys(cuts[1].errors[0])),
                      merge(keys(cuts[0].errors[1]), keys(cuts[1].errors[1])));
    least = simd::Min(least, __builtin_shufflevector(least, least, 4, 5, 6, 7, 0, 1, 2, 3));
    // Now in the order: first half and second half of one cut, then of the other.
    const uint32_t flip = 3 * (least[2] + least[3]) + cuts[1].rest < 3 * (least[0] + least[1]) + cuts[0].rest;
    const Cut& cut = cuts[flip];
    const uint64_t best = U64(least)[0] >> (32 * flip);
    const size_t tables[2] = {best & 7, best >> 16 & 7};

    const uint32_t colorBytes = U32(simd::Pack(cut.colors, cut.colors))[0] & 0xffffff;
    const uint32_t head = colorBytes | uint32_t(tables[0] << 5 | tables[1] << 2 | cut.near | flip) << 24;

    uint64_t limits[2];
    memcpy(&limits[0], Limits[tables[0]].data(), 8);
    memcpy(&limits[1], Limits[tables[1]].data(), 8);
    // One bit for each pixel, column by column; the halves of the second cut come in columns of two.
    const uint32_t indices = simd::Mask(U8(cut.distance > simd::Load<U8>(limits))) | simd::Mask(cut.dark) << 16;
    uint32_t first = indices & 0x00ff00ff, second = indices >> 8 & 0x00ff00ff;
    first = (first | first << 4) & 0x0f0f0f0f, second = (second | second << 4) & 0x0f0f0f0f;
    first = (first | first << 2) & 0x33333333, second = (second | second << 2) & 0x33333333;
    const uint32_t level = first | second << 2, turn = 0 - flip;
    const uint32_t tail = __builtin_bswap32((level & turn) | (indices & ~turn));
    memcpy(block, &head, 4);
    memcpy(block + 4, &tail, 4);
}

// `Alpha` packs the alpha channel as grey.
template <bool Alpha>
void EncodeLevel(const uint8_t* pixels, int32_t width, int32_t height, uint8_t* dest) {
    const size_t stride = size_t(width) * 4;
    for (int32_t y = 0; y < height; y += 4)
        for (int32_t x = 0; x < width; x += 4, dest += 8) {
            U8 rows[4];
            for (int32_t r = 0; r < 4; r++) {
                // Blocks that reach over the edge repeat the last pixel.
                const uint8_t* row = pixels + size_t(std::min(y + r, height - 1)) * stride + size_t(x) * 4;
                if (x + 4 <= width)
                    rows[r] = simd::Load<U8>(row);
                else
                    for (int32_t c = 0; c < 4; c++)
                        memcpy(reinterpret_cast<uint8_t*>(&rows[r]) + c * 4, row + std::min(c, width - 1 - x) * 4, 4);
                if (Alpha) rows[r] = U8((U32(rows[r]) >> 24) * 0x010101);
            }
            EncodeBlock(rows, dest);
        }
}

size_t Blocks(int32_t width, int32_t height) {
    return size_t(engine::LevelBytes(engine::TextureFormat::ETC_RGB4, width, height));
}

template <bool Alpha>
std::vector<uint8_t> EncodeChecked(std::span<const uint8_t> pixels, int32_t width, int32_t height, const char* name) {
    if (width < 1 || height < 1 || pixels.size() / 4 / size_t(width) < size_t(height)) {
        engine::Log::Line(name);
        return {};
    }
    std::vector<uint8_t> blocks(Blocks(width, height));
    EncodeLevel<Alpha>(pixels.data(), width, height, blocks.data());
    return blocks;
}

}  // namespace

std::vector<uint8_t> EncodeETC1(std::span<const uint8_t> pixels, int32_t width, int32_t height) {
    return EncodeChecked<false>(pixels, width, height, "EncodeETC1");
}

std::vector<uint8_t> EncodeETC1Alpha(std::span<const uint8_t> pixels, int32_t width, int32_t height) {
    return EncodeChecked<true>(pixels, width, height, "EncodeETC1Alpha");
}

void EncodeETC1_Inline(const uint8_t* pixels, int32_t width, int32_t height, uint8_t* dest) {
    EncodeLevel<false>(pixels, width, height, dest);
}

std::vector<uint8_t> EncodeBytes(const engine::Texture2D& src) {
    if (!src.IsReadable()) return {};
    std::vector<uint8_t> blocks;
    for (int level = 0; level < src.MipCount(); level++) {
        const std::vector<uint8_t> pixels = src.GetPixels32(level);
        const int32_t width = std::max(1, src.Width() >> level), height = std::max(1, src.Height() >> level);
        const size_t at = blocks.size();
        blocks.resize(at + Blocks(width, height));
        EncodeLevel<false>(pixels.data(), width, height, &blocks[at]);
    }
    return blocks;
}

std::shared_ptr<engine::Texture2D> Encode(const engine::Texture2D& src) {
    const std::vector<uint8_t> blocks = EncodeBytes(src);
    if (blocks.empty()) return nullptr;
    auto texture =
        std::make_shared<engine::Texture2D>(src.Width(), src.Height(), engine::TextureFormat::ETC_RGB4, false);
    texture->LoadRawTextureData(blocks);
    texture->Apply(false, true);
    texture->name = "ETC1Encoder Default";
    return texture;
}

std::vector<uint8_t> HalfScaleETC1(std::span<const uint8_t> etc1Blocks, int32_t width, int32_t height) {
    const size_t columns = size_t(width / 4), rows = size_t(height / 4);
    if (etc1Blocks.size() < columns * rows * 8)
        throw engine::ArgumentError("There are fewer blocks than the size says.");
    std::vector<uint8_t> half;
    for (size_t row = 0; row < rows; row += 2)
        for (size_t column = 0; column < columns; column += 2) {
            const uint8_t* block = &etc1Blocks[(row * columns + column) * 8];
            half.insert(half.end(), block, block + 8);
        }
    return half;
}

}  // namespace ETC1Encoder
