// The pixel work of the picture decoders: undoing the row filters of PNG files, widening rows to RGBA and resizing.
// Plain loops over memory that callers own; any thread may use them.
#pragma once

#include <cstdint>

namespace ImagingWrapper {

// Undoes a row filter in place, from byte `bpp` to the end of the row. Both rows begin with `bpp` zero bytes.
void PngDefilter(uint8_t* cur, int32_t curSize, const uint8_t* prev, int32_t bpp, int32_t filterType);
// Undoes the filter of a row of 3 or 4 bytes a pixel and writes it as RGBA; `above` is the row written before it.
void PngDefilterToRgba(const uint8_t* row, int32_t bpp, int32_t width, const uint8_t* above, uint8_t* rgba,
                       int32_t filterType);

void TransformGrey8_32(const uint8_t* row, uint8_t* rgba, int32_t bytesPerRow);
void TransformColor24_32(const uint8_t* row, uint8_t* rgba, int32_t bytesPerRow);
void TransformLA16_32(const uint8_t* row, uint8_t* rgba, int32_t bytesPerRow);
void TransformColor32_16bpp_32(const uint8_t* row, uint8_t* rgba, int32_t bytesPerRow);
// `palette` holds 256 RGBA colours.
void TransformColor8_32(const uint8_t* row, uint8_t* rgba, const uint8_t* palette, int32_t bytesPerRow);
void TransformColor8_24(const uint8_t* row, uint8_t* rgb, const uint8_t* palette, int32_t width);
// Palette indices of 1, 2 or 4 bits.
void TransformColor8_bpp_32(const uint8_t* row, uint8_t* rgba, const uint8_t* palette, int32_t bytesPerRow,
                            int32_t pixelsPerRow, int32_t bitDepth);

// Resizes the picture `src` of w by h pixels into the rectangle x2, y2, w2, h2 of `dest`, whose rows are `destStride`
// pixels long.
void ResizeBilinearRGBA32(const uint8_t* src, int32_t w, int32_t h, uint8_t* dest, int32_t x2, int32_t y2, int32_t w2,
                          int32_t h2, int32_t destStride);
void ResizeBilinearRGB24(const uint8_t* src, int32_t w, int32_t h, uint8_t* dest, int32_t x2, int32_t y2, int32_t w2,
                         int32_t h2, int32_t destStride);
// Half the size: one row of `width` RGBA pixels, each the mean of two pixels above and two below.
void HalveRows(const uint8_t* top, const uint8_t* bottom, int32_t width, uint8_t* rgba);

}  // namespace ImagingWrapper
