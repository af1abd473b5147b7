#include "io/imaging/PvrWriter.h"

#include "SamplePictures.h"
#include "engine/file/Stream.h"
#include "engine/gpu/BlockDecoder.h"
#include "io/imaging/ETC1Encoder.h"
#include "io/imaging/TextureDecoder.h"
#include "support/Testing.h"

using namespace engine;
using sample::Bytes;

namespace {

// The mean distance of the colours, as the game sees the packed picture.
double ErrorOf(const Bytes& rgba, int width, int height, const Bytes& blocks, TextureFormat format) {
    Bytes seen(rgba.size());
    DecodeBlocks(format, width, height, blocks, seen.data());
    double sum = 0;
    for (size_t i = 0; i < rgba.size(); ++i) {
        if (i % 4 != 3) sum += std::abs(rgba[i] - seen[i]);
    }
    return sum / double(rgba.size() / 4 * 3);
}

}  // namespace

TEST(PvrWriter, PacksPicturesBetterThanTheGameCan) {
    Bytes sky(128 * 96 * 4, 255);
    for (int i = 0; i < 128 * 96; ++i) {
        int x = i % 128, y = i / 128;
        sky[size_t(i) * 4] = uint8_t(250 - y / 2), sky[size_t(i) * 4 + 1] = uint8_t(200 - x / 3 - y / 4);
        sky[size_t(i) * 4 + 2] = uint8_t(60 + x);
    }
    Bytes cloth = sample::Cloth(128, 96);
    for (size_t i = 3; i < cloth.size(); i += 4) cloth[i] = 255;
    struct {
        const Bytes& rgba;
        double most;
    } cases[] = {{sky, 0.8}, {cloth, 3}};
    for (auto& one : cases) {
        auto decoder = TextureDecoder::Create(
            std::make_shared<MemoryStream>(PvrWriter::Write({128, 96, one.rgba}, /*levels*/ true)));
        decoder->Decode();
        EXPECT_EQ(decoder->Width, 128);
        EXPECT_EQ(decoder->Height, 96);
        EXPECT_EQ(decoder->MaxMipLevel, 8u);
        double error = ErrorOf(one.rgba, 128, 96, *decoder->GetTextureData(0, 0), TextureFormat::ETC2_RGB);
        double quick = ErrorOf(one.rgba, 128, 96, ETC1Encoder::EncodeETC1(one.rgba, 128, 96), TextureFormat::ETC_RGB4);
        EXPECT_LT(error, one.most);
        EXPECT_LT(error, quick * 0.9);
    }
}

TEST(PvrWriter, KeepsWhatIsClear) {
    Bytes cloth = sample::Cloth(256, 256), seen(cloth.size());
    auto decoder = TextureDecoder::Create(std::make_shared<MemoryStream>(PvrWriter::Write({256, 256, cloth})));
    decoder->Decode();
    ASSERT_EQ(decoder->TextureFormat, TextureFormat::ETC2_RGBA8);
    DecodeBlocks(TextureFormat::ETC2_RGBA8, 256, 256, *decoder->GetTextureData(0, 0), seen.data());
    int far = 0;
    for (size_t i = 3; i < cloth.size(); i += 4) far += std::abs(cloth[i] - seen[i]) > 40;
    EXPECT_LT(far, 100);
}
