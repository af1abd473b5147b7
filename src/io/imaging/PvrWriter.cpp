#include "io/imaging/PvrWriter.h"

#include "engine/base/Common.h"
#include "engine/base/Math.h"
#include "io/imaging/ETCTranscoder.h"

using engine::Picture;

namespace PvrWriter {
namespace {

constexpr int Steps[8][2] = {{2, 8}, {5, 17}, {9, 29}, {13, 42}, {18, 60}, {24, 80}, {33, 106}, {47, 183}};

using Rgb = std::array<int, 3>;

int Widen(int value, int bits) {
    return value << (8 - bits) | value >> (2 * bits - 8);
}
Rgb Widen(const Rgb& c, int bits) {
    return {Widen(c[0], bits), Widen(c[1], bits), Widen(c[2], bits)};
}

// Half a block: eight pixels around one base colour.
struct Half {
    Rgb pixels[8];
    Rgb base{};  // in the bits that it was fitted to
    int table = 0, error = INT32_MAX;

    // The error with the best table for a base, as far as no channel is cut off.
    int Try(const Rgb& at, int bits, int& best) const {
        Rgb c = Widen(at, bits);
        int fixed = 0, least = INT32_MAX, sums[8];
        for (int i = 0; i < 8; ++i) {
            int r = pixels[i][0] - c[0], g = pixels[i][1] - c[1], b = pixels[i][2] - c[2];
            fixed += r * r + g * g + b * b;
            sums[i] = std::abs(r + g + b);
        }
        for (int t = 0; t < 8; ++t) {
            int near = Steps[t][0], far = Steps[t][1], error = 0;
            for (int sum : sums) error += std::min(3 * near * near - 2 * near * sum, 3 * far * far - 2 * far * sum);
            if (error < least) least = error, best = t;
        }
        return fixed + least;
    }

    // From the mean colour on to better neighbours, between `low` and `high`.
    void Fit(int bits, const Rgb& low, const Rgb& high) {
        int limit = (1 << bits) - 1;
        Rgb mean{};
        for (const Rgb& pixel : pixels) {
            for (size_t c = 0; c < 3; ++c) mean[c] += pixel[c];
        }
        for (size_t c = 0; c < 3; ++c) base[c] = std::clamp((mean[c] * limit + 1020) / 2040, low[c], high[c]);
        error = Try(base, bits, table);
        constexpr int Ways[8][3] = {{1, 1, 1}, {-1, -1, -1}, {1, 0, 0}, {-1, 0, 0},
                                    {0, 1, 0}, {0, -1, 0},   {0, 0, 1}, {0, 0, -1}};
        for (bool better = true; better;) {
            better = false;
            for (auto& way : Ways) {
                Rgb next{base[0] + way[0], base[1] + way[1], base[2] + way[2]};
                bool inside = true;
                for (size_t c = 0; c < 3; ++c) inside &= next[c] >= low[c] && next[c] <= high[c];
                int nextTable = 0, nextError = inside ? Try(next, bits, nextTable) : INT32_MAX;
                if (nextError < error) base = next, error = nextError, table = nextTable, better = true;
            }
        }
    }
    void Fit(int bits) { Fit(bits, {0, 0, 0}, {(1 << bits) - 1, (1 << bits) - 1, (1 << bits) - 1}); }
    // Five bits, near enough to another base.
    void FitNear(const Rgb& other) {
        Rgb low, high;
        for (size_t c = 0; c < 3; ++c) low[c] = std::max(0, other[c] - 4), high[c] = std::min(31, other[c] + 3);
        Fit(5, low, high);
    }

