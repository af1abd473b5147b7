/*
 * Decodes block-compressed textures to RGBA with eight bits a channel. DecodeBlocks checks the
 * format and the size of the data first, because the decoders behind it read without bounds
 * checks. ETC and DXT blocks stand alone: DecodeBlock expands one at a time into a small buffer,
 * from which the visible part is copied into the picture. PVRTC pixels depend on neighbouring
 * blocks, so PvrtcPicture unpacks the whole level before it computes a pixel. Formats with
 * separate alpha write the colours first and then put the alpha over them.
 */
#include "engine/gpu/BlockDecoder.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"

namespace engine {
namespace {

// The row comes from a three-bit table number in the block, the column from the low bit of the
// pixel's index; the high bit of the index makes the value negative.
constexpr int EtcModifiers[8][2] = {{2, 8}, {5, 17}, {9, 29}, {13, 42}, {18, 60}, {24, 80}, {33, 106}, {47, 183}};
constexpr int EtcDistances[8] = {3, 6, 11, 16, 23, 32, 41, 64};
// The row is the low half of the block's second byte, the column a pixel's three-bit index.
constexpr int8_t EacModifiers[16][8] = {
    {-3, -6, -9, -15, 2, 5, 8, 14}, {-3, -7, -10, -13, 2, 6, 9, 12}, {-2, -5, -8, -13, 1, 4, 7, 12},
    {-2, -4, -6, -13, 1, 3, 5, 12}, {-3, -6, -8, -12, 2, 5, 7, 11},  {-3, -7, -9, -11, 2, 6, 8, 10},
    {-4, -7, -8, -11, 3, 6, 7, 10}, {-3, -5, -8, -11, 2, 4, 7, 10},  {-2, -6, -8, -10, 1, 5, 7, 9},
    {-2, -5, -8, -10, 1, 4, 7, 9},  {-2, -4, -8, -10, 1, 3, 7, 9},   {-2, -5, -7, -10, 1, 4, 6, 9},
    {-3, -4, -7, -10, 2, 3, 6, 9},  {-1, -2, -3, -10, 0, 1, 2, 9},   {-4, -6, -8, -9, 3, 5, 7, 8},
    {-3, -5, -7, -9, 2, 4, 6, 8}};

// Channels are plain ints so that sums may leave 0 to 255 for a while; Put clamps them when it
// stores the pixel.
struct Rgb {
    int r, g, b;
    Rgb operator+(int d) const { return {r + d, g + d, b + d}; }
};

uint8_t Clamp(int v) {
    return uint8_t(std::clamp(v, 0, 255));
}

void Put(uint8_t* pixel, Rgb c, int alpha = 255) {
    pixel[0] = Clamp(c.r), pixel[1] = Clamp(c.g), pixel[2] = Clamp(c.b), pixel[3] = uint8_t(alpha);
}

uint32_t BigEndian(const uint8_t* p) {
    return uint32_t(p[0]) << 24 | p[1] << 16 | p[2] << 8 | p[3];
}
// Both ends count: Bits(word, 7, 5) gives three bits.
int Bits(uint64_t word, int top, int bottom) {
    return int(word >> bottom & ((1u << (top - bottom + 1)) - 1));
}
// Widens a channel of `bits` bits to eight by repeating its upper bits.
int Widen(int v, int bits) {
    // Five bits: 10 becomes 80 | 2 = 82, and 31 becomes 255. Below four bits the right shift would
    // be negative, so callers pass four to seven.
    return v << (8 - bits) | v >> (2 * bits - 8);
}

// Reads ETC1 and ETC2 colour blocks, with or without one-bit alpha. The first word holds colours
// and mode, the second the pixel indices. The mode isn't stored openly: it shows in which channel
// of the second base colour overflows, so red, green and blue must be tested in this order.
void DecodeEtc2Block(const uint8_t* block, uint8_t* rgba, bool punchThrough) {
    const uint32_t high = BigEndian(block), indices = BigEndian(block + 4);
    // Bit 1 has two meanings. Normally it selects differential colours; with punch-through alpha
    // the colours are always differential and the bit says that the block has no transparent
    // pixels.
    const bool differential = punchThrough || (high & 2), opaque = !punchThrough || (high & 2);
    auto index = [&](int x, int y) {
        // Indices run down the columns, with their high bits in the upper half of the word. Pixel
        // x = 1, y = 2 has bit 6, so it takes bits 22 and 6.
        int bit = x * 4 + y;
        return (indices >> (16 + bit) & 1) << 1 | (indices >> bit & 1);
    };
    // For the modes that give four finished colours; an index picks one directly, without a
    // modifier.
    auto paint = [&](const Rgb(&colors)[4]) {
        for (int i = 0; i < 16; i++) {
            int n = int(index(i & 3, i >> 2));
            if (!opaque && n == 2)
                memset(rgba + i * 4, 0, 4);
            else
                Put(rgba + i * 4, colors[n]);
        }
    };

    Rgb base[2];
    if (differential) {
        // A signed three-bit number: 7 means -1 and 4 means -4.
        auto delta = [&](int bottom) { return Bits(high, bottom + 2, bottom) - (high >> (bottom + 2) & 1 ? 8 : 0); };
        Rgb first{Bits(high, 31, 27), Bits(high, 23, 19), Bits(high, 15, 11)};
        Rgb second{first.r + delta(24), first.g + delta(16), first.b + delta(8)};
        // A sum outside five bits can't be a colour; the formats after the first use these codes for other kinds of
        // block.
        if (second.r & ~31) {
            // Red is split around bit 26, which together with bits 31 to 29 serves only to force
            // the overflow.
            Rgb one{Widen(Bits(high, 28, 27) << 2 | Bits(high, 25, 24), 4), Widen(Bits(high, 23, 20), 4),
                    Widen(Bits(high, 19, 16), 4)};
            Rgb two{Widen(Bits(high, 15, 12), 4), Widen(Bits(high, 11, 8), 4), Widen(Bits(high, 7, 4), 4)};
            // Skips bit 1, which is the mode flag.
            int d = EtcDistances[Bits(high, 3, 2) << 1 | Bits(high, 0, 0)];
            return paint({one, two + d, two, two + -d});
        }
        if (second.g & ~31) {
            Rgb one{Bits(high, 30, 27), Bits(high, 26, 24) << 1 | Bits(high, 20, 20),
                    Bits(high, 19, 19) << 3 | Bits(high, 17, 15)};
            Rgb two{Bits(high, 14, 11), Bits(high, 10, 7), Bits(high, 6, 3)};
            // The order of the two colours carries the lowest bit of the distance index, so they
            // must be compared before they are widened. With bit 2 set, bit 0 clear and `one` the
            // larger, the index is 5 and the distance 32.
            bool larger = (one.r << 8 | one.g << 4 | one.b) >= (two.r << 8 | two.g << 4 | two.b);
            int d = EtcDistances[Bits(high, 2, 2) << 2 | Bits(high, 0, 0) << 1 | int(larger)];
            for (Rgb* c : {&one, &two}) *c = {Widen(c->r, 4), Widen(c->g, 4), Widen(c->b, 4)};
            return paint({one + d, one + -d, two + d, two + -d});
        }
        if (second.b & ~31) {
            // This mode has no pixel indices: three colours of 6, 7 and 6 bits fill both words,
            // and the pixels are always opaque.
            const uint64_t word = uint64_t(high) << 32 | indices;
            Rgb origin{Widen(Bits(word, 62, 57), 6), Widen(Bits(word, 56, 56) << 6 | Bits(word, 54, 49), 7),
                       Widen(Bits(word, 48, 48) << 5 | Bits(word, 44, 43) << 3 | Bits(word, 41, 39), 6)};
            Rgb right{Widen(Bits(word, 38, 34) << 1 | Bits(word, 32, 32), 6), Widen(Bits(word, 31, 25), 7),
                      Widen(Bits(word, 24, 19), 6)};
            Rgb down{Widen(Bits(word, 18, 13), 6), Widen(Bits(word, 12, 6), 7), Widen(Bits(word, 5, 0), 6)};
            for (int i = 0; i < 16; i++) {
                int x = i & 3, y = i >> 2;
                // `o` is the colour at x = 0, y = 0, while `h` and `v` belong to x = 4 and y = 4,
                // just outside the block. With o = v = 0 and h = 255, the pixel x = 3, y = 0 gets
                // 767 >> 2 = 191. Results outside the range are clamped by Put.
                auto slope = [&](int o, int h, int v) { return (x * (h - o) + y * (v - o) + 4 * o + 2) >> 2; };
                Put(rgba + i * 4, {slope(origin.r, right.r, down.r), slope(origin.g, right.g, down.g),
                                   slope(origin.b, right.b, down.b)});
            }
            return;
        }
        base[0] = {Widen(first.r, 5), Widen(first.g, 5), Widen(first.b, 5)};
        base[1] = {Widen(second.r, 5), Widen(second.g, 5), Widen(second.b, 5)};
    } else {
        // Here the two halves have independent colours of four bits a channel, not a base and a
        // difference.
        base[0] = {Widen(Bits(high, 31, 28), 4), Widen(Bits(high, 23, 20), 4), Widen(Bits(high, 15, 12), 4)};
        base[1] = {Widen(Bits(high, 27, 24), 4), Widen(Bits(high, 19, 16), 4), Widen(Bits(high, 11, 8), 4)};
    }

    const int tables[2] = {Bits(high, 7, 5), Bits(high, 4, 2)};
    for (int i = 0; i < 16; i++) {
        // Bit 0 cuts the block into an upper and a lower half, otherwise into left and right; each
        // half has its own base colour and table.
        int x = i & 3, y = i >> 2, half = (high & 1 ? y : x) >> 1, n = int(index(x, y));
        if (!opaque && n == 2) {
            memset(rgba + i * 4, 0, 4);
            continue;
        }
        // With table 0, index 3 gives -8. In blocks with transparent pixels, index 0 means the
        // bare base colour, so only the larger modifier of the pair remains in use.
        int modifier = !opaque && n == 0 ? 0 : EtcModifiers[tables[half]][n & 1];
        Put(rgba + i * 4, base[half] + (n & 2 ? -modifier : modifier));
    }
}

// `fourColors` ignores the order of the two stored colours. Without it, a first colour that isn't
// larger than the second selects three colours and a transparent black.
void DecodeDxtColors(const uint8_t* block, uint8_t* rgba, bool fourColors) {
    int raw[2] = {block[0] | block[1] << 8, block[2] | block[3] << 8};
    Rgb c[4];
    for (int i = 0; i < 2; i++) c[i] = {Widen(raw[i] >> 11, 5), Widen(raw[i] >> 5 & 63, 6), Widen(raw[i] & 31, 5)};
    int lastAlpha = 255;
    if (fourColors || raw[0] > raw[1]) {
        // Whole-number thirds: 255 and 0 give 170 and 85.
        c[2] = {(2 * c[0].r + c[1].r) / 3, (2 * c[0].g + c[1].g) / 3, (2 * c[0].b + c[1].b) / 3};
        c[3] = {(c[0].r + 2 * c[1].r) / 3, (c[0].g + 2 * c[1].g) / 3, (c[0].b + 2 * c[1].b) / 3};
    } else {
        c[2] = {(c[0].r + c[1].r) / 2, (c[0].g + c[1].g) / 2, (c[0].b + c[1].b) / 2};
        c[3] = {0, 0, 0};
        lastAlpha = 0;
    }
    for (int i = 0; i < 16; i++) {
        // One byte a row, leftmost pixel in the lowest bits: pixel 6 takes bits 4 and 5 of
        // block[5].
        int n = block[4 + i / 4] >> (i % 4 * 2) & 3;
        Put(rgba + i * 4, c[n], n == 3 ? lastAlpha : 255);
    }
}

// Writes every fourth byte only, so that it can fill the alpha of pixels whose colours are already
// there.
void DecodeDxtAlpha(const uint8_t* block, uint8_t* alpha) {
    int a[8] = {block[0], block[1]};
    bool eight = a[0] > a[1];
    // A larger first value gives six steps between the two, otherwise four steps plus fixed 0 and
    // 255. With 255 and 0, a[2] is 1530 / 7 = 218.
    for (int i = 1; i < (eight ? 7 : 5); i++) {
        int steps = eight ? 7 : 5;
        a[i + 1] = ((steps - i) * a[0] + i * a[1]) / steps;
    }
    if (!eight) a[6] = 0, a[7] = 255;
    uint64_t bits = 0;
    for (int i = 0; i < 6; i++) bits |= uint64_t(block[2 + i]) << (8 * i);
    for (int i = 0; i < 16; i++) alpha[i * 4] = uint8_t(a[bits >> (3 * i) & 7]);
}

// The colour decoders also write alpha, so the alpha half of a block has to be decoded after them.
void DecodeBlock(TextureFormat format, const uint8_t* block, uint8_t* rgba) {
    switch (format) {
        case TextureFormat::DXT1:
            return DecodeDxtColors(block, rgba, false);
        case TextureFormat::DXT5:
            DecodeDxtColors(block + 8, rgba, true);
            return DecodeDxtAlpha(block, rgba + 3);
        case TextureFormat::ETC2_RGBA1:
            return DecodeEtc2Block(block, rgba, true);
        case TextureFormat::ETC2_RGBA8:
            DecodeEtc2Block(block + 8, rgba, false);
            return DecodeEacBlock(block, rgba + 3, 4);
        default:
            return DecodeEtc2Block(block, rgba, false);
    }
}

// PVRTC keeps two small pictures, one pixel each for a block, and a weight for every pixel that mixes their enlarged
// forms.
class PvrtcPicture {
public:
    // Sizes are rounded up to whole blocks and to at least two a side. The members are initialised
    // in the order of their declaration, so blockWidth_ is ready when columns_ needs it.
    PvrtcPicture(TextureFormat format, int width, int height, const uint8_t* blocks)
        : blockWidth_(LayoutOf(format)->blockWidth),
          columns_(std::max(2, (width + blockWidth_ - 1) / blockWidth_)),
          rows_(std::max(2, (height + 3) / 4)),
          opaque_(format == TextureFormat::PVRTC_RGB2 || format == TextureFormat::PVRTC_RGB4) {
        // Place interleaves the bits of the coordinates, which gives places without gaps only for
        // powers of two.
        if ((columns_ & (columns_ - 1)) || (rows_ & (rows_ - 1)))
            throw NotSupportedError("PVRTC pictures need sides that are powers of two.");
        blocks_.resize(size_t(columns_) * size_t(rows_));
        weights_.resize(blocks_.size() * size_t(blockWidth_) * 4);
        for (int y = 0; y < rows_; y++)
            for (int x = 0; x < columns_; x++) {
                const uint8_t* p = blocks + Place(x, y) * 8;
                uint32_t colors = p[4] | p[5] << 8 | p[6] << 16 | uint32_t(p[7]) << 24;
                Block& block = blocks_[size_t(y * columns_ + x)];
                // Bit 0 of the colours is the weight mode, not part of the first colour, so it is
                // masked out. ReadWeights reads `second` and may set `fill`, so the block must be
                // filled in before the call.
                block = {ReadColor(colors & 0xfffe, true), ReadColor(colors >> 16, false), bool(colors & 1), 0};
                ReadWeights(x, y, p[0] | p[1] << 8 | p[2] << 16 | uint32_t(p[3]) << 24, block);
            }
    }

