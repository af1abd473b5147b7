/*
 * Checks the filter number, passes rows to the shared routine of Imaging and fills buffers from a
 * stream.
 */
#include "io/imaging/PngDefilter.h"

#include "engine/base/Errors.h"
#include "io/imaging/Imaging.h"

void PngDefilter::Defilter(uint8_t* cur, const uint8_t* prev, int32_t bpp, int32_t filterType, int32_t rowSize) {
    if (filterType < 0 || filterType > 4) throw engine::Error("Unrecognized filter type " + std::to_string(filterType));
    DefilterNative(cur, prev, bpp, filterType, rowSize);
}
// The shared routine wants the row size second, not last. Only Defilter checks that the filter
// number is from 0 to 4.
void PngDefilter::DefilterNative(uint8_t* cur, const uint8_t* prev, int32_t bpp, int32_t filterType, int32_t rowSize) {
    ImagingWrapper::PngDefilter(cur, rowSize, prev, bpp, filterType);
}
void PngDefilter::FillBuffer(uint8_t* buf, int32_t off, int32_t len, engine::Stream& stream) {
    if (stream.ReadFully(buf + off, size_t(len)) != size_t(len)) throw engine::IoError("The stream ends too early.");
}
