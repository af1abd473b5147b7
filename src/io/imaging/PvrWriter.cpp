/*
 * Turns a picture into a whole PVR file in memory: a header, then each level cut into blocks of 4
 * by 4 pixels. Write settles alpha and the number of levels once for the file, PackLevel walks the
 * blocks of a level, and PackBlock tries the kinds of block in turn and keeps the one with the
 * least squared error. Each kind hands back its 64 bits together with its error, so that they can
 * be compared. A reader tells the kinds apart by sums that leave their range, so the bits of the
 * head depend on each other. Nothing is kept between calls.
 */
#include "io/imaging/PvrWriter.h"

#include "engine/base/Common.h"
#include "engine/base/Math.h"
#include "io/imaging/ETCTranscoder.h"

using engine::Picture;

namespace PvrWriter {
namespace {

using Rgb = std::array<int, 3>;

// From a colour to its neighbours.
constexpr int Ways[8][3] = {{1, 1, 1}, {-1, -1, -1}, {1, 0, 0}, {-1, 0, 0},
                            {0, 1, 0}, {0, -1, 0},   {0, 0, 1}, {0, 0, -1}};

// Repeats the top bits at the bottom, so that the highest value becomes 255: with five bits 31
// gives 255 and 16 gives 132. It needs at least four bits, or the second shift would be negative.
int Widen(int value, int bits) {
    return value << (8 - bits) | value >> (2 * bits - 8);
}
Rgb Widen(const Rgb& c, int bits) {
    return {Widen(c[0], bits), Widen(c[1], bits), Widen(c[2], bits)};
}

// Four at once; wider ones would be taken apart again.
using Four = float __attribute__((vector_size(16)));
Four Least(Four a, Four b) {
    return a < b ? a : b;
}

// The steps of the eight tables, four to a vector: table t is at [t / 4][t % 4]. A pixel takes the
// near or the far step of its half's table, up or down.
constexpr Four Near[2] = {{2, 5, 9, 13}, {18, 24, 33, 47}}, Far[2] = {{8, 17, 29, 42}, {60, 80, 106, 183}};

// Half a block: eight pixels around one base colour.
struct Half {
    Rgb pixels[8];
    Rgb base{};  // in the bits that it was fitted to
    int table = 0, error = INT32_MAX;

    // The error with the best table for a base, as far as no channel is cut off.
    int Try(const Rgb& at, int bits, int& best) const {
        Rgb c = Widen(at, bits);
        int fixed = 0;
        Four errors[2] = {};  // of each table, in whole numbers
        for (const Rgb& pixel : pixels) {
            int r = pixel[0] - c[0], g = pixel[1] - c[1], b = pixel[2] - c[2];
            fixed += r * r + g * g + b * b;
            const float sum = float(2 * std::abs(r + g + b));
            // For a step m, the squares of the distances less m add up to `fixed`, less 2m times
            // the sum of the distances, plus 3m squared. Only the last two parts differ between
            // tables. The step takes the sign of the sum, hence the abs. A pixel 10 above the base
            // in each channel, with step 9: 300 + (27 - 60) * 9 = 3, which is three times 1
            // squared.
            for (int k = 0; k < 2; ++k) errors[k] += Least((3 * Near[k] - sum) * Near[k], (3 * Far[k] - sum) * Far[k]);
        }
        best = 0;
        for (int t = 1; t < 8; ++t) best = errors[t / 4][t % 4] < errors[best / 4][best % 4] ? t : best;
        // Cutting a colour off at 0 or 255 only brings it nearer to the pixel, so the true error
        // is never above this one.
        return fixed + int(errors[best / 4][best % 4]);
    }

    // From the mean colour on to better neighbours, between `low` and `high`.
    void Fit(int bits, const Rgb& low, const Rgb& high) {
        int limit = (1 << bits) - 1;
        Rgb mean{};
        for (const Rgb& pixel : pixels) {
            for (size_t c = 0; c < 3; ++c) mean[c] += pixel[c];
        }
        // Eight pixels of 255 make 2040, and half of that rounds. Eight pixels of 100 in five bits
        // give (800 * 31 + 1020) / 2040 = 12, which widens to 99.
        for (size_t c = 0; c < 3; ++c) base[c] = std::clamp((mean[c] * limit + 1020) / 2040, low[c], high[c]);
        error = Try(base, bits, table);
        // Goes on from a better base at once, in the middle of a round, and ends after a round
        // without gain. Only a smaller error moves it, so it can't circle.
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
        // The second base is stored as a difference from -4 to 3. The limits 0 and 31 count as
        // well: a sum beyond them would mark another kind of block.
        for (size_t c = 0; c < 3; ++c) low[c] = std::max(0, other[c] - 4), high[c] = std::min(31, other[c] + 3);
        Fit(5, low, high);
    }

