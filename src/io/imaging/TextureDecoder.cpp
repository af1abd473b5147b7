/*
 * Picks a decoder by the first bytes of a stream, and holds the steps from pixels to a texture.
 * Create only chooses and hands over the stream. CompressTexture turns `tempbuffer` into
 * RawDataList, GZipCompressRawData can add zipped copies, and GetTextureData serves from whichever
 * there is. CreateTexture picks a level and has LoadImageRaw fill the texture with it.
 * InitTextureFormatSupport must have run before, or no picture is converted for the graphics chip.
 */
#include "io/imaging/TextureDecoder.h"

#include "core/SystemInfo.h"
#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/gpu/Texture.h"
#include "io/compression/Gzip.h"
#include "io/imaging/ETC1Encoder.h"
#include "io/imaging/Imaging.h"
#include "io/imaging/PVRTCEncoder.h"
#include "io/imaging/PngDecoder.h"
#include "io/imaging/PvrDecoder.h"

using engine::Log;

namespace {

constexpr uint8_t PngSignature[] = {0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a};
constexpr uint8_t JpegSignature[] = {0xff, 0xd8};
constexpr uint8_t AstcSignature[] = {0x13, 0xab, 0xa1, 0x5c};
constexpr uint8_t PvrtcSignature[] = {0x50, 0x56, 0x52, 0x03};

#if defined(__ANDROID__)
constexpr bool OnAndroid = true, OnIos = false;
#elif defined(__APPLE__)
constexpr bool OnAndroid = false, OnIos = true;
#else
constexpr bool OnAndroid = false, OnIos = false;
#endif

// One bit for each line of the list of layouts. Decoders ask from any thread.
std::atomic<uint32_t> SupportedTextureFormats{0};

}  // namespace

std::shared_ptr<TextureDecoder> TextureDecoder::Create(std::shared_ptr<engine::Stream> stream) {
    if (!stream) throw engine::ArgumentNullError("stream");
    if (!stream->CanSeek()) throw engine::InvalidOperationError("Stream is nonseekable");
    if (stream->Length() < 8)
        throw engine::InvalidOperationError("Not enough data to determine image format, length < 8");
    uint8_t start[8] = {};
    const int64_t position = stream->Position();
    stream->ReadFully(start, sizeof start);
    // Back to where it was, so that the decoder reads the signature again as part of the file.
    stream->SetPosition(position);

    // The arrays come in by reference, so `sizeof` is the length of each signature; as pointers
    // they would all be compared over the same length.
    auto is = [&](const auto& signature) { return memcmp(start, signature, sizeof signature) == 0; };
    std::shared_ptr<TextureDecoder> decoder;
    if (is(PngSignature))
        decoder = std::make_shared<PngDecoder>();
    else if (is(JpegSignature))
        throw engine::NotImplementedError("jpeg format");
    else if (is(AstcSignature))
        throw engine::NotImplementedError("astc format");
    else if (is(PvrtcSignature))
        decoder = std::make_shared<PvrDecoder>();
    else
        throw engine::NotSupportedError("Not supported format");
    decoder->Filestream = std::move(stream);
    return decoder;
}

// The name and the mode are set after the choice but before the caller can decode.
std::shared_ptr<TextureDecoder> TextureDecoder::Create(const std::string& filename, bool streamMode) {
    auto decoder = Create(std::make_shared<engine::FileStream>(filename));
    decoder->Filename = filename;
    decoder->StreamingMode = streamMode;
    return decoder;
}

