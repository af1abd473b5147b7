/*
 * Builds PNG, PVR and JPEG pictures in memory and checks what decoders, transcoders and encoders
 * make of them. TextureDecoder::Create picks a reader by the first bytes, Decode fills it, and
 * GetTextureData hands out one texture at one level. Where there is a second road to the result,
 * it is the judge: libpng, the plain alpha search, or the block decoder with a limit on the loss.
 * Refusals are mostly compared by their message, and the last tests feed in damaged files.
 */
#include "PlainAlpha.h"
#include "SamplePictures.h"
#include "engine/base/Errors.h"
#include "engine/gpu/BlockDecoder.h"
#include "engine/gpu/PictureFiles.h"
#include "engine/gpu/Texture.h"
#include "io/imaging/ETC1Encoder.h"
#include "io/imaging/ETCTranscoder.h"
#include "io/imaging/Imaging.h"
#include "io/imaging/PVRTCEncoder.h"
#include "io/imaging/PngDecoder.h"
#include "io/imaging/TextureDecoder.h"
#include "io/imaging/TextureEncoder.h"
#include "support/Testing.h"

using namespace engine;
using sample::Bytes;
using sample::PngKind;
using sample::PvrKind;

namespace {

// Nothing is decoded yet, so a test can still set options such as OutputPowerOfTwo before it calls
// Decode.
std::shared_ptr<TextureDecoder> Decoder(const Bytes& file) {
    return TextureDecoder::Create(std::make_shared<MemoryStream>(file));
}
Bytes Decoded(const Bytes& file) {
    auto decoder = Decoder(file);
    decoder->Decode();
    return *decoder->GetTextureData(0, 0);
}
// The message of the failure, or "" when there is none.
template <class F>
std::string Failure(F&& call) {
    // Only Error and its children are caught. Anything else, such as std::bad_alloc, leaves the
    // helper and fails the test instead of passing as a refusal.
    try {
        call();
        return "";
    } catch (const Error& e) {
        return e.what();
    }
}

Bytes Random(size_t size, uint32_t seed) {
    // The standard fixes the numbers of mt19937, so one seed gives the same bytes on each
    // platform.
    std::mt19937 random(seed);
    Bytes bytes(size);
    for (auto& byte : bytes) byte = uint8_t(random());
    return bytes;
}

}  // namespace

TEST(Png, EveryKindReadsAsAnotherDecoderReadsIt) {
    // The odd width makes packed rows end inside a byte: 61 pixels take 7 bytes and 5 bits at
    // depth 1, and 30 and a half bytes at depth 4.
    const int width = 61, height = 37;
    const Bytes palette = Random(768, 1), cloth = sample::Cloth(256, 256);
    auto colors = [&](size_t n) { return Bytes(palette.begin(), palette.begin() + int64_t(n * 3)); };
    // An alpha list may be shorter than its palette: with {0, 9} for four colours, the last two
    // are opaque.
    const PngKind kinds[] = {{.color = PNG_COLOR_TYPE_GRAY},
                             {.color = PNG_COLOR_TYPE_RGB},
                             {.color = PNG_COLOR_TYPE_GRAY_ALPHA},
                             {.color = PNG_COLOR_TYPE_RGB_ALPHA},
                             {.color = PNG_COLOR_TYPE_RGB_ALPHA, .depth = 16},
                             {.color = PNG_COLOR_TYPE_PALETTE, .depth = 1, .palette = colors(2)},
                             {.color = PNG_COLOR_TYPE_PALETTE, .depth = 2, .palette = colors(4), .alpha = {0, 9}},
                             {.color = PNG_COLOR_TYPE_PALETTE, .depth = 4, .palette = colors(16)},
                             {.color = PNG_COLOR_TYPE_PALETTE, .depth = 8, .palette = palette, .alpha = {7, 200, 0}}};
    for (PngKind kind : kinds)
        for (int filters :
             {PNG_FILTER_NONE, PNG_FILTER_SUB, PNG_FILTER_UP, PNG_FILTER_AVG, PNG_FILTER_PAETH, PNG_ALL_FILTERS}) {
            // Each filter is used alone and then all together, so nine kinds make 54 files, and a
            // mistake in one filter can't hide behind the others.
            kind.filters = filters;
            const Bytes file = sample::Png(width, height, cloth, kind);
            EXPECT_TRUE(Decoded(file) == sample::ReadWithLibpng(file))
                << "color " << kind.color << " depth " << kind.depth << " filters " << filters;
        }
}

