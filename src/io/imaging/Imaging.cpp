/*
 * Undoes the row filters of PNG, expands grey, colour and palette rows to RGBA, and resizes
 * pictures. PngDefilter works in place on raw bytes, while PngDefilterToRgba undoes the filter and
 * expands the row in one pass. Both need the finished row above, so rows must be handled from top
 * to bottom. No state is kept between calls, and the buffers come from the caller, who must make
 * them large enough, as lengths are not checked.
 */
#include "io/imaging/Imaging.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"

#if defined(__SSE2__)
#include <emmintrin.h>
#endif

namespace ImagingWrapper {
namespace {

// Small vectors that compilers turn into the instructions of phones and desktops alike.
using Bytes16 = uint8_t __attribute__((vector_size(16)));
using Shorts8 = int16_t __attribute__((vector_size(16)));
using Words4 = uint32_t __attribute__((vector_size(16)));

template <class V>
V Load(const uint8_t* at) {
    V v;
    memcpy(&v, at, sizeof v);
    return v;
}

// One pixel in the lowest four lanes. `Size` 3 reads no byte beyond the pixel.
template <int Size>
Bytes16 LoadPixel(const uint8_t* at) {
    uint32_t v = 0;
    memcpy(&v, at, Size);
    return Bytes16(Words4{v, 0, 0, 0});
}

template <int Bpp>
void StorePixel(uint8_t* at, Bytes16 pixel) {
    uint32_t v = Words4(pixel)[0];
    // With three-byte pixels the fourth lane may hold a byte of the next pixel, so alpha is set
    // outright. This relies on the lowest byte coming first in memory.
    if constexpr (Bpp == 3) v |= 0xff000000;
    memcpy(at, &v, 4);
}

Shorts8 Widen(Bytes16 pixel) {
    return Shorts8(__builtin_shufflevector(pixel, Bytes16{}, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23));
}

// The lanes hold 0 to 255.
Bytes16 Narrow(Shorts8 pixel) {
#if defined(__SSE2__)
    return Bytes16(_mm_packus_epi16(__m128i(pixel), __m128i(pixel)));
#else
    Bytes16 bytes = Bytes16(pixel);
    return __builtin_shufflevector(bytes, bytes, 0, 2, 4, 6, 8, 10, 12, 14, 0, 2, 4, 6, 8, 10, 12, 14);
#endif
}

// Picks whichever of left, above and corner is nearest to left + above - corner. Written so that little of the work
// waits for the pixel on the left.
struct Paeth {
    Shorts8 left{}, corner{};
    Shorts8 Next(Shorts8 raw, Shorts8 above) {
        // Left 100, above 110 and corner 105 give a limit of 105, which lies between low and high,
        // so the corner stays. With 10, 20 and 12 the limit is 6, no more than low, and high is
        // picked: 20, as in PaethOf.
        Shorts8 limit = corner * 3 - above - left;
        Shorts8 low = left < above ? left : above, high = left < above ? above : left;
        Shorts8 pick = corner ^ ((corner ^ low) & (high <= limit)) ^ ((corner ^ high) & (limit <= low));
        corner = above;
        // The mask wraps the sum as PNG asks and keeps the lanes within the range that Narrow and
        // the next pixel need.
        return left = (raw + pick) & 255;
    }
};

// Loading four bytes reaches one byte into the next three-byte pixel, so the last pixel is read at
// its exact size to stay inside the row. A width of 0 does nothing.
template <int Bpp, class Step>
void EachPixel(const uint8_t* row, int32_t width, Step&& step) {
    int32_t i = 0;
    for (; i < width - 1; i++) step(LoadPixel<4>(row + int64_t(i) * Bpp), i);
    if (i < width) step(LoadPixel<Bpp>(row + int64_t(i) * Bpp), i);
}

// `above` is the finished row in RGBA, four bytes a pixel even when `row` has three. Filters 2 to
// 4 read it, so the first row of a picture needs a row of zeros there.
template <int Bpp>
void DefilterToRgba(const uint8_t* row, int32_t width, const uint8_t* above, uint8_t* rgba, int32_t filterType) {
    switch (filterType) {
        case 0:
            if (Bpp == 4)
                memcpy(rgba, row, size_t(width) * 4);
            else
                TransformColor24_32(row, rgba, width * 3);
            return;
        case 1: {
            Bytes16 left{};
            return EachPixel<Bpp>(row, width, [&](Bytes16 raw, int32_t i) {
                left += raw;
                StorePixel<Bpp>(rgba + int64_t(i) * 4, left);
            });
        }
        case 2: {
            int32_t i = 0;
            if (Bpp == 4)
                for (; i + 4 <= width; i += 4) {
                    Bytes16 sum = Load<Bytes16>(row + int64_t(i) * 4) + Load<Bytes16>(above + int64_t(i) * 4);
                    memcpy(rgba + int64_t(i) * 4, &sum, 16);
                }
            return EachPixel<Bpp>(row + int64_t(i) * Bpp, width - i, [&](Bytes16 raw, int32_t n) {
                int64_t at = int64_t(i + n) * 4;
                StorePixel<Bpp>(rgba + at, raw + LoadPixel<4>(above + at));
            });
        }
        case 3: {
            // A sum is twice the shared bits plus the differing ones. For 255 and 254 that gives
            // 254 + (1 >> 1) = 254, where adding first would overflow the byte.
            Bytes16 left{};
            return EachPixel<Bpp>(row, width, [&](Bytes16 raw, int32_t i) {
                Bytes16 up = LoadPixel<4>(above + int64_t(i) * 4);
                // Half the sum without its ninth bit.
                left = raw + (left & up) + ((left ^ up) >> 1);
                StorePixel<Bpp>(rgba + int64_t(i) * 4, left);
            });
        }
        default: {
            Paeth paeth;
            return EachPixel<Bpp>(row, width, [&](Bytes16 raw, int32_t i) {
                StorePixel<Bpp>(rgba + int64_t(i) * 4,
                                Narrow(paeth.Next(Widen(raw), Widen(LoadPixel<4>(above + int64_t(i) * 4)))));
            });
        }
    }
}

int PaethOf(int a, int b, int c) {
    int pa = std::abs(b - c), pb = std::abs(a - c), pc = std::abs(a + b - 2 * c);
    return pa <= pb && pa <= pc ? a : pb <= pc ? b : c;
}

void CheckFilter(int32_t filterType) {
    if (filterType < 0 || filterType > 4) throw engine::Error("Unrecognized filter type " + std::to_string(filterType));
}

// Where each pixel of a resized side comes from: two neighbours and the weight of the second, of 2048.
struct Sample {
    int32_t first, second, weight;
};
std::vector<Sample> Samples(int32_t from, int32_t to) {
    std::vector<Sample> samples(static_cast<size_t>(to));
    for (int32_t i = 0; i < to; i++) {
        // Lines up the centres of pixels: 4 into 2 samples at 0.5 and 2.5, an even mix of two
        // neighbours. 2 into 4 starts at -0.25, which the clamp moves to 0. Both sizes must be at
        // least 1, which Resize sees to.
        double at = std::clamp((i + 0.5) * from / to - 0.5, 0.0, double(from - 1));
        int32_t first = int32_t(at);
        samples[size_t(i)] = {first, std::min(first + 1, from - 1), int32_t((at - first) * 2048 + 0.5)};
    }
    return samples;
}

// `x2`, `y2` and `destStride` count pixels, not bytes. Nothing is clipped, so the target rectangle
// must lie inside `dest`.
template <int Size>
void Resize(const uint8_t* src, int32_t w, int32_t h, uint8_t* dest, int32_t x2, int32_t y2, int32_t w2, int32_t h2,
            int32_t destStride) {
    if (w < 1 || h < 1 || w2 < 1 || h2 < 1) return;
    const auto columns = Samples(w, w2), rows = Samples(h, h2);
    // Rows are blended first, into one row that is then read by columns.
    std::vector<int32_t> blended(size_t(w) * Size);
    for (int32_t y = 0; y < h2; y++) {
        const Sample& v = rows[size_t(y)];
        const uint8_t *top = src + int64_t(v.first) * w * Size, *bottom = src + int64_t(v.second) * w * Size;
        for (size_t i = 0; i < blended.size(); i++) blended[i] = top[i] * (2048 - v.weight) + bottom[i] * v.weight;
        uint8_t* out = dest + (int64_t(y2 + y) * destStride + x2) * Size;
        for (const Sample& u : columns)
            for (int c = 0; c < Size; c++) {
                // Both weights are parts of 2048, so the sum is scaled by 1 << 22; adding half of
                // that rounds to the nearest.
                int64_t sum = int64_t(blended[size_t(u.first * Size + c)]) * (2048 - u.weight) +
                              int64_t(blended[size_t(u.second * Size + c)]) * u.weight;
                *out++ = uint8_t((sum + (1 << 21)) >> 22);
            }
    }
}

}  // namespace

void PngDefilter(uint8_t* cur, int32_t curSize, const uint8_t* prev, int32_t bpp, int32_t filterType) {
    CheckFilter(filterType);
    // The first `bpp` bytes stay as they are and act as the pixel left of the first one. Both
    // `cur` and `prev` must therefore begin with that much padding, zero by the rules of PNG.
    // Filter 0 matches no case and changes nothing.
    int32_t i = bpp;
    switch (filterType) {
        case 1:
            for (; i < curSize; i++) cur[i] = uint8_t(cur[i] + cur[i - bpp]);
            break;
        case 2:
            // Sixteen bytes at once work here because no byte depends on another of its own row;
            // the other filters need the finished byte `bpp` places before.
            for (; i + 16 <= curSize; i += 16) {
                Bytes16 sum = Load<Bytes16>(cur + i) + Load<Bytes16>(prev + i);
                memcpy(cur + i, &sum, 16);
            }
            for (; i < curSize; i++) cur[i] = uint8_t(cur[i] + prev[i]);
            break;
        case 3:
            for (; i < curSize; i++) cur[i] = uint8_t(cur[i] + ((cur[i - bpp] + prev[i]) >> 1));
            break;
        case 4:
            for (; i < curSize; i++) cur[i] = uint8_t(cur[i] + PaethOf(cur[i - bpp], prev[i], prev[i - bpp]));
            break;
    }
}

void PngDefilterToRgba(const uint8_t* row, int32_t bpp, int32_t width, const uint8_t* above, uint8_t* rgba,
                       int32_t filterType) {
    CheckFilter(filterType);
    if (bpp == 4)
        DefilterToRgba<4>(row, width, above, rgba, filterType);
    else
        DefilterToRgba<3>(row, width, above, rgba, filterType);
}

void TransformGrey8_32(const uint8_t* row, uint8_t* rgba, int32_t bytesPerRow) {
    for (int32_t i = 0; i < bytesPerRow; i++) {
        uint32_t pixel = row[i] * 0x010101u | 0xff000000;
        memcpy(rgba + int64_t(i) * 4, &pixel, 4);
    }
}

void TransformColor24_32(const uint8_t* row, uint8_t* rgba, int32_t bytesPerRow) {
    EachPixel<3>(row, bytesPerRow / 3, [&](Bytes16 pixel, int32_t i) { StorePixel<3>(rgba + int64_t(i) * 4, pixel); });
}

void TransformLA16_32(const uint8_t* row, uint8_t* rgba, int32_t bytesPerRow) {
    for (int32_t i = 0; i + 1 < bytesPerRow; i += 2) {
        uint32_t pixel = row[i] * 0x010101u | uint32_t(row[i + 1]) << 24;
        memcpy(rgba + int64_t(i) * 2, &pixel, 4);
    }
}

// Channels come with the high byte first: 0x80 0x00 becomes (32768 * 255 + 32895) >> 16 = 128.
void TransformColor32_16bpp_32(const uint8_t* row, uint8_t* rgba, int32_t bytesPerRow) {
    // 65535 / 257 = 255, rounded to the nearest.
    for (int32_t i = 0; i + 1 < bytesPerRow; i += 2)
        *rgba++ = uint8_t(((row[i] << 8 | row[i + 1]) * 255 + 32895) >> 16);
}

void TransformColor8_32(const uint8_t* row, uint8_t* rgba, const uint8_t* palette, int32_t bytesPerRow) {
    for (int32_t i = 0; i < bytesPerRow; i++) memcpy(rgba + int64_t(i) * 4, palette + row[i] * 4, 4);
}

void TransformColor8_24(const uint8_t* row, uint8_t* rgb, const uint8_t* palette, int32_t width) {
    for (int32_t i = 0; i < width; i++) memcpy(rgb + int64_t(i) * 3, palette + row[i] * 4, 3);
}

void TransformColor8_bpp_32(const uint8_t* row, uint8_t* rgba, const uint8_t* palette, int32_t bytesPerRow,
                            int32_t pixelsPerRow, int32_t bitDepth) {
    const int32_t perByte = 8 / bitDepth, mask = (1 << bitDepth) - 1;
    // The last byte of a row may have spare bits that are no pixels, so the smaller count holds.
    const int32_t pixels = int32_t(std::min<int64_t>(pixelsPerRow, int64_t(bytesPerRow) * perByte));
    for (int32_t i = 0; i < pixels; i++, rgba += 4) {
        // The first pixel lies in the highest bits: with a depth of 2, the byte 0x1b gives 0, 1,
        // 2, 3.
        int32_t index = row[i / perByte] >> ((perByte - 1 - i % perByte) * bitDepth) & mask;
        memcpy(rgba, palette + index * 4, 4);
    }
}

void ResizeBilinearRGBA32(const uint8_t* src, int32_t w, int32_t h, uint8_t* dest, int32_t x2, int32_t y2, int32_t w2,
                          int32_t h2, int32_t destStride) {
    Resize<4>(src, w, h, dest, x2, y2, w2, h2, destStride);
}

void ResizeBilinearRGB24(const uint8_t* src, int32_t w, int32_t h, uint8_t* dest, int32_t x2, int32_t y2, int32_t w2,
                         int32_t h2, int32_t destStride) {
    Resize<3>(src, w, h, dest, x2, y2, w2, h2, destStride);
}

// `width` is that of the result, so both source rows must hold twice as many pixels. Adding 2
// rounds to the nearest: 1, 2, 2 and 2 give 9 >> 2 = 2.
void HalveRows(const uint8_t* top, const uint8_t* bottom, int32_t width, uint8_t* rgba) {
    for (int32_t i = 0; i < width; i++, top += 8, bottom += 8, rgba += 4)
        for (int c = 0; c < 4; c++) rgba[c] = uint8_t((top[c] + top[c + 4] + bottom[c] + bottom[c + 4] + 2) >> 2);
}

}  // namespace ImagingWrapper