    void Decode(int width, int height, uint8_t* rgba) const {
        const int scale = blockWidth_ * 4;
        for (int y = 0; y < height; y++) {
            // A block's colour sits at its third row, hence the shift by two. With two rows of
            // blocks, y = 0 lies halfway between row 1, reached by wrapping around, and row 0; y =
            // 2 takes row 0 alone.
            int top = (y + rows_ * 4 - 2) / 4 % rows_, bottom = (top + 1) % rows_, v = (y + 2) & 3;
            for (int x = 0; x < width; x++, rgba += 4) {
                int half = blockWidth_ / 2, left = (x + columns_ * blockWidth_ - half) / blockWidth_ % columns_;
                int right = (left + 1) % columns_, u = (x + half) % blockWidth_;
                const Block* corner[4] = {&At(left, top), &At(right, top), &At(left, bottom), &At(right, bottom)};
                // The four shares add up to `scale`, which `widen` divides out again.
                int share[4] = {(blockWidth_ - u) * (4 - v), u * (4 - v), (blockWidth_ - u) * v, u * v};
                bool clear = false;
                int weight = Weight(x, y, clear);
                for (int c = 0; c < 4; c++) {
                    int a = 0, b = 0;
                    for (int i = 0; i < 4; i++) a += corner[i]->a[c] * share[i], b += corner[i]->b[c] * share[i];
                    // Colours have five bits and alpha four; both widen to eight after the enlargement.
                    auto widen = [&](int s) {
                        // At scale 16 a full colour of 31 arrives as 496 and gives 248 + 7 = 255;
                        // a full alpha of 15 arrives as 240 and gives 240 + 15 = 255.
                        return c < 3 ? s * 8 / scale + s / (scale * 4) : s * 16 / scale + s / scale;
                    };
                    // Weights count in eighths: 0 is the first picture alone, 8 the second.
                    rgba[c] = uint8_t((widen(a) * (8 - weight) + widen(b) * weight) / 8);
                }
                if (opaque_)
                    rgba[3] = 255;
                else if (clear)
                    rgba[3] = 0;
            }
        }
    }

private:
    struct Block {
        std::array<int, 4> a, b;
        bool second;  // the other way to read the weights
        uint8_t
            fill;  // two bits a pixel only: 0 all there, 1 from four neighbours, 2 left and right, 3 above and below
    };
    // Weights reach 8 at most, so this bit can share their byte.
    static constexpr uint8_t Clear = 0x80;