TEST(Png, ChunksMayBeCutAnywhere) {
    const Bytes rows = sample::Cloth(40, 30);
    const Bytes whole = sample::Png(40, 30, rows, {});
    // One byte in each chunk of image data, another chunk between them, and wrong checksums everywhere.
    Bytes file(whole.begin(), whole.begin() + 8);
    for (size_t at = 8; at < whole.size();) {
        // A chunk is length, type, data and checksum, so it takes 12 bytes more than its data. The
        // two low bytes of the length are enough for a picture this small.
        const size_t size = size_t(whole[at + 2]) << 8 | whole[at + 3], end = at + size + 12;
        auto put = [&](const char* type, const uint8_t* data, size_t count) {
            file.insert(file.end(), {0, 0, uint8_t(count >> 8), uint8_t(count)});
            file.insert(file.end(), type, type + 4);
            file.insert(file.end(), data, data + count);
            file.insert(file.end(), {1, 2, 3, 4});
        };
        const std::string type(whole.begin() + int64_t(at) + 4, whole.begin() + int64_t(at) + 8);
        // The chunks in between hold 0, 1 or 2 bytes in turn, so empty ones are met too. Image
        // data has to go on behind each of them as if nothing had come between.
        if (type == "IDAT")
            for (size_t i = 0; i < size; i++) put("IDAT", &whole[at + 8 + i], 1), put("teXt", &whole[at], i % 3);
        else
            put(type.c_str(), &whole[at + 8], size);
        at = end;
    }
    EXPECT_TRUE(Decoded(file) == Decoded(whole));
}

// Its other colours would come out opaque or clear by chance.
TEST(Png, AClearColourOutsideOfAPaletteIsAnError) {
    Bytes file = sample::Png(4, 4, sample::Cloth(4, 4), {.color = PNG_COLOR_TYPE_RGB});
    // The signature and the header chunk take 33 bytes, so the new chunks go right behind them.
    // They happen to be 33 bytes as well, 15 for the palette and 18 for the clear colour; the
    // length is given because the text holds zeros.
    const std::string_view chunks("\0\0\0\3PLTE\1\2\3crc.\0\0\0\6tRNS\0\1\0\2\0\3crc.", 33);
    file.insert(file.begin() + 33, chunks.begin(), chunks.end());
    EXPECT_THROW(Decoded(file), FormatError);
}

TEST(Png, CutOffFileKeepsItsFirstRows) {
    Bytes file = sample::Png(300, 300, sample::Cloth(300, 300), {});
    const Bytes whole = Decoded(file);
    file.resize(file.size() / 2);
    const Bytes half = Decoded(file);
    ASSERT_EQ(half.size(), whole.size());
    size_t rows = 0;
    // Decoded rows lie bottom first, so the first rows of the file are at the end and the count
    // runs backwards, 300 pixels or 1200 bytes at a time. It stops at the first row that differs.
    while (rows < 300 && std::equal(half.end() - int64_t((rows + 1) * 1200), half.end() - int64_t(rows * 1200),
                                    whole.end() - int64_t((rows + 1) * 1200)))
        rows++;
    EXPECT_GT(rows, 100u);
    EXPECT_LT(rows, 200u);
    // Rows that the file no longer holds must be zero, a row that was cut in its middle included.
    EXPECT_TRUE(std::all_of(half.begin(), half.end() - int64_t(rows * 1200), [](uint8_t b) { return b == 0; }));
}

