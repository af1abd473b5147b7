#include "io/imaging/PvrWriter.h"

#include <random>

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

// Edges of prints: two colours lie anywhere in a block, and no half of it has one of its own. All colours are tried,
// since each sets other bits that tell the kind of block.
TEST(PvrWriter, KeepsTwoColoursInOneBlock) {
    std::mt19937 dice(7);
    auto upTo = [&](int most) { return int(dice() % uint32_t(most + 1)); };
    for (int shade : {0, 16, 32}) {  // how far both colours are shaded
        double sum = 0;
        constexpr int Blocks = 3000;
        for (int n = 0; n < Blocks; ++n) {
            int colors[2][3];
            for (auto& color : colors) {
                for (int& value : color) value = upTo(15) * 17;
            }
            Bytes rgba(64, 255), block(8);
            for (size_t i = 0; i < 16; ++i) {
                const int side = upTo(1), light = upTo(1) ? shade : -shade;
                for (size_t c = 0; c < 3; ++c) rgba[i * 4 + c] = uint8_t(std::clamp(colors[side][c] + light, 0, 255));
            }
            PvrWriter::PackBlock(rgba.data(), block.data());
            sum += ErrorOf(rgba, 4, 4, block, TextureFormat::ETC2_RGB);
        }
        EXPECT_LT(sum / Blocks, shade == 0 ? 0.01 : 3) << shade;
    }
}

TEST(PvrWriter, EachLevelIsTheSamePictureHalfAsLarge) {
    constexpr int Width = 96, Height = 40;
    Bytes halves(Width * Height * 4, 255);
    for (size_t i = 0; i < halves.size(); i += 4) halves[i + (i / 4 % Width < Width / 2 ? 0 : 2)] = 0;
    auto decoder =
        TextureDecoder::Create(std::make_shared<MemoryStream>(PvrWriter::Write({Width, Height, halves}, true)));
    decoder->Decode();
    ASSERT_EQ(decoder->MaxMipLevel, 7u);
    for (uint32_t level = 0; level < 5; ++level) {
        const int width = Width >> level, height = std::max(1, Height >> level);
        Bytes seen(size_t(width * height) * 4);
        DecodeBlocks(TextureFormat::ETC2_RGB, width, height, *decoder->GetTextureData(0, level), seen.data());
        for (int x : {0, width - 1}) {
            const uint8_t* pixel = &seen[size_t((height - 1) * width + x) * 4];
            EXPECT_NEAR(pixel[0], x == 0 ? 0 : 255, 8) << level;
            EXPECT_NEAR(pixel[2], x == 0 ? 255 : 0, 8) << level;
        }
    }
}
