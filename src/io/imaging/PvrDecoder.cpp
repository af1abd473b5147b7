/*
 * Reads PVR files whose blocks stay packed as they are. DecodeHeader checks the header and leaves
 * the stream at the first level; Decode then either loads the levels into RawDataList, by texture
 * and level, or in streaming mode notes their places in SurfaceOffsetData. From these
 * GetStreamingTextureData later fetches single levels out of the named file. The two alpha methods
 * turn a pair of ETC textures into one ETC2 texture and back; they work on RawDataList, which
 * streaming doesn't fill.
 */
#include "io/imaging/PvrDecoder.h"

#include "engine/base/Common.h"
#include "engine/base/Errors.h"
#include "io/imaging/ETCTranscoder.h"
#include "io/imaging/EndianBinaryReader.h"

using engine::FormatError;
using engine::NotImplementedError;

namespace {

// All 64 bits are compared, so a value with anything in its upper half is refused too.
engine::TextureFormat FormatOf(uint64_t pixelFormat) {
    using enum engine::TextureFormat;
    switch (pixelFormat) {
        case 0:
            return PVRTC_RGB2;
        case 1:
            return PVRTC_RGBA2;
        case 2:
            return PVRTC_RGB4;
        case 3:
            return PVRTC_RGBA4;
        case 6:
            return ETC_RGB4;
        case 7:
            return DXT1;
        case 11:
            return DXT5;
        case 22:
            return ETC2_RGB;
        case 23:
            return ETC2_RGBA8;
        case 24:
            return ETC2_RGBA1;
        default:
            throw NotImplementedError("pixelFormat=" + std::to_string(pixelFormat));
    }
}

// Reads from where the stream stands and leaves it right behind the level, which the loop in
// Decode relies on. DecodeHeader has limited the size before memory is taken for it.
TextureDecoder::Data ReadLevel(engine::Stream& stream, int64_t size) {
    std::vector<uint8_t> data(static_cast<size_t>(size));
    if (stream.ReadFully(data.data(), data.size()) != data.size()) throw FormatError("The PVR file ends too early.");
    return std::make_shared<const std::vector<uint8_t>>(std::move(data));
}

}  // namespace

void PvrDecoder::DecodeHeader(engine::Stream& stream) {
    EndianBinaryReader reader(stream);
    reader.ReadUInt64();  // version and flags
    TextureFormat = FormatOf(reader.ReadUInt64());
    reader.ReadUInt64();  // colour space and channel type
    // The height comes before the width in the file.
    SourceHeight = reader.ReadInt32();
    SourceWidth = reader.ReadInt32();
    const uint32_t depth = reader.ReadUInt32();
    if (depth != 1) throw NotImplementedError("depth=" + std::to_string(depth));
    numSurface_ = reader.ReadUInt32();
    const uint32_t faces = reader.ReadUInt32();
    if (faces != 1) throw NotImplementedError("numFace=" + std::to_string(faces));
    mipMapCount_ = reader.ReadUInt32();
    if (mipMapCount_ != 1) MipMap = false;
    const uint32_t metadata = reader.ReadUInt32();
    // Skipped so that the stream stands at the first level, from which the data size and the
    // offsets are counted.
    if (metadata != 0) stream.Seek(metadata, engine::SeekOrigin::Current);

    const int64_t dataSize = stream.Length() - stream.Position();
    if (numSurface_ == 0 || dataSize % numSurface_ != 0)
        throw engine::InvalidOperationError("dataSize=" + std::to_string(dataSize) +
                                            " numSurface=" + std::to_string(numSurface_));
    // At most 32 levels also keeps the shift in LevelSize below the 32 bits of a side.
    if (SourceWidth < 1 || SourceHeight < 1 || mipMapCount_ == 0 || mipMapCount_ > 32)
        throw FormatError("The PVR file is damaged: its size can't be.");
    // Every texture has an equal share of the data, and its levels must fit into it. Levels of 32
    // and 8 bytes pass with a share of 40 but not with 39; bytes left over are allowed.
    int64_t left = dataSize / numSurface_;
    for (uint32_t level = 0; level < mipMapCount_; level++) {
        const int64_t size = LevelSize(level);
        if (size > INT32_MAX) throw engine::OutOfRangeError("A level of the PVR file is too large.");
        left -= size;
    }
    if (left < 0) throw FormatError("The PVR file ends too early.");
}