TEST(Png, HalvesAndResizesToPowersOfTwo) {
    struct {
        int width, height, newWidth, newHeight;
    } cases[] = {{512, 512, 256, 256}, {300, 200, 256, 128}, {512, 511, 256, 256}, {1, 1, 1, 1}};
    for (auto& one : cases) {
        Bytes rows;  // red grows to the right, green downwards
        for (int y = 0; y < one.height; y++)
            for (int x = 0; x < one.width; x++)
                rows.insert(rows.end(), {uint8_t(x * 255 / one.width), uint8_t(y * 255 / one.height), 99, 255});
        auto decoder = Decoder(sample::Png(one.width, one.height, rows, {}));
        decoder->OutputPowerOfTwo = true;
        decoder->Decode();
        EXPECT_EQ(decoder->Width, one.newWidth);
        EXPECT_EQ(decoder->Height, one.newHeight);
        const Bytes small = *decoder->GetTextureData(0, 0);
        ASSERT_EQ(small.size(), size_t(one.newWidth * one.newHeight * 4));
        for (int y = 0; y < one.newHeight; y += 7)
            for (int x = 0; x < one.newWidth; x += 7) {
                // y counts from the top but the rows lie bottom first: of 256 rows, y 0 is row
                // 255.
                const uint8_t* p = &small[size_t(((one.newHeight - 1 - y) * one.newWidth + x) * 4)];
                // The slope must survive the scaling: x 126 of 256 should have a red of about
                // 125.5. The tolerance leaves room for rounding, while blue is the same everywhere
                // and must stay exact.
                ASSERT_NEAR(p[0], x * 255.0 / one.newWidth, 2.1);
                ASSERT_NEAR(p[1], y * 255.0 / one.newHeight, 2.1);
                ASSERT_EQ(p[2], 99);
            }
    }
}

TEST(Png, LandsInItsPlaceOfAnAtlas) {
    const Bytes picture = Decoded(sample::Png(8, 4, sample::Cloth(8, 4), {}));
    auto into = [&](int32_t start, int32_t targetWidth = 8) {
        PngDecoder decoder;
        // The atlas is 16 x 16 pixels with rows of 64 bytes, filled with 7 so that a byte written
        // outside of the picture's place shows.
        decoder.UseAtlas(Bytes(16 * 16 * 4, 7), 16 * 4, start);
        decoder.SetTargetWidth(targetWidth);
        decoder.Decode(std::make_shared<engine::MemoryStream>(sample::Png(8, 4, sample::Cloth(8, 4), {})), nullptr);
        // One number checks both sides: the decoder reports the 16 x 16 of the atlas, not the 8 x
        // 4 of the picture.
        EXPECT_EQ(decoder.Width * 100 + decoder.Height, 1616);
        return *decoder.GetTextureData(0, 0);
    };
    Bytes expected(16 * 16 * 4, 7);
    // The start 12 * 64 + 32 is row 12, pixel 8. Four rows of 32 bytes fill the corner up to the
    // last byte, the tightest place that still fits.
    for (size_t y = 0; y < 4; ++y) std::copy_n(&picture[y * 32], 32, &expected[(y + 12) * 64 + 32]);
    EXPECT_TRUE(into(12 * 64 + 32) == expected);
    // One pixel further right, a row would end at byte 68 of 64. Starting at row 13, the fourth
    // row would be row 16, one past the end.
    EXPECT_EQ(Failure([&] { into(12 * 64 + 36); }), "The picture doesn't fit its place in the atlas.");
    EXPECT_EQ(Failure([&] { into(13 * 64); }), "The picture doesn't fit its place in the atlas.");
    EXPECT_EQ(Failure([&] { into(0, 5); }), "Not supporting load into atlas if scaling is needed");
}

TEST(Png, RefusesWhatItCantRead) {
    const Bytes good = sample::Png(8, 8, sample::Cloth(8, 8), {});
    auto with = [&](std::initializer_list<std::pair<size_t, uint8_t>> changes) {
        Bytes file = good;
        // Checksums aren't made anew after a change. The decoder reads over wrong ones, so each
        // file gets as far as the check that it is meant for.
        for (auto [at, value] : changes) file[at] = value;
        return Failure([&] { Decoded(file); });
    };
    // Counted from the start of the file, width is at 16, height at 20, depth at 24, color model
    // at 25 and interlace at 28. Byte 33 begins the length of the next chunk.
    EXPECT_EQ(with({{25, 5}}), "Not supported color model 5");
    EXPECT_EQ(with({{28, 1}}), "Not supported interlace");
    EXPECT_EQ(with({{24, 16}, {25, 0}}), "Not supported bit depth 16 of color model 0");
    // The numbers are big-endian: 0x7f in front of the old 8 gives 0x7f000008, or 2130706440. The
    // next case changes the third byte instead, and 0x7f08 is 32520.
    EXPECT_EQ(with({{16, 0x7f}, {20, 0x7f}}), "Not supported size 2130706440 x 2130706440");
    EXPECT_EQ(with({{18, 0x7f}, {22, 0x30}}), "Not supported size 32520 x 12296");
    EXPECT_EQ(with({{33, 0xff}}), "The PNG file is damaged: a chunk has a negative length.");
    EXPECT_EQ(with({{25, 3}}), "The PNG file has no palette.");
    EXPECT_EQ(with({{24, 7}}), "Not supported bit depth 7 of color model 6");
}

