/*
 * Turns ETC1 blocks into EAC alpha blocks and back, eight bytes at a time. On the way to alpha, a
 * block's values and their counts go to EncodeAlpha, which picks a table from them and only then
 * asks a callback for the sixteen pixels. The way back decodes alpha into all channels of a small
 * grey picture and leaves the packing to ETC1Encoder. TranscodeCombine and TranscodeSplit do this
 * for whole pictures, whose 16-byte blocks hold alpha first and colour second.
 */
#include "io/imaging/ETCTranscoder.h"

#include <bit>

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/gpu/BlockDecoder.h"
#include "io/imaging/ETC1Encoder.h"
#include "io/imaging/Simd.h"

namespace ETCTranscoder {
namespace {

using simd::I16;
using simd::U16;
using simd::U64;
using simd::U8;

// The alpha modifiers, one row for each index and one column for each of the sixteen tables: all tables are tried at
// once.
alignas(16) constexpr int16_t AlphaModifiers[8][16] = {
    {-3, -3, -2, -2, -3, -3, -4, -3, -2, -2, -2, -2, -3, -1, -4, -3},
    {-6, -7, -5, -4, -6, -7, -7, -5, -6, -5, -4, -5, -4, -2, -6, -5},
    {-9, -10, -8, -6, -8, -9, -8, -8, -8, -8, -8, -7, -7, -3, -8, -7},
    {-15, -13, -13, -13, -12, -11, -11, -11, -10, -10, -10, -10, -10, -10, -9, -9},
    {2, 2, 1, 1, 2, 2, 3, 2, 1, 1, 1, 1, 2, 0, 3, 2},
    {5, 6, 4, 3, 5, 6, 6, 4, 5, 4, 3, 4, 3, 1, 5, 4},
    {8, 9, 7, 5, 7, 8, 7, 7, 7, 7, 7, 6, 6, 2, 7, 6},
    {14, 12, 12, 12, 11, 10, 10, 10, 9, 9, 9, 9, 9, 9, 8, 8}};

// By how much a table's reach must be multiplied to span a range of 1, in 65536ths.
struct Reach {
    // Table 0 reaches from -15 to 14, so its entry is 65791 / 30 = 2193. A range of 255 gives 255
    // * 2193 / 65536 = 8, and the 1 added in EncodeAlpha makes 9, enough for 9 * 29 = 261. The
    // narrowest tables come to 15, which still fits the four bits of the multiplier.
    alignas(16) int16_t of[16];
    constexpr Reach() : of{} {
        for (int t = 0; t < 16; t++) of[t] = int16_t(65791 / (AlphaModifiers[7][t] - AlphaModifiers[3][t] + 1));
    }
};
constexpr Reach AlphaRange;

constexpr uint8_t OpaqueBlock[8] = {255}, TransparentBlock[8] = {};

// Different alpha values of a block and how often each occurs.
struct Counted {
    // A value may occur twice or have a count of 0, but the counts must add up to 16, because
    // EncodeAlpha divides by 16 for the mean.
    uint8_t value[16];
    uint8_t count[16];
    int size;
};

// Writes the block whose error is smallest; of equal tables the first. `columns` gives the sixteen pixels column by
// column; blocks that turn out to be solid never ask for them.
template <class Columns>
void EncodeAlpha(const Counted& values, Columns&& columns, uint8_t* block) {
    int sum = 0, min = 255, max = 0;
    for (int i = 0; i < values.size; i++) {
        const int v = values.value[i], absent = values.count[i] ? 0 : 255;
        sum += v * values.count[i];
        min = std::min(min, v | absent);
        max = std::max(max, v & ~absent);
    }
    // Fifteen pixels of 255 and one of 191 add up to 4016, a mean of 251, and the odd pixel is
    // lost; with 190 the mean is 250 and the block is encoded in full.
    if (sum / 16 > 250) return void(memcpy(block, OpaqueBlock, 8));
    if (sum / 16 < 10) return void(memcpy(block, TransparentBlock, 8));
    const int base = min + (max - min) / 2;

    U8 candidates[8];
    const I16 range = simd::Splat16(max - min), wideBase = simd::Splat16(base);
    const I16 multiplier[2] = {simd::MulHigh(range, simd::Load<I16>(AlphaRange.of)) + 1,
                               simd::MulHigh(range, simd::Load<I16>(AlphaRange.of + 8)) + 1};
    for (int i = 0; i < 8; i++)
        candidates[i] = simd::Pack(wideBase + multiplier[0] * simd::Load<I16>(AlphaModifiers[i]),
                                   wideBase + multiplier[1] * simd::Load<I16>(AlphaModifiers[i] + 8));

    // No pixel is further than 52 from the nearest candidate, so that sixteen squares fit a short number.
    U16 sums[2] = {};
    for (int v = 0; v < values.size; v++) {
        const U8 value = simd::Splat8(values.value[v]);
        U8 error = simd::AbsDiff(value, candidates[0]);
        for (int i = 1; i < 8; i++) error = simd::Min(error, simd::AbsDiff(value, candidates[i]));
        const U16 low = U16(simd::Low(error)), high = U16(simd::High(error)), count = U16{} + values.count[v];
        sums[0] += low * low * count;
        sums[1] += high * high * count;
    }
    // The largest sum, 16 * 52 * 52 = 43264, is beyond 32767 and would count as negative in a
    // signed comparison. Flipping the top bit makes it 10496 and makes 0 into -32768, which keeps
    // the order.
    const I16 errors[2] = {I16(sums[0] ^ 0x8000), I16(sums[1] ^ 0x8000)};  // in the order of signed numbers
    // Swapping halves, pairs and neighbours spreads the minimum of all sixteen tables to every
    // lane, so the comparison below marks at least one table.
    I16 least = simd::Min(errors[0], errors[1]);
    least = simd::Min(least, __builtin_shufflevector(least, least, 4, 5, 6, 7, 0, 1, 2, 3));
    least = simd::Min(least, __builtin_shufflevector(least, least, 2, 3, 0, 1, 6, 7, 4, 5));
    least = simd::Min(least, __builtin_shufflevector(least, least, 1, 0, 3, 2, 5, 4, 7, 6));
    const U8 best = simd::Pack(I16(errors[0] == least) & 255, I16(errors[1] == least) & 255);
    const int table = std::countr_zero(simd::Mask(best));

    const U8 pixels = columns();
    U8 error = simd::Splat8(255), index{};
    for (int i = 0; i < 8; i++) {
        const U8 next = simd::Min(error, simd::AbsDiff(pixels, simd::Splat8(candidates[i][table])));
        const U8 same = U8(next == error);
        index = (index & same) | (simd::Splat8(uint8_t(i)) & ~same);
        error = next;
    }
    // A pixel that is 255 away from everything doesn't exist, so every index was set.
    uint64_t bits = uint64_t(base) << 56 | uint64_t(uint16_t(multiplier[table / 8][table % 8]) << 4 | table) << 48;
    // The first pixel takes bits 45 to 47 and the last one bits 0 to 2; the next loop stores the
    // highest byte first.
    for (int i = 0; i < 16; i++) bits |= uint64_t(index[i]) << (45 - 3 * i);
    for (int i = 0; i < 8; i++) block[i] = uint8_t(bits >> (56 - 8 * i));
}

// By how much the pixels of an ETC1 block may differ from their base, by the two bits of each pixel.
constexpr int16_t GreenModifiers[8][4] = {{2, 8, -2, -8},       {5, 17, -5, -17},    {9, 29, -9, -29},
                                          {13, 42, -13, -42},   {18, 60, -18, -60},  {24, 80, -24, -80},
                                          {33, 106, -33, -106}, {47, 183, -47, -183}};

// 255 for each bit that is set, the lowest first.
U8 Spread(uint32_t bits) {
    const U8 places = {1, 2, 4, 8, 16, 32, 64, 128, 1, 2, 4, 8, 16, 32, 64, 128};
    // Lanes 0 to 7 get copies of the low byte and lanes 8 to 15 of the high byte, and each lane
    // tests its own bit: 0x0102 sets lanes 1 and 8. `bits` must not exceed 16 bits.
    const U64 bytes = U64{bits & 255, bits >> 8} * 0x0101010101010101;
    return U8((U8(bytes) & places) == places);
}

}  // namespace

void EncodeA8_R11_Inline(const uint8_t alpha8[16], uint8_t block[8]) {
    Counted values;
    values.size = 16;
    memcpy(values.value, alpha8, 16);
    memset(values.count, 1, 16);
    const U8 rows = simd::Load<U8>(alpha8);
    // EAC stores its indices down the columns, so the value at place 4, the start of the second
    // row, becomes the second pixel.
    auto columns = [&] {
        return __builtin_shufflevector(rows, rows, 0, 4, 8, 12, 1, 5, 9, 13, 2, 6, 10, 14, 3, 7, 11, 15);
    };
    EncodeAlpha(values, columns, block);
}

void ETCTranscodeBlockETC1_R11EAC_Inline(uint8_t block[8]) {
    const int green = block[1];
    int base[2] = {(green >> 4) * 17, (green & 15) * 17};
    if (block[3] & 2) {
        // Differential mode has five bits for the first base and a signed step of three bits to
        // the second. For 0x86 that is 16 and 16 + 6 - 8 = 14, widened to 132 and 115.
        const int first = green >> 3, second = uint8_t(first + (green & 7) - (green & 4 ? 8 : 0));
        base[0] = first * 8 + first / 4;
        base[1] = second * 8 + second / 4;
    }
    // Each half has four values at most.
    Counted values;
    // Slots 0 to 3 belong to the first half and 4 to 7 to the second, each in the column order of
    // GreenModifiers. The counts and the callback below use the same numbering, so they must
    // change together.
    values.size = 8;
    I16 modifiers;
    memcpy(&modifiers, GreenModifiers[block[3] >> 5], 8);
    memcpy(reinterpret_cast<char*>(&modifiers) + 8, GreenModifiers[block[3] >> 2 & 7], 8);
    const I16 first = simd::Splat16(base[0]), second = simd::Splat16(base[1]);
    const I16 greens = modifiers + __builtin_shufflevector(first, second, 0, 1, 2, 3, 8, 9, 10, 11);
    const U8 packed = simd::Pack(greens, greens);
    simd::Store(values.value, packed);

    // Bits lie column by column; the halves are two columns or two rows.
    const uint32_t minus = uint32_t(block[4]) << 8 | block[5], large = uint32_t(block[6]) << 8 | block[7];
    const uint32_t half = block[3] & 1 ? 0x3333 : 0x00ff;
    // Each pixel sets its bit in exactly one of four groups of 16 bits. Split by `halves` they
    // make eight groups, one for each slot, whose set bits add up to 16.
    const uint64_t kinds = uint64_t(~minus & ~large & 0xffff) | uint64_t(~minus & large & 0xffff) << 16 |
                           uint64_t(minus & ~large) << 32 | uint64_t(minus & large) << 48;
    const uint64_t halves = half * 0x0001000100010001;
    U16 counts = U16(U64{kinds & halves, kinds & ~halves});
    // Counts the set bits of each lane in parallel, by pairs, fours and eights: 0x00ff becomes
    // 0x00aa, 0x0044 and then 8.
    counts -= counts >> 1 & 0x5555;
    counts = (counts & 0x3333) + (counts >> 2 & 0x3333);
    counts = (counts + (counts >> 4)) & 0x0f0f;
    counts = (counts + (counts >> 8)) & 0x1f;
    simd::Store(values.count, simd::Pack(I16(counts), I16(counts)));

    auto columns = [&] {
        const U8 isMinus = Spread(minus), isLarge = Spread(large), isFirst = Spread(half);
        U8 all{};
        for (int i = 0; i < 8; i++) {
            const U8 kind = (i & 2 ? isMinus : ~isMinus) & (i & 1 ? isLarge : ~isLarge) & (i & 4 ? ~isFirst : isFirst);
            all |= kind & simd::Splat8(values.value[i]);
        }
        return all;
    };
    EncodeAlpha(values, columns, block);
}

void ETCTranscodeBlockETC1RGB_R11EAC_Inline(uint8_t block[8]) {
    const int red = block[3] & 2 ? (block[0] >> 3) * 8 + (block[0] >> 5) : (block[0] >> 4) * 17;
    uint32_t pixels;
    memcpy(&pixels, block + 4, 4);
    // All pixels share one two-bit index. Red is taken before its modifier, so a black block whose
    // pixels all add 2 still counts as clear.
    const bool plain = pixels == 0 || pixels == 0xffffffff;
    if (plain && red == 255) return void(memcpy(block, OpaqueBlock, 8));
    if (plain && red == 0) return void(memcpy(block, TransparentBlock, 8));
    ETCTranscodeBlockETC1_R11EAC_Inline(block);
}

void ETCTranscodeBlockR11EAC_Etc1_Inline(uint8_t block[8]) {
    // Only the base is tested. EncodeAlpha writes 255 or 0 there just for its two solid blocks, as
    // other values with such a midpoint have a mean that it catches first.
    if (block[0] == 255) return void(memcpy(block, OpaqueETC1().data(), 8));
    uint8_t rgba[64];
    if (block[0] == 0)
        memset(rgba, 0, sizeof rgba);
    else
        for (int channel = 0; channel < 4; channel++) engine::DecodeEacBlock(block, rgba + channel, 4);
    ETC1Encoder::EncodeETC1_Inline(rgba, 4, 4, block);
}

std::vector<uint8_t> TranscodeCombine(std::span<const uint8_t> etc1Rgb, std::span<const uint8_t> etc1Alpha) {
    if (etc1Alpha.size() < etc1Rgb.size())
        throw engine::ArgumentError("The alpha picture is smaller than its colours.");
    std::vector<uint8_t> both(etc1Rgb.size() * 2);
    for (size_t at = 0; at + 8 <= etc1Rgb.size(); at += 8) {
        memcpy(&both[at * 2 + 8], &etc1Rgb[at], 8);
        // Opaque and clear parts are runs of one block.
        if (at > 0 && memcmp(&etc1Alpha[at], &etc1Alpha[at - 8], 8) == 0) {
            memcpy(&both[at * 2], &both[at * 2 - 16], 8);
            continue;
        }
        memcpy(&both[at * 2], &etc1Alpha[at], 8);
        ETCTranscodeBlockETC1_R11EAC_Inline(&both[at * 2]);
    }
    return both;
}

void TranscodeSplit(std::span<const uint8_t> etc2Rgba, std::vector<uint8_t>& etc1Rgb, std::vector<uint8_t>& etc1Alpha) {
    // The outputs are overwritten before the input is read, so neither may be the vector that
    // `etc2Rgba` points into.
    etc1Rgb.assign(etc2Rgba.size() / 2, 0);
    etc1Alpha.assign(etc2Rgba.size() / 2, 0);
    for (size_t at = 0; at + 16 <= etc2Rgba.size(); at += 16) {
        memcpy(&etc1Alpha[at / 2], &etc2Rgba[at], 8);
        // Colour is copied unread, so it suits ETC1 only where the ETC2 blocks keep to the modes
        // that both formats share.
        memcpy(&etc1Rgb[at / 2], &etc2Rgba[at + 8], 8);
        ETCTranscodeBlockR11EAC_Etc1_Inline(&etc1Alpha[at / 2]);
    }
}

const std::array<uint8_t, 8>& OpaqueETC1() {
    // Encoded at the first call and kept until the program ends, so callers may hold on to the
    // reference.
    static const auto block = [] {
        std::array<uint8_t, 8> white;
        uint8_t rgba[64];
        memset(rgba, 255, sizeof rgba);
        ETC1Encoder::EncodeETC1_Inline(rgba, 4, 4, white.data());
        return white;
    }();
    return block;
}

}  // namespace ETCTranscoder
