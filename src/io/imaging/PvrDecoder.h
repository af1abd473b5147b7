// Reads PVR version 3 files: the pictures of the screens and of the avatar's clothes, packed for the graphics chip. The
// levels go from the file into textures as they are.
#pragma once

#include "io/imaging/TextureDecoder.h"

class PvrDecoder : public TextureDecoder {
public:
    using TextureDecoder::Decode;
    // The stream stands at the start of the file. The header callback isn't used. Throws for files that are damaged,
    // cut off, or of a kind that the game doesn't draw.
    void Decode(std::shared_ptr<engine::Stream> stream, const OnHeaderReady& onHeaderReady = nullptr) override;
    // Only for exactly two ETC1 textures: the green channel of the second becomes the alpha of the first.
    void CombineAlphaIfPossible() override;
    void SplitAlphaIfPossible() override;

protected:
    Data GetStreamingTextureData(int32_t textureIndex, uint32_t mipLevel) const override;

private:
    struct MipData {
        int64_t Offset, dataSize;
    };
    void DecodeHeader(engine::Stream& stream);
    int64_t LevelSize(uint32_t level) const;

    uint32_t mipMapCount_ = 0, numSurface_ = 0;
    std::vector<std::vector<MipData>> SurfaceOffsetData;  // texture, then level; in streaming mode only
};