TEST(TextureDecoder, KnowsFilesByTheirFirstBytes) {
    struct {
        Bytes start;
        const char* failure;
    } cases[] = {{{0xff, 0xd8, 0xff, 0xe0, 0, 0, 0, 0}, "jpeg format"},
                 {{0x13, 0xab, 0xa1, 0x5c, 0, 0, 0, 0}, "astc format"},
                 {{'G', 'I', 'F', '8', '9', 'a', 0, 0}, "Not supported format"},
                 {{0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a}, "Not enough data to determine image format, length < 8"},
                 {{0x50, 0x56, 0x52, 0x03, 0, 0, 0, 0}, ""},
                 {{0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a}, ""}};
    for (auto& one : cases) {
        auto stream = std::make_shared<MemoryStream>(one.start);
        EXPECT_EQ(Failure([&] { TextureDecoder::Create(stream); }), one.failure);
        // Create looks at the first bytes but must put the stream back, even when it fails, so
        // that whoever reads next starts at the beginning.
        EXPECT_EQ(stream->Position(), 0);
    }
}

TEST(Pvr, HoldsEveryLevelOfEveryTexture) {
    struct {
        PvrKind kind;
        TextureFormat format;
        // Bytes of one surface on each level. Sides are rounded up to whole blocks: 150 pixels are
        // 38 blocks, and 38 * 38 * 8 is 11552. That is why the smallest levels stop shrinking at
        // one block of 16 bytes, and PVRTC at 32 bytes.
        std::vector<size_t> levels;
    } cases[] = {
        {{.format = 23, .height = 256, .width = 256, .levels = 9},
         TextureFormat::ETC2_RGBA8,
         {65536, 16384, 4096, 1024, 256, 64, 16, 16, 16}},
        {{.format = 6, .height = 64, .width = 64, .surfaces = 2}, TextureFormat::ETC_RGB4, {2048}},
        {{.format = 6, .height = 150, .width = 150, .levels = 2, .metadata = 15},
         TextureFormat::ETC_RGB4,
         {11552, 2888}},
        {{.format = 22, .height = 2, .width = 16, .surfaces = 3, .levels = 3}, TextureFormat::ETC2_RGB, {32, 16, 8}},
        {{.format = 24, .height = 8, .width = 4}, TextureFormat::ETC2_RGBA1, {16}},
        {{.format = 2, .height = 8, .width = 8, .levels = 4}, TextureFormat::PVRTC_RGB4, {32, 32, 32, 32}},
        {{.format = 11, .height = 4, .width = 5}, TextureFormat::DXT5, {32}},
    };
    TestFolder folder;
    for (auto& one : cases) {
        size_t total = 0;
        for (size_t size : one.levels) total += size * one.kind.surfaces;
        const Bytes data = Random(total, uint32_t(total)), file = sample::Pvr(one.kind, data);
        // The stream is a temporary and gone at the end of this statement, before a decoder opens
        // the file.
        FileStream(folder.File("x.pvr"), FileMode::Create).Write(file.data(), file.size());
        // Both ways must give the same bytes, though a streaming decoder shows no Filestream after
        // Decode.
        for (bool streaming : {false, true}) {
            auto decoder = TextureDecoder::Create(folder.File("x.pvr"), streaming);
            decoder->Decode();
            EXPECT_EQ(decoder->TextureFormat, one.format);
            EXPECT_EQ(decoder->MaxMipLevel, one.levels.size());
            EXPECT_EQ(decoder->Filestream == nullptr, streaming);
            auto at = data.begin();
            // The file holds all surfaces of one level before the next level, so the loops must
            // nest this way for the running position to match.
            for (uint32_t level = 0; level < one.levels.size(); level++)
                for (uint32_t texture = 0; texture < one.kind.surfaces; texture++) {
                    auto end = at + int64_t(one.levels[level]);
                    EXPECT_TRUE(*decoder->GetTextureData(int32_t(texture), level) == Bytes(at, end)) << one.kind.format;
                    at = end;
                }
            EXPECT_THROW(decoder->GetTextureData(0, uint32_t(one.levels.size())), OutOfRangeError);
        }
    }
}

