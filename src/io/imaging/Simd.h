// Sixteen bytes or eight short numbers at once, for the inner loops of the picture code. The types and their + - * & |
// ^ and comparisons are the compiler's own, on phones and desktops alike; the few operations that it has no sign for
// are here.
#pragma once

#include <cstdint>
#include <cstring>

#if defined(__SSE2__)
#include <emmintrin.h>
#elif defined(__ARM_NEON)
#include <arm_neon.h>
#endif

namespace simd {

using U8 = uint8_t __attribute__((vector_size(16)));
using I16 = int16_t __attribute__((vector_size(16)));
using U16 = uint16_t __attribute__((vector_size(16)));
using U32 = uint32_t __attribute__((vector_size(16)));
using U64 = uint64_t __attribute__((vector_size(16)));

template <class V>
inline V Load(const void* at) {
    V v;
    memcpy(&v, at, sizeof v);
    return v;
}
template <class V>
inline void Store(void* at, V v) {
    memcpy(at, &v, sizeof v);
}

inline U8 Splat8(uint8_t v) {
    return U8{} + v;
}
inline I16 Splat16(int v) {
    return I16{} + int16_t(v);
}

#if defined(__SSE2__)

// The lower or upper eight bytes as short numbers.
inline I16 Low(U8 v) {
    return I16(_mm_unpacklo_epi8(__m128i(v), __m128i()));
}
inline I16 High(U8 v) {
    return I16(_mm_unpackhi_epi8(__m128i(v), __m128i()));
}
inline U8 Min(U8 a, U8 b) {
    return U8(_mm_min_epu8(__m128i(a), __m128i(b)));
}
inline I16 Min(I16 a, I16 b) {
    return I16(_mm_min_epi16(__m128i(a), __m128i(b)));
}
inline U8 AbsDiff(U8 a, U8 b) {
    return U8(_mm_or_si128(_mm_subs_epu8(__m128i(a), __m128i(b)), _mm_subs_epu8(__m128i(b), __m128i(a))));
}
// Sixteen short numbers as bytes; what doesn't fit becomes 0 or 255.
inline U8 Pack(I16 low, I16 high) {
    return U8(_mm_packus_epi16(__m128i(low), __m128i(high)));
}
// The upper halves of the products.
inline I16 MulHigh(I16 a, I16 b) {
    return I16(_mm_mulhi_epi16(__m128i(a), __m128i(b)));
}
// One bit for each byte: its highest.
inline uint32_t Mask(U8 v) {
    return uint32_t(_mm_movemask_epi8(__m128i(v)));
}

#elif defined(__ARM_NEON)

inline I16 Low(U8 v) {
    return I16(vmovl_u8(vget_low_u8(uint8x16_t(v))));
}
inline I16 High(U8 v) {
    return I16(vmovl_u8(vget_high_u8(uint8x16_t(v))));
}
inline U8 Min(U8 a, U8 b) {
    return U8(vminq_u8(uint8x16_t(a), uint8x16_t(b)));
}
inline I16 Min(I16 a, I16 b) {
    return I16(vminq_s16(int16x8_t(a), int16x8_t(b)));
}
inline U8 AbsDiff(U8 a, U8 b) {
    return U8(vabdq_u8(uint8x16_t(a), uint8x16_t(b)));
}
inline U8 Pack(I16 low, I16 high) {
    return U8(vcombine_u8(vqmovun_s16(int16x8_t(low)), vqmovun_s16(int16x8_t(high))));
}
inline I16 MulHigh(I16 a, I16 b) {
    int32x4_t low = vmull_s16(vget_low_s16(int16x8_t(a)), vget_low_s16(int16x8_t(b)));
    int32x4_t high = vmull_s16(vget_high_s16(int16x8_t(a)), vget_high_s16(int16x8_t(b)));
    return I16(vcombine_s16(vshrn_n_s32(low, 16), vshrn_n_s32(high, 16)));
}
inline uint32_t Mask(U8 v) {
    const uint8x16_t bits = {1, 2, 4, 8, 16, 32, 64, 128, 1, 2, 4, 8, 16, 32, 64, 128};
    uint8x16_t set = vandq_u8(uint8x16_t(U8(v >> 7)), vdupq_n_u8(1));
    set = vmulq_u8(set, bits);
    uint8x8_t sum = vpadd_u8(vget_low_u8(set), vget_high_u8(set));
    sum = vpadd_u8(sum, sum);
    sum = vpadd_u8(sum, sum);
    return uint32_t(vget_lane_u8(sum, 0)) | uint32_t(vget_lane_u8(sum, 1)) << 8;
}

#else

inline I16 Low(U8 v) {
    return I16(__builtin_shufflevector(v, U8{}, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23));
}
inline I16 High(U8 v) {
    return I16(__builtin_shufflevector(v, U8{}, 8, 16, 9, 17, 10, 18, 11, 19, 12, 20, 13, 21, 14, 22, 15, 23));
}
inline U8 Min(U8 a, U8 b) {
    return a < b ? a : b;
}
inline I16 Min(I16 a, I16 b) {
    return a < b ? a : b;
}
inline U8 AbsDiff(U8 a, U8 b) {
    return a < b ? b - a : a - b;
}
inline U8 Pack(I16 low, I16 high) {
    U8 v;
    for (int i = 0; i < 16; i++) {
        int n = i < 8 ? low[i] : high[i - 8];
        v[i] = uint8_t(n < 0 ? 0 : n > 255 ? 255 : n);
    }
    return v;
}
inline I16 MulHigh(I16 a, I16 b) {
    I16 v;
    for (int i = 0; i < 8; i++) v[i] = int16_t(a[i] * b[i] >> 16);
    return v;
}
inline uint32_t Mask(U8 v) {
    uint32_t mask = 0;
    for (int i = 0; i < 16; i++) mask |= uint32_t(v[i] >> 7) << i;
    return mask;
}

#endif

}  // namespace simd
