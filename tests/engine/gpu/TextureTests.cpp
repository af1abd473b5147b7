/*
 * Checks how textures keep, convert and show their pixels, with row 0 at the bottom throughout.
 * Small pictures of known colours go through encoding, raw loading, scaling or a render target,
 * and single pixels are read back. The formats are checked twice, once from the texture itself and
 * once after drawing it, so that both ways have to agree on which row comes first.
 */
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/RenderTexture.h"
#include "support/Testing.h"

using namespace engine;

namespace {

using Bytes = std::vector<uint8_t>;

// Red below green, two pixels wide.
const Bytes RedBelowGreen = {255, 0, 0, 255, 255, 0, 0, 255, 0, 255, 0, 255, 0, 255, 0, 255};

// The smallest piece of data a format can hold, once in red and once in green. Two of them, one
// after the other, make a whole test texture.
struct FormatCase {
    TextureFormat format;
    Bytes red, green;  // a pixel or a block
};

}  // namespace

TEST(Texture, EncodedPicturesKeepTheBottomRowFirst) {
    Bytes pixels;
    for (int y = 0; y < 32; ++y) {
        // Red marks the lower half and blue the right half. Pixel (2, 2) is then red without blue
        // and (30, 30) blue without red, so a flip in either direction is noticed. Both lie far
        // from the borders, where JPEG would blur the colours.
        for (int x = 0; x < 32; ++x)
            pixels.insert(pixels.end(), {uint8_t(y < 16 ? 250 : 5), 5, uint8_t(x < 16 ? 5 : 250), 255});
    }
    auto texture = Texture2D::FromPixels(32, 32, pixels);
    for (const Bytes& file : {texture->EncodeToPng(), texture->EncodeToJpg(95)}) {
        auto read = Texture2D::FromEncoded(file);
        ASSERT_TRUE(read);
        EXPECT_GT(read->GetPixel(2, 2).r, 0.9f);
        EXPECT_LT(read->GetPixel(2, 2).b, 0.1f);
        EXPECT_LT(read->GetPixel(30, 30).r, 0.1f);
        EXPECT_GT(read->GetPixel(30, 30).b, 0.9f);
        // Forty bytes hold the beginning of a file but not its picture. Such a file gives an empty
        // result and no exception.
        Bytes cut(file.begin(), file.begin() + 40);
        EXPECT_FALSE(Texture2D::FromEncoded(cut));
    }
}

TEST(Texture, ReadsBackWhatWasClearedInOnePartOfATarget) {
    for (int samples : {1, 4}) {
        auto target = RenderTexture::GetTemporary(8, 8, 24, TargetFormat::Default, samples);
        ASSERT_TRUE(target);
        RenderTexture::SetActive(target);
        Graphics::Clear(true, true, {1, 0.5f, 0, 1});
        Texture2D read(8, 8, TextureFormat::RGB24);
        // The area starts at (6, 6) in a target of 8 by 8, so just 2 by 2 pixels of it exist.
        // Pixel (1, 1) comes from (7, 7) of the target, and (2, 2) has no source.
        read.ReadPixels({6, 6, 8, 8}, 0, 0);
        EXPECT_EQ(read.GetPixel(1, 1), Color::Bytes(255, 128, 0));
        EXPECT_EQ(read.GetPixel(2, 2), Color::Black) << "outside the target nothing is written";
        RenderTexture::ReleaseTemporary(target);
        // A released target is handed out again for the same size, format and samples. The test
        // still holds it, so its address cannot belong to a new one.
        EXPECT_EQ(RenderTexture::GetTemporary(8, 8, 24, TargetFormat::Default, samples), target);
    }
}

TEST(Texture, RawDataMayBeLongerButNotShorter) {
    Texture2D texture(2, 2);
    Bytes more = RedBelowGreen;
    more.resize(40);
    texture.LoadRawTextureData(more);
    // Four pixels of four bytes need 16 bytes. Of the 40 given the first 16 count and the rest is
    // ignored, while 15 are refused.
    EXPECT_EQ(texture.GetPixels32(), RedBelowGreen);
    EXPECT_THROW(texture.LoadRawTextureData(std::span(more).first(15)), ArgumentError);
    // The second argument gives up the readable copy, so this has to follow the checks that read
    // pixels.
    texture.Apply(false, true);
    EXPECT_FALSE(texture.IsReadable());
    EXPECT_THROW(texture.GetPixels32(), InvalidOperationError);
}