TEST(Pvr, RefusesWhatItCantRead) {
    // Eight bytes are one 4 x 4 block, just what the default kind needs, so each case fails by the
    // field that it changes.
    const Bytes block(8);
    auto failure = [&](const PvrKind& kind, const Bytes& data) {
        return Failure([&] { Decoder(sample::Pvr(kind, data))->Decode(); });
    };
    EXPECT_EQ(failure({.format = 4}, block), "pixelFormat=4");
    // The format is a number of 64 bits, and the message must show both halves of it.
    EXPECT_EQ(failure({.format = 0x0808080861626772}, block), "pixelFormat=578721384203708274");
    EXPECT_EQ(failure({.depth = 2}, block), "depth=2");
    EXPECT_EQ(failure({.faces = 6}, block), "numFace=6");
    // 100 bytes can't be shared evenly among three surfaces; one would be left over.
    EXPECT_EQ(failure({.surfaces = 3}, Bytes(100)), "dataSize=100 numSurface=3");
    EXPECT_EQ(failure({.surfaces = 0}, block), "dataSize=8 numSurface=0");
    // A height of 8 needs two blocks, or 16 bytes, and only 8 are there.
    EXPECT_EQ(failure({.height = 8}, block), "The PVR file ends too early.");
    EXPECT_EQ(failure({.levels = 0xffffffff}, block), "The PVR file is damaged: its size can't be.");
    EXPECT_EQ(failure({.height = 0x7fffffff, .width = 0x7fffffff}, block), "A level of the PVR file is too large.");
}

TEST(Pvr, ColourAndAlphaBecomeOnePicture) {
    const Bytes cloth = sample::Cloth(256, 256);
    Bytes data = ETC1Encoder::EncodeETC1(cloth, 256, 256);
    const Bytes color = data, alpha = ETC1Encoder::EncodeETC1Alpha(cloth, 256, 256);
    data.insert(data.end(), alpha.begin(), alpha.end());
    auto decoder = Decoder(sample::Pvr({.height = 256, .width = 256, .surfaces = 2}, data));
    decoder->Decode();
    EXPECT_EQ(decoder->TextureCount(), 2);
    decoder->CombineAlphaIfPossible();
    EXPECT_EQ(decoder->TextureCount(), 1);
    EXPECT_EQ(decoder->TextureFormat, TextureFormat::ETC2_RGBA8);
    const Bytes both = *decoder->GetTextureData(0, 0);
    // A block of ETC2_RGBA8 is 8 bytes of alpha followed by 8 bytes of colour. The colour must be
    // copied unchanged, so the first colour block is found again at byte 8.
    EXPECT_TRUE(std::equal(color.begin(), color.begin() + 8, both.begin() + 8));
    Bytes pixels(cloth.size());
    DecodeBlocks(TextureFormat::ETC2_RGBA8, 256, 256, both, pixels.data());
    EXPECT_GT(sample::Psnr(cloth, pixels, 4), 33);

    decoder->SplitAlphaIfPossible();
    EXPECT_EQ(decoder->TextureCount(), 2);
    // Colour comes back bit for bit, but alpha was packed anew on both ways. It is therefore
    // compared as pixels below, with a limit on the loss.
    EXPECT_TRUE(*decoder->GetTextureData(0, 0) == color);
    Bytes before(cloth.size()), after(cloth.size());
    DecodeBlocks(TextureFormat::ETC_RGB4, 256, 256, alpha, before.data());
    DecodeBlocks(TextureFormat::ETC_RGB4, 256, 256, *decoder->GetTextureData(1, 0), after.data());
    EXPECT_GT(sample::Psnr(before, after), 33);

    // A picture with one surface has no alpha to combine, so the call must leave its format alone.
    auto single = Decoder(sample::Pvr({.format = 22}, Bytes(8)));
    single->Decode();
    single->CombineAlphaIfPossible();
    EXPECT_EQ(single->TextureFormat, TextureFormat::ETC2_RGB);
}

