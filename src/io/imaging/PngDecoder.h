// Decodes PNG files, row by row as their data arrives, into RGBA pixels with the bottom row first. Interlaced files and
// the depths that no picture of the game uses are refused.
#pragma once

#include "io/imaging/TextureDecoder.h"

class PngDecoder : public TextureDecoder {
public:
    using TextureDecoder::Decode;
    // The stream stands at the signature. Damaged or missing image data leaves the rest of the picture transparent.
    void Decode(std::shared_ptr<engine::Stream> stream, const OnHeaderReady& onHeaderReady) override;
    // What is decoded next lands in a larger picture, which then is the result: rows of `rowStride` bytes, the bottom
    // one first. The file's lowest row begins at byte `bufferStart`.
    void UseAtlas(std::vector<uint8_t> atlas, int32_t rowStride, int32_t bufferStart);

protected:
    Data GetStreamingTextureData(int32_t textureIndex, uint32_t mipLevel) const override;

private:
    class Reading;
    int32_t bufferStart_ = 0;
};