TextureDecoder::Data TextureDecoder::GetTextureData(int32_t textureIndex, uint32_t mipLevel) const {
    // A negative index becomes a huge one and so fails the checks against both lists.
    const size_t index = size_t(textureIndex);
    // Unzipped anew for each call, and the result isn't kept. An empty entry means that the
    // texture wasn't zipped, and the search goes on below.
    if (index < CompressedRawDataList.size() && CompressedRawDataList[index])
        return std::make_shared<const std::vector<uint8_t>>(GzipDecompress(*CompressedRawDataList[index]));
    if (StreamingMode) return GetStreamingTextureData(textureIndex, mipLevel);
    if (index >= RawDataList.size() || mipLevel >= RawDataList[index].size())
        throw engine::OutOfRangeError("The picture has no texture " + std::to_string(textureIndex) + " with level " +
                                      std::to_string(mipLevel));
    return RawDataList[index][mipLevel];
}

// Counts the halvings until the width is no more than the target: 1024 for a target of 300 goes to
// 512 and 256, so level 2. How many levels the picture really has isn't looked at here;
// CreateTexture limits that.
int32_t TextureDecoder::GetMipLevel(int32_t targetWidth) const {
    int32_t level = 0;
    for (int32_t width = Width; width > targetWidth && width >= 1; width /= 2) level++;
    return level;
}

std::shared_ptr<engine::Texture2D> TextureDecoder::CreateTexture(bool mipmap, bool markNonReadable, int32_t index,
                                                                 uint32_t miplevel, int32_t minTextureRes) const {
    // MaxMipLevel is a count, so the last level is one less; a count of 0 is treated like a single
    // level.
    const uint32_t highest = MaxMipLevel == 0 ? 0 : MaxMipLevel - 1;
    if (miplevel != 0) Log::Line("MaxMipLevel:" + std::to_string(highest) + ":wanted:" + std::to_string(miplevel));
    int32_t w = Width, h = Height;
    uint32_t level = 0;
    for (const uint32_t limit = std::min(highest, miplevel); level < limit; level++, w >>= 1, h >>= 1) {
        if (minTextureRes == 0) continue;
        Log::Line("width:" + std::to_string(w));
        // Stops at the first level that is no wider than the minimum, even if a smaller one was
        // wanted: width 1024, level 3 and a minimum of 512 end at level 1. A minimum of 0 turns
        // this off.
        if (w <= minTextureRes) {
            Log::Line("Breaking loop!!:" + std::to_string(level) + ":" + std::to_string(highest));
            break;
        }
    }
    // The last levels of a long picture are one pixel thin.
    auto texture = std::make_shared<engine::Texture2D>(std::max(1, w), std::max(1, h), TextureFormat, mipmap);
    // The level must be the one that `w` and `h` were halved for. A failure is logged in there,
    // and the caller still gets a texture.
    TextureExtensionMethods::LoadImageRaw(*texture, *this, index, markNonReadable, level);
    texture->name = "NewlyCreated";
    return texture;
}

void TextureDecoder::FreeResources() {
    if (Filestream) Filestream->Close();
    Filestream = nullptr;
    ClearTemporaries();
}

// Buffers that were handed out before live on, since they are shared.
void TextureDecoder::ClearTemporaries() {
    RawDataList.clear();
    CompressedRawDataList.clear();
}

void TextureDecoder::InitTextureFormatSupport() {
    uint32_t all = 0;
    for (size_t i = 0; i < engine::TextureLayouts.size(); i++)
        if (Kovrel::SystemInfo::SupportsTextureFormat(engine::TextureLayouts[i].format)) all |= 1u << i;
    // Stored in one go, so that other threads never see a half-filled set.
    SupportedTextureFormats = all;
}

bool TextureDecoder::CheckTextureSupport(engine::TextureFormat format) {
    const engine::TextureLayout* layout = engine::LayoutOf(format);
    // The place of the layout in the list is its bit. A format without a layout counts as not
    // supported.
    return layout && SupportedTextureFormats >> (layout - engine::TextureLayouts.data()) & 1;
}

// Only whole blocks of 4 by 4, and only if one side is above 255: 256 by 64 passes, 252 by 252
// doesn't.
bool TextureDecoder::CanConvertToEtc1(int32_t width, int32_t height) const {
    return OnAndroid && CheckTextureSupport(engine::TextureFormat::ETC_RGB4) && ConvertToEtc1IfPossible &&
           width % 4 == 0 && height % 4 == 0 && (width > 255 || height > 255);
}