// Sides halve from level to level but stop at 1: 8 x 2 is followed by 4 x 1, 2 x 1 and 1 x 1.
int64_t PvrDecoder::LevelSize(uint32_t level) const {
    return engine::LevelBytes(TextureFormat, std::max(1, SourceWidth >> level), std::max(1, SourceHeight >> level));
}

void PvrDecoder::Decode(std::shared_ptr<engine::Stream> stream, const OnHeaderReady&) {
    DecodeHeader(*stream);
    MaxMipLevel = mipMapCount_;
    Width = SourceWidth;
    Height = SourceHeight;
    // The file holds the largest level of every texture first, then the next one.
    if (!StreamingMode) {
        RawDataList.assign(numSurface_, {});
        for (uint32_t level = 0; level < mipMapCount_; level++)
            for (auto& texture : RawDataList) texture.push_back(ReadLevel(*stream, LevelSize(level)));
        return;
    }
    SurfaceOffsetData.assign(numSurface_, {});
    int64_t offset = stream->Position();
    for (uint32_t level = 0; level < mipMapCount_; level++)
        for (auto& texture : SurfaceOffsetData) {
            // Two textures with levels of 32 and 8 bytes, starting at byte 100, get their large
            // levels at 100 and 132 and their small ones at 164 and 172.
            texture.push_back({offset, LevelSize(level)});
            offset += LevelSize(level);
        }
    // Levels are fetched later through a file opened by name, so this stream is done with; the
    // caller can't read on from it.
    stream->Close();
    Filestream = nullptr;
}

// A negative index turns into a huge size_t and fails the same check. Without an earlier Decode in
// streaming mode the list is empty and this throws.
TextureDecoder::Data PvrDecoder::GetStreamingTextureData(int32_t textureIndex, uint32_t mipLevel) const {
    if (size_t(textureIndex) >= SurfaceOffsetData.size() || mipLevel >= SurfaceOffsetData[size_t(textureIndex)].size())
        throw engine::OutOfRangeError("The picture has no texture " + std::to_string(textureIndex) + " with level " +
                                      std::to_string(mipLevel));
    const MipData& place = SurfaceOffsetData[size_t(textureIndex)][mipLevel];
    engine::FileStream file(Filename);
    file.SetPosition(place.Offset);
    return ReadLevel(file, place.dataSize);
}

// Texture 0 brings the colours and texture 1 the alpha. Decode gives both the same number of
// levels, so one index serves for the two. The list is replaced only after the last level, so an
// exception on the way leaves it as it was.
void PvrDecoder::CombineAlphaIfPossible() {
    if (RawDataList.size() != 2 || TextureFormat != engine::TextureFormat::ETC_RGB4) return;
    std::vector<Data> levels;
    for (size_t m = 0; m < RawDataList[0].size(); m++)
        levels.push_back(std::make_shared<const std::vector<uint8_t>>(
            ETCTranscoder::TranscodeCombine(*RawDataList[0][m], *RawDataList[1][m])));
    RawDataList = {std::move(levels)};
    TextureFormat = engine::TextureFormat::ETC2_RGBA8;
}

// The reverse of CombineAlphaIfPossible: colours go first and alpha second, the order expected
// there. Data and TextureFormat change together, as the blocks can't be read under the other
// format.
void PvrDecoder::SplitAlphaIfPossible() {
    if (RawDataList.size() != 1 || TextureFormat != engine::TextureFormat::ETC2_RGBA8) return;
    std::vector<Data> colors, alphas;
    for (auto& level : RawDataList[0]) {
        std::vector<uint8_t> color, alpha;
        ETCTranscoder::TranscodeSplit(*level, color, alpha);
        colors.push_back(std::make_shared<const std::vector<uint8_t>>(std::move(color)));
        alphas.push_back(std::make_shared<const std::vector<uint8_t>>(std::move(alpha)));
    }
    RawDataList = {std::move(colors), std::move(alphas)};
    TextureFormat = engine::TextureFormat::ETC_RGB4;
}