    // Two bits for each pixel: darker, and far.
    int Choice(int i, int bits) const {
        // Unlike Try, this measures the colours as cut off to 0 to 255. `bits` must be the number
        // that the base was fitted with.
        Rgb c = Widen(base, bits);
        int best = 0, least = INT32_MAX;
        for (int choice = 0; choice < 4; ++choice) {
            // Bit 0 picks the far step and bit 1 the darker side: in table 0, the choices 0 to 3
            // are +2, +8, -2 and -8.
            int step = int((choice & 1 ? Far : Near)[table / 4][table % 4]) * (choice & 2 ? -1 : 1), off = 0;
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
        // Side by side, pixel 6 is the third to reach the right half, so its place is 8 + 2 = 10.
        place[i] = half * 8 + count++;
    }
    // Five bits for each channel where both bases are near each other, else four.
    Half near[2] = {halves[0], halves[1]};
    // The half that is fitted first chooses freely and the other has to stay near it, so both
    // orders are tried. Here the first half leads, below the second.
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
            // The same range seen from the other side: with the second base at 10 the first may be
            // 7 to 14, which makes the difference 3 to -4.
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
        // Bases of 12 and 10 give 12 << 3 | 6 = 102, as -2 in three bits is 6. With four bits
        // each, they stand side by side.
        head = head << 8 | uint64_t(five ? a << 3 | ((b - a) & 7) : a << 4 | b);
    }
    head = head << 8 | uint64_t(halves[0].table << 5 | halves[1].table << 2 | (five ? 2 : 0) | (stacked ? 1 : 0));
    uint64_t dark = 0, far = 0;
    for (int i = 0; i < 16; ++i) {
        // The block counts its pixels down the columns, `i` along the rows: pixel 1, to the right
        // of the first, has bit 4.
        int choice = halves[place[i] / 8].Choice(place[i] % 8, five ? 5 : 4), at = i % 4 * 4 + i / 4;
        dark |= uint64_t(choice >> 1) << at;
        far |= uint64_t(choice & 1) << at;
    }
    return {head << 32 | dark << 16 | far, halves[0].error + halves[1].error};
}

// Kinds of block without two near bases are marked by the channel whose second base, read as such, leaves its range.
// These free bits of the head make the channel at `shift` leave it, or stay.
int SecondBase(uint64_t head, int shift) {
    // Reads a channel the way PackHalves writes it with five bits: the base, then a signed step of
    // three bits. The shift is 24 for red, 16 for green and 8 for blue.
    const int base = int(head >> (shift + 3) & 31), step = int(head >> shift & 7);
    return base + (step > 3 ? step - 8 : step);
}
uint64_t Leaving(uint64_t head, int shift) {
    // Two bits of the base and two of the step carry data; the other four must come in as zero. If
    // the two numbers make 4 or more, the upper bits of the base are set: 3 and 2 give 28 + 3 + 2
    // = 33, above 31. Otherwise the sign of the step is set: 1 and 2 give 1 + 2 - 4 = -1.
    const bool high = (head >> (shift + 3) & 3) + (head >> shift & 3) >= 4;
    return high ? uint64_t(7) << (shift + 5) : uint64_t(1) << (shift + 2);
}
uint64_t Staying(uint64_t head, int shift) {
    // Only the highest bit of the base is free here, and it must come in as zero. The sum is then
    // 18 at most and can only leave the range below 0; adding 16 brings it back.
    return SecondBase(head, shift) < 0 ? uint64_t(1) << (shift + 7) : 0;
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
        // The plane with the least squared error: over the block, the squared distances from the
        // middle, 1.5, add up to 20. Columns of 10, 20, 30 and 40 give a slope of 200 / 20 = 10
        // and an origin of 25 - 15 = 10. The other corners lie four pixels on, just outside the
        // block, so the right one is 50.
        float x = alongX / 20, y = alongY / 20, origin = sum / 16 - 1.5f * (x + y);
        const float wanted[3] = {origin, origin + 4 * x, origin + 4 * y};
        // Each corner may be rounded down or up.
        int limit = (1 << Bits[c]) - 1, least = INT32_MAX;
        // Bit k of `rounding` raises corner k. The channels don't affect each other, so eight
        // tries for each are enough.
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
    // A reader checks red, green and blue in this order and stops at the first that leaves its
    // range. So red and green have to stay for blue to count.
    block.bits = bits | (Staying(bits >> 32, 24) | Staying(bits >> 32, 16) | Leaving(bits >> 32, 8)) << 32;
    return block;
}

// Two colours that may lie anywhere in the block: edges of a print, thin lines. Both have a lighter and a darker
// neighbour, or the first stands alone and the second has them beside it.
struct Pair {
    Rgb colors[2];  // in four bits
    int step = 0;
    bool alone = false;