TEST(Texture, EveryFormatShowsItsFirstRowAtTheBottom) {
    const FormatCase cases[] = {
        {TextureFormat::RGB24, {255, 0, 0}, {0, 255, 0}},
        {TextureFormat::RGBA32, {255, 0, 0, 255}, {0, 255, 0, 255}},
        {TextureFormat::ARGB32, {255, 255, 0, 0}, {255, 0, 255, 0}},
        {TextureFormat::RGB565, {0, 0xf8}, {0xe0, 0x07}},
        {TextureFormat::ETC_RGB4, {255, 0, 0, 0, 0, 0, 0, 0}, {0, 255, 0, 0, 0, 0, 0, 0}},
        {TextureFormat::ETC2_RGB, {255, 0, 0, 0, 0, 0, 0, 0}, {0, 255, 0, 0, 0, 0, 0, 0}},
        {TextureFormat::ETC2_RGBA1, {0xf8, 0, 0, 2, 0, 0, 0, 0}, {0, 0xf8, 0, 2, 0, 0, 0, 0}},
        {TextureFormat::ETC2_RGBA8,
         {255, 0, 0, 0, 0, 0, 0, 0, 255, 0, 0, 0, 0, 0, 0, 0},
         {255, 0, 0, 0, 0, 0, 0, 0, 0, 255, 0, 0, 0, 0, 0, 0}},
        {TextureFormat::DXT1, {0, 0xf8, 0, 0, 0, 0, 0, 0}, {0xe0, 0x07, 0, 0, 0, 0, 0, 0}},
        {TextureFormat::DXT5,
         {255, 0, 0, 0, 0, 0, 0, 0, 0, 0xf8, 0, 0, 0, 0, 0, 0},
         {255, 0, 0, 0, 0, 0, 0, 0, 0xe0, 0x07, 0, 0, 0, 0, 0, 0}},
    };
    for (const FormatCase& one : cases) {
        const TextureLayout& layout = *LayoutOf(one.format);
        SCOPED_TRACE(layout.name);
        // One block wide and two high: 1 by 2 for plain formats, 4 by 8 for those in blocks of 4
        // by 4. The red data goes first and must therefore appear below.
        auto texture = std::make_shared<Texture2D>(layout.blockWidth, layout.blockHeight * 2, one.format);
        Bytes data = one.red;
        data.insert(data.end(), one.green.begin(), one.green.end());
        texture->LoadRawTextureData(data);
        texture->Apply();
        // The small textures are enlarged to 4 by 8, and without point filtering red and green
        // would mix.
        texture->filterMode = FilterMode::Point;
        auto target = RenderTexture::GetTemporary(4, 8);
        Graphics::Blit(texture, target);
        RenderTexture::SetActive(target);
        Texture2D drawn(4, 8);
        drawn.ReadPixels({0, 0, 4, 8});
        for (Texture2D* picture : {texture.get(), &drawn}) {
            // In a texture of 1 by 2, row 7 lies outside. Repeating (7 mod 2 = 1) and clamping
            // both lead to the upper row.
            Color below = picture->GetPixel(0, 0), above = picture->GetPixel(0, 7);
            EXPECT_GT(below.r - below.g, 0.9f);
            EXPECT_GT(above.g - above.r, 0.9f);
            EXPECT_EQ(below.a, 1);
        }
        RenderTexture::ReleaseTemporary(target);
    }
}

TEST(Texture, ScalesAndGrowsInPlace) {
    auto texture = Texture2D::FromPixels(2, 2, RedBelowGreen);
    texture->Scale(4, 8);
    EXPECT_EQ(texture->Height(), 8);
    EXPECT_EQ(texture->GetPixel(0, 0), (Color{1, 0, 0}));
    EXPECT_EQ(texture->GetPixel(3, 7), (Color{0, 1, 0}));
    // Row 3 of 8 has its centre at 3.5 / 8 * 2 - 0.5 = 0.375 between the two old rows, which
    // leaves 1 - 0.375 = 0.625 of red. Rows 0 and 7 fall outside the old centres and keep the pure
    // colours.
    EXPECT_NEAR(texture->GetPixel(0, 3).r, 0.625f, 0.01f);
    texture->Resize(1, 1);
    EXPECT_EQ(texture->GetPixels32().size(), 4u);
}
