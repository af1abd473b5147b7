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

}  // namespace

TEST(Texture, EncodedPicturesKeepTheBottomRowFirst) {
    Bytes pixels;
    for (int y = 0; y < 32; ++y) {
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
        read.ReadPixels({6, 6, 8, 8}, 0, 0);
        EXPECT_EQ(read.GetPixel(1, 1), Color::Bytes(255, 128, 0));
        EXPECT_EQ(read.GetPixel(2, 2), Color::Black) << "outside the target nothing is written";
        RenderTexture::ReleaseTemporary(target);
        EXPECT_EQ(RenderTexture::GetTemporary(8, 8, 24, TargetFormat::Default, samples), target);
    }
}

TEST(Texture, RawDataMayBeLongerButNotShorter) {
    Texture2D texture(2, 2);
    Bytes more = RedBelowGreen;
    more.resize(40);
    texture.LoadRawTextureData(more);
    EXPECT_EQ(texture.GetPixels32(), RedBelowGreen);
    EXPECT_THROW(texture.LoadRawTextureData(std::span(more).first(15)), ArgumentError);
    texture.Apply(false, true);
    EXPECT_FALSE(texture.IsReadable());
    EXPECT_THROW(texture.GetPixels32(), InvalidOperationError);
}
