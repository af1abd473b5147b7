// Undoes the row filters of PNG files for whoever reads one by hand; PngDecoder asks the native routine itself. A row
// begins with `bpp` zero bytes, and so does the one above it.
#pragma once

#include <cstdint>

#include "engine/file/Stream.h"

struct PngDefilter {
    static void Defilter(uint8_t* cur, const uint8_t* prev, int32_t bpp, int32_t filterType, int32_t rowSize);
    static void DefilterNative(uint8_t* cur, const uint8_t* prev, int32_t bpp, int32_t filterType, int32_t rowSize);
    // Exactly that many bytes, or an IoError.
    static void FillBuffer(uint8_t* buf, int32_t off, int32_t len, engine::Stream& stream);
};