bool TextureDecoder::CanConvertToPvrtc(int32_t width, int32_t height) const {
    return OnIos && CheckTextureSupport(engine::TextureFormat::PVRTC_RGBA4) && ConvertToPvrtcIfPossible &&
           width == height && width >= 256 && IsPowerOfTwo(width);
}

// Takes the pixels out of `tempbuffer` and leaves one texture with one level. The format has to
// change together with the bytes, because CreateTexture passes it on to the texture.
void TextureDecoder::CompressTexture() {
    const bool plain = TextureFormat == engine::TextureFormat::RGBA32;
    std::vector<uint8_t> data;
    if (CompressIfNeeded && plain && CanConvertToEtc1(Width, Height)) {
        data = ETC1Encoder::EncodeETC1(tempbuffer, Width, Height);
        MipMap = false;
        TextureFormat = engine::TextureFormat::ETC_RGB4;
    } else if (CompressIfNeeded && plain && CanConvertToPvrtc(Width, Height)) {
        data = PVRTCEncoder::EncodeToPVRTC(tempbuffer, Width, Height);
        TextureFormat = engine::TextureFormat::PVRTC_RGBA4;
    } else {
        data = std::move(tempbuffer);
    }
    tempbuffer = {};
    RawDataList = {{std::make_shared<const std::vector<uint8_t>>(std::move(data))}};
}

// Works on plain pixels only, so it belongs before CompressTexture, which may change the format.
// Other formats return early with Width and Height untouched.
void TextureDecoder::ResizeBilinear(std::vector<uint8_t>& source) {
    const bool rgba = TextureFormat == engine::TextureFormat::RGBA32;
    if (!rgba && TextureFormat != engine::TextureFormat::RGB24) return;
    const int32_t w = TargetWidth(), h = TargetHeight();
    std::vector<uint8_t> resized(size_t(w) * size_t(h) * (rgba ? 4 : 3));
    auto resize = rgba ? ImagingWrapper::ResizeBilinearRGBA32 : ImagingWrapper::ResizeBilinearRGB24;
    resize(source.data(), SourceWidth, SourceHeight, resized.data(), 0, 0, w, h, w);
    source = std::move(resized);
    Width = w;
    Height = h;
}

void TextureDecoder::GZipCompressRawData() {
    Log::Line("Compressing raw data");
    CompressedRawDataList.assign(RawDataList.size(), nullptr);
    // Small pictures keep their empty entries, so GetTextureData takes the raw data for them. One
    // long side is enough for zipping: 512 by 16 is zipped.
    if (Width < 512 && Height < 512) return;
    for (size_t i = 0; i < RawDataList.size(); i++)
        CompressedRawDataList[i] = std::make_shared<const std::vector<uint8_t>>(GzipCompress(*RawDataList[i].at(0)));
}

bool TextureExtensionMethods::LoadImageRaw(engine::Texture2D& texture, const TextureDecoder& decoder, int32_t index,
                                           bool markNonReadable, uint32_t mipLevel) {
    if (texture.name.empty()) texture.name = "LoadImageRaw";
    try {
        std::vector<TextureDecoder::Data> smaller;
        // In streaming mode only the wanted level is fetched; otherwise all smaller ones go along.
        for (uint32_t next = mipLevel + 1; next < decoder.MaxMipLevel && !decoder.StreamingMode; ++next)
            smaller.push_back(decoder.GetTextureData(index, next));
        texture.LoadRawTextureData(decoder.GetTextureData(index, mipLevel), smaller);
        texture.Apply(false, markNonReadable);
        return true;
    } catch (const std::exception& e) {
        Log::Exception(e);
        // Whatever failed above, such as a level out of range, the texture gets empty data here
        // and the caller gets false instead of an exception.
        texture.LoadEncoded({}, true);
        return false;
    }
}