TEST(Alpha, FastSearchFindsWhatThePlainOneFinds) {
    std::mt19937 random(3);
    uint8_t alpha[16], plain[8], fast[8];
    for (int round = 0; round < 30000; round++) {
        // The highest value is low + range - 1, which stays within 255. Small ranges and few
        // different values are drawn on purpose: with values = 1 the block is solid, with 16 each
        // pixel is drawn for itself.
        const int low = int(random() % 256), range = int(random() % uint32_t(256 - low)) + 1,
                  values = int(random() % 16) + 1;
        for (int i = 0; i < 16; i++)
            alpha[i] = i < values ? uint8_t(low + int(random() % uint32_t(range))) : alpha[random() % uint32_t(values)];
        EncodeAlphaPlainly(alpha, plain);
        ETCTranscoder::EncodeA8_R11_Inline(alpha, fast);
        ASSERT_TRUE(std::equal(plain, plain + 8, fast)) << round;

        // The same for the pixels of an ETC1 block.
        uint8_t block[8], pixels[64];
        // A quarter of the bytes is forced to zero, which makes dark and flat blocks far more
        // common than chance would.
        for (auto& byte : block) byte = uint8_t(random() % 4 ? random() : 0);
        // Bit 1 of byte 3 says that the second half is stored as a difference to the first.
        // Clearing bit 2 of the green byte keeps that difference at 0 to 3, so only a sum above 31
        // is left to rule out.
        if (block[3] & 2) block[1] &= 0xfb;  // green must not leave its range
        if ((block[3] & 2) && (block[1] >> 3) + (block[1] & 3) > 31) block[1] = 0;
        DecodeEtc1Block(block, pixels);
        // Red and blue may leave their range, and such blocks aren't compared. A byte of 0x04 has
        // base 0 and difference -4, so the sum is negative.
        if ((block[3] & 2) && (((block[0] >> 3) + (block[0] & 7) - (block[0] & 4 ? 8 : 0)) & ~31)) continue;
        if ((block[3] & 2) && (((block[2] >> 3) + (block[2] & 7) - (block[2] & 4 ? 8 : 0)) & ~31)) continue;
        // The transcoder works in place and overwrites the block, so the green values that serve
        // as alpha are taken from the pixels decoded before.
        for (int i = 0; i < 16; i++) alpha[i] = pixels[i * 4 + 1];
        EncodeAlphaPlainly(alpha, plain);
        ETCTranscoder::ETCTranscodeBlockETC1_R11EAC_Inline(block);
        ASSERT_TRUE(std::equal(plain, plain + 8, block)) << round;
    }
}

TEST(Alpha, SolidBlocks) {
    auto transcoded = [](Bytes block) {
        ETCTranscoder::ETCTranscodeBlockETC1_R11EAC_Inline(block.data());
        return block;
    };
    const Bytes opaque = {255, 0, 0, 0, 0, 0, 0, 0};
    EXPECT_EQ(transcoded({0xff, 0xff, 0xff, 0, 0, 0, 0, 0}), opaque);
    // Only one half is opaque: the other must not be lost.
    EXPECT_NE(transcoded({0xf0, 0xf0, 0xf0, 0, 0, 0, 0, 0}), opaque);
    Bytes block(8);
    ETCTranscoder::EncodeA8_R11_Inline(Bytes(16, 100).data(), block.data());
    // Minimum and maximum are 100, so the base is 0x64 and the multiplier 1. Table 13 is the first
    // with a modifier of 0, at index 4, which gives 0x1d; sixteen times the bits 100 make the
    // other six bytes.
    EXPECT_EQ(block, (Bytes{0x64, 0x1d, 0x92, 0x49, 0x24, 0x92, 0x49, 0x24}));
    // Two blocks of one part can't be paired with a single block of the other.
    EXPECT_THROW(ETCTranscoder::TranscodeCombine(Bytes(16), Bytes(8)), ArgumentError);
}