    std::array<Rgb, 4> Paints() const {
        constexpr int Distances[8] = {3, 6, 11, 16, 23, 32, 41, 64};
        const Rgb one = Widen(colors[0], 4), two = Widen(colors[1], 4);
        const int d = Distances[step];
        auto moved = [](const Rgb& c, int by) {
            return Rgb{std::clamp(c[0] + by, 0, 255), std::clamp(c[1] + by, 0, 255), std::clamp(c[2] + by, 0, 255)};
        };
        // The order is fixed: a colour's place in this list is the two-bit number that PackPair
        // stores for a pixel.
        if (alone) return {one, moved(two, d), two, moved(two, -d)};
        return {moved(one, d), moved(one, -d), moved(two, d), moved(two, -d)};
    }
};

using Channels = std::array<std::array<Four, 3>, 4>;  // four pixels, then the next

float ErrorOf(const Channels& pixels, const Pair& pair) {
    const auto paints = pair.Paints();
    Four sum{};
    for (auto& four : pixels) {
        Four least = Four{} + 1e9f;
        for (const Rgb& paint : paints) {
            const Four r = four[0] - float(paint[0]), g = four[1] - float(paint[1]), b = four[2] - float(paint[2]);
            least = Least(least, r * r + g * g + b * b);
        }
        sum += least;
    }
    return sum[0] + sum[1] + sum[2] + sum[3];
}

// The means of the two groups that the pixels fall into.
std::array<Rgb, 2> Groups(const uint8_t* rgba) {
    auto far = [&](const Rgb& from, int i) {
        int sum = 0;
        for (size_t c = 0; c < 3; ++c) sum += (rgba[size_t(i) * 4 + c] - from[c]) * (rgba[size_t(i) * 4 + c] - from[c]);
        return sum;
    };
    auto farthest = [&](const Rgb& from) {
        int best = 0;
        for (int i = 1; i < 16; ++i) best = far(from, i) > far(from, best) ? i : best;
        const uint8_t* pixel = rgba + best * 4;
        return Rgb{pixel[0], pixel[1], pixel[2]};
    };
    std::array<Rgb, 2> means;
    // Starts with two colours far apart: the one farthest from the first pixel, then the one
    // farthest from that.
    means[0] = farthest({rgba[0], rgba[1], rgba[2]});
    means[1] = farthest(means[0]);
    for (int round = 0; round < 3; ++round) {
        Rgb sums[2] = {};
        int counts[2] = {};
        for (int i = 0; i < 16; ++i) {
            const int group = far(means[1], i) < far(means[0], i);
            for (size_t c = 0; c < 3; ++c) sums[group][c] += rgba[size_t(i) * 4 + c];
            ++counts[group];
        }
        for (size_t group = 0; group < 2; ++group) {
            // An empty group keeps its mean, as there is nothing to divide by. That happens when
            // the whole block has one colour.
            for (size_t c = 0; c < 3 && counts[group]; ++c) means[group][c] = sums[group][c] / counts[group];
        }
    }
    return means;
}

Block PackPair(const uint8_t* rgba) {
    Channels pixels;
    for (size_t i = 0; i < 16; ++i) {
        for (size_t c = 0; c < 3; ++c) pixels[i / 4][c][i % 4] = rgba[i * 4 + c];
    }
    auto groups = Groups(rgba);
    for (Rgb& mean : groups) {
        for (int& value : mean) value = (value * 15 + 127) / 255;
    }
    Pair best;
    float least = 1e9f;
    auto look = [&](const Pair& pair) {
        const float error = ErrorOf(pixels, pair);
        if (error >= least) return false;
        least = error, best = pair;
        return true;
    };
    for (int step = 0; step < 8; ++step) {
        look({{groups[0], groups[1]}, step, false});
        look({{groups[0], groups[1]}, step, true});
        // Only the kind with a lone colour is tried in both orders, because there the two play
        // different parts.
        look({{groups[1], groups[0]}, step, true});
    }
    // A move that is cut off at the edge gives the same pair again, which `look` turns down, so
    // the walk ends. `alone` stays as the tries above settled it.
    for (bool better = true; better;) {
        better = false;
        for (auto& way : Ways) {
            for (size_t which = 0; which < 2; ++which) {
                Pair next = best;
                for (size_t c = 0; c < 3; ++c)
                    next.colors[which][c] = std::clamp(next.colors[which][c] + way[c], 0, 15);
                better |= look(next);
            }
        }
        for (int by : {-1, 1}) {
            Pair next = best;
            next.step = std::clamp(next.step + by, 0, 7);
            better |= look(next);
        }
    }

    auto& [one, two] = best.colors;
    uint64_t head;
    if (best.alone) {
        head = uint64_t(one[0] >> 2 << 27 | (one[0] & 3) << 24 | one[1] << 20 | one[2] << 16 | two[0] << 12 |
                        two[1] << 8 | two[2] << 4 | best.step >> 1 << 2 | 2 | (best.step & 1));
        head |= Leaving(head, 24);
    } else {
        // The order of the colours tells the last bit of the step.
        if (one == two) return {};
        // An odd step needs the greater colour first, compared by red, then green, then blue. Step
        // 5 thus sets bit 2, leaves bit 0 clear and puts the greater one first. Equal colours have
        // no order to tell this with, so they return an error too high to win.
        if ((one > two) != (best.step & 1)) std::swap(one, two);
        head = uint64_t(one[0] << 27 | one[1] >> 1 << 24 | (one[1] & 1) << 20 | one[2] >> 3 << 19 | (one[2] & 7) << 15 |
                        two[0] << 11 | two[1] << 7 | two[2] << 3 | best.step >> 2 << 2 | 2 | (best.step >> 1 & 1));
        head |= Staying(head, 24) | Leaving(head, 16);
    }
    // This has to follow the swap, or the pixels would choose among the paints in the wrong order.
    const auto paints = best.Paints();
    uint64_t choices = 0;
    for (int i = 0; i < 16; ++i) {
        int chosen = 0, nearest = INT32_MAX;
        for (int k = 0; k < 4; ++k) {
            int off = 0;
            for (size_t c = 0; c < 3; ++c) {
                const int d = paints[size_t(k)][c] - rgba[size_t(i) * 4 + c];
                off += d * d;
            }
            if (off < nearest) nearest = off, chosen = k;
        }
        const int at = i % 4 * 4 + i / 4;
        choices |= uint64_t(chosen >> 1) << (at + 16) | uint64_t(chosen & 1) << at;
    }
    return {head << 32 | choices, int(least)};
}

// Half the size, each pixel the mean of four; clear ones don't count for the colour.
Picture Halved(const Picture& from) {
    Picture to{std::max(1, from.width / 2), std::max(1, from.height / 2), {}};
    to.rgba.resize(size_t(to.width) * size_t(to.height) * 4);
    for (int y = 0; y < to.height; ++y) {
        for (int x = 0; x < to.width; ++x) {
            uint32_t sum[3] = {}, plain[3] = {}, alpha = 0;
            for (int k = 0; k < 4; ++k) {
                // The cut-off only matters for a side of one pixel, which is then read twice.
                int px = std::min(x * 2 + k % 2, from.width - 1), py = std::min(y * 2 + k / 2, from.height - 1);
                const uint8_t* pixel = &from.rgba[(size_t(py) * size_t(from.width) + size_t(px)) * 4];
                for (int c = 0; c < 3; ++c) sum[c] += uint32_t(pixel[c]) * pixel[3], plain[c] += pixel[c];
                alpha += pixel[3];
            }
            uint8_t* out = &to.rgba[(size_t(y) * size_t(to.width) + size_t(x)) * 4];
            // One full pixel of 200 and three clear ones give 200, with an alpha of 64. If all
            // four are clear there is no weight to divide by, so the plain mean is taken.
            for (int c = 0; c < 3; ++c) out[c] = uint8_t(alpha ? (sum[c] + alpha / 2) / alpha : (plain[c] + 2) / 4);
            out[3] = uint8_t((alpha + 2) / 4);
        }
    }
    return to;
}

void PackLevel(const Picture& picture, bool alpha, std::vector<uint8_t>& out) {
    const size_t size = alpha ? 16 : 8;
    uint8_t before[64];
    bool first = true;
    for (int top = 0; top < picture.height; top += 4) {
        for (int left = 0; left < picture.width; left += 4) {
            uint8_t rgba[64], alphas[16];
            for (int i = 0; i < 16; ++i) {
                // Blocks that stick out at the right or the bottom repeat the last pixel.
                int x = std::min(left + i % 4, picture.width - 1), y = std::min(top + i / 4, picture.height - 1);
                memcpy(rgba + i * 4, &picture.rgba[(size_t(y) * size_t(picture.width) + size_t(x)) * 4], 4);
                alphas[i] = rgba[i * 4 + 3];
            }
            size_t at = out.size();
            out.resize(at + size);
            // `before` holds nothing until the level's first block is packed, hence `first`. Alpha
            // is compared too, since the copy covers the whole block.
            if (!std::exchange(first, false) && memcmp(rgba, before, 64) == 0) {
                memcpy(&out[at], &out[at - size], size);  // much of a picture is bare
                continue;
            }
            memcpy(before, rgba, 64);
            if (alpha) ETCTranscoder::EncodeA8_R11_Inline(alphas, &out[at]);
            PackBlock(rgba, &out[at + size - 8]);
        }
    }
}

// Two colours take as long again as all other kinds. Below this error, three steps in each channel, they win little.
constexpr int WorthAPair = 16 * 3 * 3 * 3;

}  // namespace

void PackBlock(const uint8_t rgba[64], uint8_t block[8]) {
    Block best = PackPlane(rgba);
    for (bool stacked : {false, true}) {
        if (best.error <= 48) break;  // off by one in each channel: nobody sees better
        Block halves = PackHalves(rgba, stacked);
        if (halves.error < best.error) best = halves;
    }
    if (best.error > WorthAPair) {
        Block pair = PackPair(rgba);
        if (pair.error < best.error) best = pair;
    }
    // Highest byte first, whatever the order of the machine.
    for (int i = 0; i < 8; ++i) block[i] = uint8_t(best.bits >> (56 - 8 * i));
}

std::vector<uint8_t> Write(const Picture& picture, bool levels) {
    bool alpha = false;
    for (size_t i = 3; i < picture.rgba.size(); i += 4) alpha |= picture.rgba[i] < 255;
    uint32_t count = 1;
    // A picture of 256 by 64 gets nine levels, down to 1 by 1.
    for (int side = std::max(picture.width, picture.height); levels && side > 1; side /= 2) ++count;
    const uint32_t header[13] = {
        0x03525650, 0, alpha ? 23u : 22u, 0, 0, 0, uint32_t(picture.height), uint32_t(picture.width), 1, 1, 1,
        count,      0};
    std::vector<uint8_t> file;
    for (uint32_t value : header) {
        // Lowest byte first, unlike the blocks: the first number goes out as 50 56 52 03, the
        // start that TextureDecoder::Create looks for.
        for (int i = 0; i < 4; ++i) file.push_back(uint8_t(value >> (8 * i)));
    }
    Picture level = picture;
    for (uint32_t i = 0; i < count; ++i) {
        // Each level is made from the one before, largest first. An opaque picture of 8 by 8 with
        // levels takes 4 + 1 + 1 + 1 blocks of 8 bytes, 108 bytes with the header.
        if (i > 0) level = Halved(level);
        PackLevel(level, alpha, file);
    }
    return file;
}

}  // namespace PvrWriter
