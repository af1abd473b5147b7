// Every downloaded picture that isn't a JPEG file goes through here: it is recognised by its first bytes, decoded on
// any thread into data that the graphics chip takes as it is, and made into textures on the main thread, as often and
// as small as the avatar and the screens want.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/file/Stream.h"
#include "engine/gpu/TextureFormat.h"

namespace engine {
class Texture2D;
}

class TextureDecoder {
public:
    using Data = std::shared_ptr<const std::vector<uint8_t>>;
    // Width, height and depth of the output, and the bits of each channel of the file.
    using OnHeaderReady = std::function<void(int32_t, int32_t, int32_t, const std::vector<int32_t>&)>;

    // Chooses the decoder and decodes nothing yet; the stream stays where it was. Throws for other kinds of files.
    static std::shared_ptr<TextureDecoder> Create(std::shared_ptr<engine::Stream> stream);
    // `streamMode` keeps only the places of the levels and reads each from the file when it is asked for.
    static std::shared_ptr<TextureDecoder> Create(const std::string& filename, bool streamMode);
    virtual ~TextureDecoder() = default;

    virtual void Decode(std::shared_ptr<engine::Stream> stream, const OnHeaderReady& onHeaderReady) = 0;
    void Decode() { Decode(Filestream, nullptr); }
    // Two ETC1 pictures, colour and alpha, become one with alpha, and back.
    virtual void CombineAlphaIfPossible() {}
    virtual void SplitAlphaIfPossible() {}

    int32_t TextureCount() const { return int32_t(RawDataList.size()); }
    // One level of one texture. Throws OutOfRangeError for what the decoder doesn't hold.
    Data GetTextureData(int32_t textureIndex, uint32_t mipLevel) const;
    int32_t GetWidth(int32_t mipLevel) const { return Width >> (mipLevel & 31); }
    int32_t GetHeight(int32_t mipLevel) const { return Height >> (mipLevel & 31); }
    // How often the width must be halved to fit `targetWidth`.
    int32_t GetMipLevel(int32_t targetWidth) const;
    // Skips at most `miplevel` levels, and none more once the width is at or below `minTextureRes` (0: no limit).
    std::shared_ptr<engine::Texture2D> CreateTexture(bool mipmap, bool markNonReadable, int32_t index,
                                                     uint32_t miplevel, int32_t minTextureRes) const;
    void FreeResources();
    void ClearTemporaries();

    static void InitTextureFormatSupport();
    static bool CheckTextureSupport(engine::TextureFormat format);

    static constexpr bool IsPowerOfTwo(int32_t x) { return x != 0 && (x & (x - 1)) == 0; }
    static constexpr int32_t NextPowerOfTwo(int32_t x) {
        uint32_t power = 1;
        while (power < uint32_t(x)) power *= 2;
        return int32_t(power);
    }

    int32_t TargetWidth() const { return targetWidth_.value_or(SourceWidth); }
    int32_t TargetHeight() const { return targetHeight_.value_or(SourceHeight); }
    void SetTargetWidth(int32_t width) { targetWidth_ = width; }
    void SetTargetHeight(int32_t height) { targetHeight_ = height; }

    bool ConvertToEtc1IfPossible = false;
    bool ConvertToPvrtcIfPossible = false;
    bool OutputPowerOfTwo = false;
    bool ScanlineResizeIfPossible = true;
    bool CompressIfNeeded = false;
    std::shared_ptr<engine::Stream> Filestream;
    std::string Filename;
    bool StreamingMode = false;
    int32_t Width = 0, Height = 0;  // of level 0
    engine::TextureFormat TextureFormat = engine::TextureFormat::None;
    bool MipMap = false;
    uint32_t MaxMipLevel = 0;  // how many levels are held; 0 for a PNG file
    int32_t SourceWidth = 0, SourceHeight = 0;

protected:
    virtual Data GetStreamingTextureData(int32_t textureIndex, uint32_t mipLevel) const = 0;
    // The end of a PNG decode: keeps the pixels, or packs them for the device where that is asked for.
    virtual void CompressTexture();
    bool CanConvertToEtc1(int32_t width, int32_t height) const;
    bool CanConvertToPvrtc(int32_t width, int32_t height) const;
    // Brings the whole picture to the target size.
    void ResizeBilinear(std::vector<uint8_t>& source);
    void GZipCompressRawData();

    std::vector<std::vector<Data>> RawDataList;  // texture, then level
    std::vector<Data> CompressedRawDataList;     // gzip copies of level 0
    std::vector<uint8_t> tempbuffer;             // pixels while a PNG decodes, bottom row first
    int32_t RowStride = 0;

private:
    std::optional<int32_t> targetWidth_, targetHeight_;
};

namespace TextureExtensionMethods {
// Fills a texture of the decoder's size and format. False, with the reason in the log, when it can't.
bool LoadImageRaw(engine::Texture2D& texture, const TextureDecoder& decoder, int32_t index = 0,
                  bool markNonReadable = false, uint32_t mipLevel = 0);
}  // namespace TextureExtensionMethods