    const Block& At(int x, int y) const { return blocks_[size_t(y * columns_ + x)]; }
    uint8_t& WeightAt(int x, int y) { return weights_[size_t(y * columns_ * blockWidth_ + x)]; }
    // The picture wraps around at its sides; adding the size first keeps -1 from giving a negative
    // remainder.
    int Neighbour(int x, int y) const {
        int w = columns_ * blockWidth_, h = rows_ * 4;
        return weights_[size_t((y + h) % h * w + (x + w) % w)];
    }

    // Blocks lie along a curve that visits each square of 2, 4, 8 ... blocks as a whole.
    size_t Place(int x, int y) const {
        // Bits of y and x alternate, y lowest, until the shorter side is used up; the rest of the
        // longer coordinate goes on top. With 4 columns and 2 rows, x = 3, y = 1 gives 3 | 1 << 2
        // = 7.
        size_t place = 0;
        int bit = 0, shift = 0;
        for (; (1 << bit) < std::min(columns_, rows_); bit++) {
            place |= size_t(y >> bit & 1) << shift++;
            place |= size_t(x >> bit & 1) << shift++;
        }
        return place | size_t((columns_ > rows_ ? x : y) >> bit) << shift;
    }

    // The top bit marks an opaque colour; without it three bits go to alpha and the channels get
    // fewer. The first colour has one blue bit less, because the weight mode takes its lowest bit.
    // Colours leave with five bits, alpha with four.
    static std::array<int, 4> ReadColor(uint32_t c, bool first) {
        auto five = [](int v, int bits) { return bits == 5 ? v : bits == 4 ? v << 1 | v >> 3 : v << 2 | v >> 1; };
        if (c & 0x8000)
            return {five(c >> 10 & 31, 5), five(c >> 5 & 31, 5), first ? five(c >> 1 & 15, 4) : five(c & 31, 5), 15};
        return {five(c >> 8 & 15, 4), five(c >> 4 & 15, 4), first ? five(c >> 1 & 7, 3) : five(c & 15, 4),
                int(c >> 12 & 7) << 1};
    }