TEST(Encoders, PicturesStayLikeThemselves) {
    const Bytes cloth = sample::Cloth(256, 128, 5);
    Bytes pixels(cloth.size());
    const Bytes etc = ETC1Encoder::EncodeETC1(cloth, 256, 128);
    // Eight bytes for 16 pixels make half a byte per pixel: 256 * 128 / 2.
    EXPECT_EQ(etc.size(), 16384u);
    DecodeBlocks(TextureFormat::ETC_RGB4, 256, 128, etc, pixels.data());
    EXPECT_GT(sample::Psnr(cloth, pixels), 32);
    DecodeBlocks(TextureFormat::PVRTC_RGBA4, 256, 128, PVRTCEncoder::EncodeToPVRTC(cloth, 256, 128), pixels.data());
    EXPECT_GT(sample::Psnr(cloth, pixels, 4), 27);

    // Sides that are no multiple of four, and colours at the ends of the range.
    for (uint8_t v : {0, 128, 255}) {
        // 7 x 5 pixels need 2 x 2 blocks, whose edges reach past the picture and have to be filled
        // with something that doesn't spoil the rest.
        const Bytes flat(7 * 5 * 4, v);
        Bytes back(flat.size());
        DecodeBlocks(TextureFormat::ETC_RGB4, 7, 5, ETC1Encoder::EncodeETC1(flat, 7, 5), back.data());
        EXPECT_GT(sample::Psnr(flat, back), 40);
    }
    // The pixels are enough for 128 rows only. One row more is answered with an empty result, not
    // with an exception.
    EXPECT_TRUE(ETC1Encoder::EncodeETC1(cloth, 256, 129).empty());

    Bytes blocks(64);
    for (size_t i = 0; i < 64; i++) blocks[i] = uint8_t(i);
    // Whole blocks are picked, not pixels mixed. 16 x 8 pixels are two rows of four blocks, and
    // the half keeps blocks 0 and 2 of the first row, which start at bytes 0 and 16.
    Bytes half = ETC1Encoder::HalfScaleETC1(blocks, 16, 8);
    EXPECT_EQ(half, (Bytes{0, 1, 2, 3, 4, 5, 6, 7, 16, 17, 18, 19, 20, 21, 22, 23}));
}

TEST(Textures, AreMadeFromOneStoredLevel) {
    Bytes data;
    // Five levels from 1024 down to 64, each at half a byte per pixel.
    for (int side = 1024; side >= 64; side /= 2) data.resize(data.size() + size_t(side * side / 2));
    auto decoder = Decoder(sample::Pvr({.height = 1024, .width = 1024, .levels = 5}, data));
    decoder->Decode();
    struct {
        uint32_t level;
        int minimum, width;
    } cases[] = {{0, 0, 1024}, {10, 0, 64}, {3, 512, 512}, {3, 2000, 1024}, {2, 100, 256}};
    for (auto& one : cases) {
        auto texture = decoder->CreateTexture(false, true, 0, one.level, one.minimum);
        EXPECT_EQ(texture->Width(), one.width);
        EXPECT_EQ(texture->name, "NewlyCreated");
    }
    Texture2D texture(4, 4, TextureFormat::ETC_RGB4);
    EXPECT_FALSE(TextureExtensionMethods::LoadImageRaw(texture, *decoder, 0, false, 7));
    // Here the size isn't a minimum: 300 leads to level 2 with a side of 256, although level 1
    // would be large enough.
    EXPECT_EQ(decoder->GetMipLevel(300), 2);
}

TEST(Textures, ArePackedByFormat) {
    const Bytes cloth = sample::Cloth(64, 64);
    auto skin = Texture2D::FromPixels(64, 64, cloth);
    skin->name = "skin";
    auto etc = TextureEncoder::Compress(skin),
         pvrtc = TextureEncoder::Compress(skin, TextureEncoder::CompFormat::PVRTC);
    EXPECT_EQ(etc->name, "skin_ETC1_RT");
    EXPECT_EQ(etc->PixelFormat(), TextureFormat::ETC_RGB4);
    EXPECT_EQ(pvrtc->name, "skin_PVRTC_RT");
    EXPECT_EQ(pvrtc->PixelFormat(), TextureFormat::PVRTC_RGB4);
    // A texture that is packed already gives null, as does format 3. Callers have to check for
    // that, and also expect the exception below once Apply was called with true as its second
    // argument.
    EXPECT_FALSE(TextureEncoder::Compress(etc));
    EXPECT_FALSE(TextureEncoder::Compress(skin, TextureEncoder::CompFormat(3)));
    skin->Apply(false, true);
    EXPECT_THROW(TextureEncoder::Compress(skin), InvalidOperationError);
}