    // Two bits for each pixel: darker, and far.
    int Choice(int i, int bits) const {
        Rgb c = Widen(base, bits);
        int best = 0, least = INT32_MAX;
        for (int choice = 0; choice < 4; ++choice) {
            int step = Steps[table][choice & 1] * (choice & 2 ? -1 : 1), off = 0;
            for (size_t k = 0; k < 3; ++k) {
                int d = std::clamp(c[k] + step, 0, 255) - pixels[i][k];
                off += d * d;
            }
            if (off < least) least = off, best = choice;
        }
        return best;
    }
};

struct Block {
    uint64_t bits = 0;
    int error = INT32_MAX;
};

// Two halves, side by side or one above the other.
Block PackHalves(const uint8_t* rgba, bool stacked) {
    Half halves[2];
    int filled[2] = {}, place[16];  // place: half and number within it
    for (int i = 0; i < 16; ++i) {
        int half = stacked ? i / 8 : i % 4 / 2, &count = filled[half];
        for (size_t c = 0; c < 3; ++c) halves[half].pixels[count][c] = rgba[size_t(i) * 4 + c];
        place[i] = half * 8 + count++;
    }
    // Five bits for each channel where both bases are near each other, else four.
    Half near[2] = {halves[0], halves[1]};
    near[0].Fit(5);
    near[1].FitNear(near[0].base);
    Half other[2] = {halves[0], halves[1]};
    other[1].Fit(5);
    bool together = true;
    for (size_t c = 0; c < 3; ++c) {
        int step = other[1].base[c] - near[0].base[c];
        together &= step >= -4 && step <= 3;
    }
    if (together) {
        near[1] = other[1];
    } else {
        Rgb low, high;
        for (size_t c = 0; c < 3; ++c) {
            low[c] = std::max(0, other[1].base[c] - 3), high[c] = std::min(31, other[1].base[c] + 4);
        }
        other[0].Fit(5, low, high);
        if (int64_t(other[0].error) + other[1].error < int64_t(near[0].error) + near[1].error) {
            near[0] = other[0], near[1] = other[1];
        }
    }
    halves[0].Fit(4);
    halves[1].Fit(4);
    bool five = near[0].error + near[1].error <= halves[0].error + halves[1].error;
    if (five) halves[0] = near[0], halves[1] = near[1];

    uint64_t head = 0;
    for (size_t c = 0; c < 3; ++c) {
        int a = halves[0].base[c], b = halves[1].base[c];
        head = head << 8 | uint64_t(five ? a << 3 | ((b - a) & 7) : a << 4 | b);
    }
    head = head << 8 | uint64_t(halves[0].table << 5 | halves[1].table << 2 | (five ? 2 : 0) | (stacked ? 1 : 0));
    uint64_t dark = 0, far = 0;
    for (int i = 0; i < 16; ++i) {
        int choice = halves[place[i] / 8].Choice(place[i] % 8, five ? 5 : 4), at = i % 4 * 4 + i / 4;
        dark |= uint64_t(choice >> 1) << at;
        far |= uint64_t(choice & 1) << at;
    }
    return {head << 32 | dark << 16 | far, halves[0].error + halves[1].error};
}

// A plane of colour through the block: soft skies, light and shadows without steps.
Block PackPlane(const uint8_t* rgba) {
    int corner[3][3];  // origin, right, up; six, seven and six bits
    constexpr int Bits[3] = {6, 7, 6};
    Block block{0, 0};
    for (int c = 0; c < 3; ++c) {
        float sum = 0, alongX = 0, alongY = 0;
        for (int i = 0; i < 16; ++i) {
            float value = rgba[i * 4 + c];
            sum += value, alongX += value * (float(i % 4) - 1.5f), alongY += value * (float(i / 4) - 1.5f);
        }
        float x = alongX / 20, y = alongY / 20, origin = sum / 16 - 1.5f * (x + y);
        const float wanted[3] = {origin, origin + 4 * x, origin + 4 * y};
        // Each corner may be rounded down or up.
        int limit = (1 << Bits[c]) - 1, least = INT32_MAX;
        for (int rounding = 0; rounding < 8; ++rounding) {
            int tried[3], wide[3], error = 0;
            for (int k = 0; k < 3; ++k) {
                int down = int(std::floor(wanted[k] * float(limit) / 255));
                tried[k] = std::clamp(down + (rounding >> k & 1), 0, limit);
                wide[k] = Widen(tried[k], Bits[c]);
            }
            for (int i = 0; i < 16; ++i) {
                int value = (i % 4 * (wide[1] - wide[0]) + i / 4 * (wide[2] - wide[0]) + 4 * wide[0] + 2) >> 2;
                int off = std::clamp(value, 0, 255) - rgba[i * 4 + c];
                error += off * off;
            }
            if (error >= least) continue;
            least = error;
            for (int k = 0; k < 3; ++k) corner[k][c] = tried[k];
        }
        block.error += least;
    }
    auto part = [](int value, int from, int count) { return uint64_t(value >> from & ((1 << count) - 1)); };
    const auto& [o, h, v] = corner;
    uint64_t bits = part(o[0], 0, 6) << 57 | part(o[1], 6, 1) << 56 | part(o[1], 0, 6) << 49 | part(o[2], 5, 1) << 48 |
                    part(o[2], 3, 2) << 43 | part(o[2], 0, 3) << 39 | part(h[0], 1, 5) << 34 | uint64_t(1) << 33 |
                    part(h[0], 0, 1) << 32 | part(h[1], 0, 7) << 25 | part(h[2], 0, 6) << 19 | part(v[0], 0, 6) << 13 |
                    part(v[1], 0, 7) << 6 | part(v[2], 0, 6);
    // Read as two near bases, blue must leave its range, and red and green must not: that marks such a block. The bits
    // between the colours are free to make it so.
    auto sumAt = [&](int shift) {
        int base = int(bits >> (shift + 3) & 31), step = int(bits >> shift & 7);
        return base + (step > 3 ? step - 8 : step);
    };
    if (sumAt(56) < 0) bits |= uint64_t(1) << 63;
    if (sumAt(48) < 0) bits |= uint64_t(1) << 55;
    bool high = (bits >> 43 & 3) + (bits >> 40 & 3) >= 4;
    bits |= high ? uint64_t(7) << 45 : uint64_t(1) << 42;
    block.bits = bits;
    return block;
}

// Half the size, each pixel the mean of four; clear ones don't count for the colour.
Picture Halved(const Picture& from) {
    Picture to{std::max(1, from.width / 2), std::max(1, from.height / 2), {}};
    to.rgba.resize(size_t(to.width) * size_t(to.height) * 4);
    for (int y = 0; y < to.height; ++y) {
        for (int x = 0; x < to.width; ++x) {
            uint32_t sum[3] = {}, plain[3] = {}, alpha = 0;
            for (int k = 0; k < 4; ++k) {
                int px = std::min(x * 2 + k % 2, from.width - 1), py = std::min(y * 2 + k / 2, from.height - 1);
                const uint8_t* pixel = &from.rgba[(size_t(py) * size_t(from.width) + size_t(px)) * 4];
                for (int c = 0; c < 3; ++c) sum[c] += uint32_t(pixel[c]) * pixel[3], plain[c] += pixel[c];
                alpha += pixel[3];
            }
            uint8_t* out = &to.rgba[(size_t(y) * size_t(to.width) + size_t(x)) * 4];
            for (int c = 0; c < 3; ++c) out[c] = uint8_t(alpha ? (sum[c] + alpha / 2) / alpha : (plain[c] + 2) / 4);
            out[3] = uint8_t((alpha + 2) / 4);
        }
    }
    return to;
}

void PackLevel(const Picture& picture, bool alpha, std::vector<uint8_t>& out) {
    for (int top = 0; top < picture.height; top += 4) {
        for (int left = 0; left < picture.width; left += 4) {
            uint8_t rgba[64], alphas[16];
            for (int i = 0; i < 16; ++i) {
                int x = std::min(left + i % 4, picture.width - 1), y = std::min(top + i / 4, picture.height - 1);
                memcpy(rgba + i * 4, &picture.rgba[(size_t(y) * size_t(picture.width) + size_t(x)) * 4], 4);
                alphas[i] = rgba[i * 4 + 3];
            }
            size_t at = out.size();
            out.resize(at + (alpha ? 16 : 8));
            if (alpha) ETCTranscoder::EncodeA8_R11_Inline(alphas, &out[at]);
            PackBlock(rgba, &out[at + (alpha ? 8 : 0)]);
        }
    }
}

}  // namespace

void PackBlock(const uint8_t rgba[64], uint8_t block[8]) {
    Block best = PackPlane(rgba);
    for (bool stacked : {false, true}) {
        if (best.error <= 48) break;  // off by one in each channel: nobody sees better
        Block halves = PackHalves(rgba, stacked);
        if (halves.error < best.error) best = halves;
    }
    for (int i = 0; i < 8; ++i) block[i] = uint8_t(best.bits >> (56 - 8 * i));
}

std::vector<uint8_t> Write(const Picture& picture, bool levels) {
    bool alpha = false;
    for (size_t i = 3; i < picture.rgba.size(); i += 4) alpha |= picture.rgba[i] < 255;
    uint32_t count = 1;
    for (int side = std::max(picture.width, picture.height); levels && side > 1; side /= 2) ++count;
    const uint32_t header[13] = {
        0x03525650, 0, alpha ? 23u : 22u, 0, 0, 0, uint32_t(picture.height), uint32_t(picture.width), 1, 1, 1,
        count,      0};
    std::vector<uint8_t> file;
    for (uint32_t value : header) {
        for (int i = 0; i < 4; ++i) file.push_back(uint8_t(value >> (8 * i)));
    }
    Picture level = picture;
    for (uint32_t i = 0; i < count; ++i) {
        if (i > 0) level = Halved(level);
        PackLevel(level, alpha, file);
    }
    return file;
}

}  // namespace PvrWriter