    // Weights that aren't stored stay 0 here and are worked out in Weight, since they may need
    // blocks that haven't been read yet.
    void ReadWeights(int column, int row, uint32_t bits, Block& block) {
        constexpr uint8_t Plain[4] = {0, 3, 5, 8}, Punched[4] = {0, 4, 4 | Clear, 8};
        int x0 = column * blockWidth_, y0 = row * 4;
        if (blockWidth_ == 4) {
            for (int i = 0; i < 16; i++, bits >>= 2)
                WeightAt(x0 + i % 4, y0 + i / 4) = (block.second ? Punched : Plain)[bits & 3];
            return;
        }
        if (!block.second) {
            for (int i = 0; i < 32; i++, bits >>= 1) WeightAt(x0 + i % 8, y0 + i / 8) = bits & 1 ? 8 : 0;
            return;
        }
        // Every other pixel has two bits. The first and the middle one lend a bit to say how the gaps are filled.
        block.fill = 1;
        // Bit 20 is half of the middle pixel's weight. Once it has served to choose the direction,
        // it gets a copy of bit 21, so that pixel can only be 0 or 8.
        if (bits & 1) {
            block.fill = bits >> 20 & 1 ? 3 : 2;
            bits = (bits & ~(1u << 20)) | (bits >> 21 & 1) << 20;
        }
        // The first pixel lost bit 0 to the flag and likewise doubles its other bit.
        bits = (bits & ~1u) | (bits >> 1 & 1);
        for (int i = 0; i < 32; i++)
            if ((i % 8 + i / 8) % 2 == 0) {
                WeightAt(x0 + i % 8, y0 + i / 8) = Plain[bits & 3];
                bits >>= 2;
            }
    }