// Damaged pictures end in an error or in a picture of the declared size.
// What other players upload.
TEST(Pictures, ClaimNoMoreThanTheyHold) {
    const Bytes png = sample::Png(8, 8, sample::Cloth(8, 8), {});
    EXPECT_TRUE(engine::ReadPicture(png));
    Bytes greedy(png.begin(), png.begin() + 33);  // signature and header, then 2 GB of text
    greedy.insert(greedy.end(), {0x7f, 0xff, 0xff, 0xf0, 't', 'E', 'X', 't', 'a', 0, 'b'});
    EXPECT_FALSE(engine::ReadPicture(greedy));

    const Bytes jpeg = engine::WriteJpeg(64, 64, sample::Cloth(64, 64), 80);
    EXPECT_TRUE(engine::ReadPicture(jpeg));
    // Half a JPEG is refused as a whole, unlike a cut PNG in PngDecoder, which keeps the rows it
    // has.
    EXPECT_FALSE(engine::ReadPicture(std::span(jpeg).first(jpeg.size() / 2)));
    Bytes huge = jpeg;
    const uint8_t size[] = {0x08, 0, 64, 0, 64};  // in the frame's header
    auto at = std::search(huge.begin(), huge.end(), std::begin(size), std::end(size));
    ASSERT_NE(at, huge.end());
    // These are the high bytes of height and width, so both sides grow from 64 to 0x3e40, or
    // 15936, while the data stays that of a small picture.
    at[1] = at[3] = 0x3e;
    EXPECT_FALSE(engine::ReadPicture(huge));

    Bytes deep;  // the same grey with 16 bits
    // Each pixel is four samples of two bytes. 0x6464 becomes 100 whether the low byte is dropped
    // or the value is divided by 257, so the expected grey doesn't depend on the way of rounding.
    for (int i = 0; i < 16; ++i) deep.insert(deep.end(), {100, 100, 100, 100, 100, 100, 255, 255});
    auto read = engine::ReadPicture(sample::Png(4, 4, deep, {.depth = 16}));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->rgba[0], 100);
}

TEST(Pictures, DamageNeverHarms) {
    std::vector<Bytes> files;
    const Bytes cloth = sample::Cloth(128, 64);
    for (int color : {0, 2, 3, 4, 6})
        files.push_back(sample::Png(
            20, 20, cloth, {.color = color, .chunkSize = 200, .palette = color == 3 ? Random(768, 2) : Bytes()}));
    files.push_back(sample::Png(33, 9, cloth, {.color = 3, .depth = 2, .palette = Random(12, 2), .alpha = {1, 2}}));
    files.push_back(sample::Png(33, 9, cloth, {.depth = 16}));
    files.push_back(sample::Pvr({.format = 23, .height = 16, .width = 16, .levels = 5}, Random(800, 3)));
    // 12 x 10 pixels are 3 x 3 blocks of 8 bytes, and two surfaces make the 144.
    files.push_back(sample::Pvr({.height = 12, .width = 10, .surfaces = 2, .metadata = 7}, Random(144, 3)));
    // The seed is fixed, so a round that fails can be repeated. MUTATIONS sets another number of
    // rounds for a longer run.
    std::mt19937 random(11);
    const int rounds = getenv("MUTATIONS") ? atoi(getenv("MUTATIONS")) : 3000;
    int read = 0;
    for (int i = 0; i < rounds; i++) {
        Bytes file = files[size_t(i) % files.size()];
        for (uint32_t n = random() % 5; n-- > 0;) {
            // About half of the changes hit the first 70 bytes, where the headers are; spread
            // evenly, most would land in image data. Up to four bytes change, and with none the
            // file may stay whole.
            const size_t at = random() % (random() % 2 ? std::min<size_t>(file.size(), 70) : file.size());
            // Most bytes become random. The others turn to 0xff, which makes lengths and sizes
            // huge, or have a single bit flipped, which stays close to a valid value.
            file[at] = random() % 3 ? uint8_t(random()) : random() % 2 ? 0xff : uint8_t(file[at] ^ 1u << random() % 8);
        }
        if (random() % 5 == 0) file.resize(random() % file.size());
        try {
            auto decoder = Decoder(file);
            decoder->OutputPowerOfTwo = random() % 4 == 0;
            decoder->Decode();
            decoder->CombineAlphaIfPossible();
            // Whoever uploads the texture relies on this: the data must have just the size that
            // format, width and height call for, however damaged the file was.
            const int64_t size = LevelBytes(decoder->TextureFormat, decoder->Width, decoder->Height);
            ASSERT_EQ(int64_t(decoder->GetTextureData(0, 0)->size()), size);
            if (CanDecodeBlocks(decoder->TextureFormat)) {
                Bytes pixels(size_t(decoder->Width) * size_t(decoder->Height) * 4);
                DecodeBlocks(decoder->TextureFormat, decoder->Width, decoder->Height, *decoder->GetTextureData(0, 0),
                             pixels.data());
            }
            read++;
        } catch (const Error&) {
        }
    }
    // More than a tenth of the files must still be read, or the checks above would hardly run and
    // the test would pass on refusals alone.
    EXPECT_GT(read, rounds / 10);
}
