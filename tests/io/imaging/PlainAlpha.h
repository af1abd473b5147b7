// Packs 16 alpha values by trying everything in turn: the slow road that the fast one must agree with, byte for byte.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>

// Tries the 16 tables around a base halfway between the extremes and keeps the one with the least
// sum of squared errors. Ties go to the earlier table and the earlier index, which matters because
// the result is compared by bytes.
inline void EncodeAlphaPlainly(const uint8_t alpha[16], uint8_t block[8]) {
    static constexpr int Modifiers[16][8] = {
        {-3, -6, -9, -15, 2, 5, 8, 14}, {-3, -7, -10, -13, 2, 6, 9, 12}, {-2, -5, -8, -13, 1, 4, 7, 12},
        {-2, -4, -6, -13, 1, 3, 5, 12}, {-3, -6, -8, -12, 2, 5, 7, 11},  {-3, -7, -9, -11, 2, 6, 8, 10},
        {-4, -7, -8, -11, 3, 6, 7, 10}, {-3, -5, -8, -11, 2, 4, 7, 10},  {-2, -6, -8, -10, 1, 5, 7, 9},
        {-2, -5, -8, -10, 1, 4, 7, 9},  {-2, -4, -8, -10, 1, 3, 7, 9},   {-2, -5, -7, -10, 1, 4, 6, 9},
        {-3, -4, -7, -10, 2, 3, 6, 9},  {-1, -2, -3, -10, 0, 1, 2, 9},   {-4, -6, -8, -9, 3, 5, 7, 8},
        {-3, -5, -7, -9, 2, 4, 6, 8}};
    int sum = 0, min = 255, max = 0, column[16];
    for (int i = 0; i < 16; i++) {
        sum += alpha[i], min = std::min<int>(min, alpha[i]), max = std::max<int>(max, alpha[i]);
        // The block stores its pixels column by column: pixel 1, the second of the top row, goes
        // to place 4.
        column[i % 4 * 4 + i / 4] = alpha[i];
    }
    memset(block, 0, 8);
    // Nearly opaque blocks become 255 with multiplier 0, nearly clear ones stay all zero, and
    // neither is searched.
    if (sum / 16 > 250) block[0] = 255;
    if (sum / 16 > 250 || sum / 16 < 10) return;
    const int base = min + (max - min) / 2;
    int best = -1;
    for (int table = 0; table < 16 && best != 0; table++) {
        // Division in 16-bit fixed point: table 0 spans 30 steps, so range is 2193, and a
        // difference of 255 gives 8 + 1 = 9.
        const int range = 65791 / (Modifiers[table][7] - Modifiers[table][3] + 1);
        const int multiplier = ((max - min) * range >> 16) + 1;
        int total = 0, indices[16];
        for (int p = 0; p < 16; p++) {
            int least = -1;
            for (int i = 0; i < 8; i++) {
                int error = column[p] - std::clamp(base + multiplier * Modifiers[table][i], 0, 255);
                error *= error;
                if (least >= 0 && error >= least) continue;
                least = error, indices[p] = i;
                if (error == 0 && i == 0) break;
            }
            total += least;
        }
        if (best >= 0 && total >= best) continue;
        best = total;
        uint64_t bits = 0;
        // Sixteen indices of 3 bits fill 48 bits, the first pixel on top.
        for (int index : indices) bits = bits << 3 | uint64_t(index);
        block[0] = uint8_t(base), block[1] = uint8_t(multiplier * 16 + table);
        for (int i = 0; i < 6; i++) block[2 + i] = uint8_t(bits >> (40 - 8 * i));
    }
}