    int Weight(int x, int y, bool& clear) const {
        int own = Neighbour(x, y), fill = At(x / blockWidth_, y / 4).fill;
        // Block sides are even, so the chessboard of the whole picture matches the one inside a
        // block.
        if (fill != 0 && (x + y) % 2 != 0) {
            int across = Neighbour(x - 1, y) + Neighbour(x + 1, y), along = Neighbour(x, y - 1) + Neighbour(x, y + 1);
            // Averages are rounded: 3, 5, 8 and 8 give 26 / 4 = 6. Transparent marks can't get
            // into the sums, because only blocks four pixels wide use them.
            return fill == 1 ? (across + along + 2) / 4 : fill == 2 ? (across + 1) / 2 : (along + 1) / 2;
        }
        clear = own & Clear;
        return own & ~Clear;
    }

    int blockWidth_, columns_, rows_;
    bool opaque_;
    std::vector<Block> blocks_;
    std::vector<uint8_t> weights_;
};

}  // namespace

// A format without a layout gives false, so DecodeBlocks may use the layout without testing it
// again.
bool CanDecodeBlocks(TextureFormat format) {
    const TextureLayout* layout = LayoutOf(format);
    return layout && layout->IsBlocks();
}

void DecodeEtc1Block(const uint8_t block[8], uint8_t rgba[64]) {
    DecodeEtc2Block(block, rgba, false);
}

void DecodeEacBlock(const uint8_t block[8], uint8_t* alpha, size_t stride) {
    const int base = block[0], multiplier = block[1] >> 4;
    const int8_t* modifiers = EacModifiers[block[1] & 15];
    uint64_t bits = 0;
    // The six bytes are joined with the first on top, so the first pixel has the highest three
    // bits.
    for (int i = 2; i < 8; i++) bits = bits << 8 | block[i];
    // Pixels are stored column by column but written row by row. A base of 100, multiplier 2 and
    // modifier -15 give 70.
    for (int x = 0; x < 4; x++)
        for (int y = 0; y < 4; y++)
            alpha[size_t(y * 4 + x) * stride] =
                Clamp(base + multiplier * modifiers[bits >> (45 - 3 * (x * 4 + y)) & 7]);
}

void DecodeBlocks(TextureFormat format, int width, int height, std::span<const uint8_t> blocks, uint8_t* rgba) {
    if (!CanDecodeBlocks(format)) throw NotSupportedError("The texture format has no blocks.");
    if (width < 1 || height < 1 || int64_t(blocks.size()) < LevelBytes(format, width, height))
        throw FormatError("The texture data is too short.");
    const TextureLayout& layout = *LayoutOf(format);
    // These formats need the whole level at once and can't go through the loop below.
    if (layout.minBlocks == 2) return PvrtcPicture(format, width, height, blocks.data()).Decode(width, height, rgba);
    const uint8_t* block = blocks.data();
    uint8_t pixels[64];
    for (int y = 0; y < height; y += 4)
        for (int x = 0; x < width; x += 4, block += layout.blockBytes) {
            DecodeBlock(format, block, pixels);
            // Blocks at the right and lower edges may reach past the picture. At width 6 the
            // second block gives only two columns.
            size_t columns = size_t(std::min(4, width - x));
            for (int row = 0; row < std::min(4, height - y); row++)
                memcpy(rgba + (size_t(y + row) * size_t(width) + size_t(x)) * 4, pixels + row * 16, columns * 4);
        }
}

}  // namespace engine
