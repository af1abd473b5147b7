/*
 * Builds garment archives in memory, reads them through EfaBundle or the older EfaLoader, and
 * checks what is kept when bytes are changed or missing. Garment writes its members in a fixed
 * order and Read preloads the result, so the archive tests differ mainly in what they insert or
 * damage. Reading runs from front to back and a fault costs the members behind it, which makes the
 * order of the Add calls part of each expectation. Other tests check definitions, tints and layer
 * names without an archive.
 */
#include "SampleFigure.h"
#include "assets/efa/archive/EfaBundle.h"
#include "assets/efa/archive/EfaWriter.h"
#include "assets/fob/FobLoader.h"
#include "character/import/EfaLoader.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/run/Task.h"
#include "io/compression/ZipStreamReader.h"
#include "io/imaging/SamplePictures.h"
#include "io/imaging/TextureDecoder.h"
#include "support/Allocations.h"
#include "support/Testing.h"

using namespace engine;
using namespace Kovrel::Efa;
using sample::Bytes;
using namespace std::string_literals;

static const Bytes& Cloth() {
    static const Bytes png = sample::Png(16, 8, sample::Cloth(16, 8), {});
    return png;
}
static Bytes TextBytes(std::string_view text) {
    return {text.begin(), text.end()};
}

// A whole garment; `more` adds what comes before its definition.
static Bytes Garment(const std::function<void(ZipWriter&)>& more = {}) {
    MemoryStream file;
    ZipWriter zip(file);
    zip.Add("dress.fob", sample::Figure().Write());
    zip.Add("Tex/Cloth.PNG", Cloth(), true);
    // What `more` adds lands behind the mesh and the picture but ahead of the pose and the
    // definition. A fault in it therefore leaves one loader, one texture and no definition.
    if (more) more(zip);
    zip.Add("pose.fob", sample::Pose());
    zip.Add("dress.fop",
            TextBytes("<asset parentNode='Bip01 Head' heel='0.05'><Color mtl='m' field='.c' value='1,0,0'/>"
                      "</asset>"));
    zip.Finish();
    return file.Bytes();
}

static std::unique_ptr<EfaBundle> Read(const Bytes& file) {
    // The path mixes both slashes because AssetId turns either into a colon.
    auto bundle = std::make_unique<EfaBundle>("3DPackages/Material\\dress.efa");
    MemoryStream stream(file);
    bundle->Preload(stream);
    // Loaded is expected even of a damaged archive or of plain text; Complete tells whether
    // everything was read.
    EXPECT_TRUE(bundle->Loaded);
    return bundle;
}

TEST(Efa, AnArchiveIsReadInItsOrder) {
    auto bundle = Read(Garment([](ZipWriter& zip) {
        zip.Add("tex/cloth.etc2.pvr", TextBytes("never looked at: the first picture of a key counts"));
        zip.Add("Model.FOB", TextBytes("no such kind"));
        zip.Add("notes/", {});
    }));
    EXPECT_TRUE(bundle->Complete);
    EXPECT_EQ(bundle->AssetId, "3DPackages:Material:dress.efa");
    // The two are dress.fob and pose.fob. Model.FOB is passed over, so case matters in this
    // ending, while the picture Tex/Cloth.PNG is taken in spite of its capitals.
    ASSERT_EQ(bundle->FobLoaders.size(), 2u);
    EXPECT_EQ(bundle->FobLoaders[0]->Filename, "dress.fob");
    EXPECT_TRUE(bundle->HasAnimations());
    ASSERT_EQ(bundle->DecompressedTextures.size(), 1u);
    EXPECT_EQ(bundle->DecompressedTextures.At("tex/CLOTH")->Width, 16);
    EXPECT_EQ(bundle->AssetDefinition->ParentNode, "Bip01 Head");
    EXPECT_EQ(bundle->MaterialCustomizer->AssetId, bundle->AssetId);
    EXPECT_EQ(bundle->MaterialCustomizer->items[0].color_val, Color(1, 0, 0));
}

TEST(Efa, WhatStandsBeforeADamageIsKept) {
    const Bytes whole = Garment();
    const std::string_view text(reinterpret_cast<const char*>(whole.data()), whole.size());
    // The first match is the name in the member's own header, since a ZIP repeats all names in a
    // directory at its end. The name has 8 bytes, so the changed byte at pose + 30 lies 22 bytes
    // behind it and the cut at pose + 40 comes 32 bytes behind it.
    const size_t pose = text.find("pose.fob");
    Bytes changed = whole;
    changed[pose + 30] ^= 0x55;
    const Bytes files[] = {
        Garment([](ZipWriter& zip) {
            // A picture that can't be read ends the reading just as a broken archive does: the
            // pose behind it is lost too.
            zip.Add("photo.jpg", {0xFF, 0xD8, 0, 0, 0, 0, 0, 0, 0});
        }),
        {whole.begin(), whole.begin() + std::ptrdiff_t(pose) + 40},
        changed,
    };
    for (const Bytes& file : files) {
        auto bundle = Read(file);
        EXPECT_FALSE(bundle->Complete);
        EXPECT_EQ(bundle->FobLoaders.size(), 1u);
        EXPECT_EQ(bundle->DecompressedTextures.size(), 1u);
        EXPECT_EQ(bundle->AssetDefinition, nullptr);
    }
    EXPECT_FALSE(Read(TextBytes("<html>Please log in</html>"))->Complete);
}

// A few kilobytes that would fill the memory: nothing that she wears comes near it.
TEST(Efa, AMemberThatIsFarTooLargeIsADamage) {
    const Bytes file = Garment([](ZipWriter& zip) { zip.Add("huge.png", Bytes(size_t(200) << 20)); });
    // Reset only after Garment has run, or the 200 MiB buffer made for the member would be counted
    // as the reader's.
    largestAllocation = 0;
    auto bundle = Read(file);
    EXPECT_LT(largestAllocation, size_t(100) << 20);
    EXPECT_FALSE(bundle->Complete);
    EXPECT_EQ(bundle->FobLoaders.size(), 1u);
}

// Archives that are in order as such, around members with a few changed, missing or doubled bytes; in some the archive
// itself is damaged too.
static Bytes Damaged(uint32_t seed, bool withPictures) {
    // Every choice comes from this one generator, so the seed in a failure message rebuilds the
    // same archive with the same standard library. An added or moved call of random() changes the
    // archives of all seeds.
    std::mt19937 random(seed);
    // The max keeps the modulus above 0: a count of 0 gives 0.
    auto below = [&](size_t count) { return size_t(random() % uint32_t(std::max<size_t>(1, count))); };
    auto damage = [&](Bytes bytes) {
        static constexpr uint8_t Extremes[] = {0, 1, 0x7F, 0x80, 0xFF};
        // Between 0 and 3 rounds, so some members stay whole.
        for (size_t left = below(4); left > 0; --left) {
            // A piece has 1 to 8 bytes, cut off at the end: with 10 bytes, at = 8 and a drawn
            // length of 6, it has 2. If earlier rounds have erased everything, at and size are
            // both 0 and no kind does anything.
            const size_t at = below(bytes.size()), size = std::min(bytes.size() - at, 1 + below(8));
            const auto from = bytes.begin() + std::ptrdiff_t(at), to = from + std::ptrdiff_t(size);
            const int kind = int(random() % 4);
            // Copied before the change, because insert may move the buffer and must not read from
            // the vector it is growing.
            const Bytes piece(from, to);
            if (kind == 0) std::fill(from, to, Extremes[random() % 5]);
            if (kind == 1) std::generate(from, to, [&] { return uint8_t(random()); });
            if (kind == 2) bytes.erase(from, to);
            if (kind == 3) bytes.insert(to, piece.begin(), piece.end());
        }
        return bytes;
    };
    MemoryStream file;
    ZipWriter zip(file);
    const bool store = random() % 2;
    std::vector<std::pair<const char*, Bytes>> members{
        {"dress.fob", sample::Figure().Write()},
        {"pose.fob", sample::Pose()},
        {"dress.fop", TextBytes("<a heel='1'><BlendLayer mtl='m'/></a>")},
    };
    if (withPictures) members.insert(members.end(), {{"cloth.png", Cloth()}, {"a.pvr", sample::Pvr({}, Bytes(8))}});
    std::shuffle(members.begin(), members.end(), random);  // reading ends at the first fault
    for (auto& [name, content] : members) zip.Add(name, damage(content), store);
    zip.Finish();
    Bytes bytes = file.Bytes();
    // About one archive in eight goes through damage again as a whole, which can hit its headers
    // as well.
    return random() % 8 ? bytes : damage(std::move(bytes));
}

TEST(Efa, DamagedArchivesDoNoHarm) {
    Log::SetPrinted(true, false, false);
    // The variable sets another number of seeds. Text that is no number counts as 0, and then the
    // check of `complete` at the end fails.
    const char* many = getenv("DAMAGED_ARCHIVES");
    int complete = 0;
    for (uint32_t seed = 0, count = many ? uint32_t(atoi(many)) : 500; seed < count; ++seed) {
        const bool withPictures = seed % 2;  // pixels may take a thousand times as much as their file
        const Bytes file = Damaged(seed, withPictures);
        largestAllocation = 0;
        complete += Read(file)->Complete;
        // For even seeds the limit grows with the file: at 2,000 bytes no single allocation may
        // reach 270,000.
        ASSERT_TRUE(withPictures || largestAllocation < 70000 + file.size() * 100) << "archive " << seed;
    }
    // Guards the test itself: if nearly all archives broke early, the loop would prove little
    // about the later stages.
    EXPECT_GT(complete, 10);
    Log::SetPrinted(true, true);
}

TEST(Efa, SeveralArchivesAreReadAtOnce) {
    // Colour and alpha in two pictures, which become one.
    const Bytes file = Garment([](ZipWriter& zip) { zip.Add("skin.pvr", sample::Pvr({.surfaces = 2}, Bytes(16))); });
    std::vector<Task<std::unique_ptr<EfaBundle>>> tasks;
    // The tasks hold `file` by reference, so it has to live until the last Wait. Each makes its
    // own stream and bundle.
    for (int i = 0; i < 32; ++i) tasks.push_back(engine::Run([&] { return Read(file); }));
    for (auto& task : tasks) {
        auto& bundle = *task.Wait().Result();
        EXPECT_TRUE(bundle.Complete);
        EXPECT_EQ(bundle.DecompressedTextures.At("skin")->TextureFormat, TextureFormat::ETC2_RGBA8);
    }
}

TEST(Efa, DefinitionsSayWhatAPieceChanges) {
    struct Case {
        std::string xml;
        const char* expected;  // heights, then the items
    };
    // A comma in a height is skipped, so "1,5" is 15, while in a colour it parts the channels. A
    // height that can't be held stays unset. Items count at any depth below the root, but not as
    // the root itself. Of two colours for the same field the first stays, and a BlendLayer without
    // fname adds nothing.
    const Case cases[] = {
        {"<a heel='1,5' shoe='abc'/>", "15 -"},
        {"<a heel='1e39' shoe='1e3'/>", "- 1000"},  // no float holds it
        {"<Color mtl='m' field='f' value='1,1,1'/>", "- -"},
        {"<a><Color mtl='m' field='f' value='1,0.5'/><BlendLayer mtl='m'/><BlendLayer mtl='h' fname='a.etc2.pvr'/>"
         "<Color mtl='m' field='f' value='0,0,0'/></a>",
         "- - m.f.color:Color=1,0.5 [none,none][none,none] h..filename:Texture=a [none,none][none,none]"},
        {"<a><b><Tex mtl='m' field='Skin_Bitmap01' value='Skin.png'/></b><Tex mtl='m' field='diffuse' value='x'/></a>",
         "- - m.Skin_Bitmap01.filename:Texture=Skin [none,none][none,none]"},
        {"<a shoe='1'><b>", "- -"},
        {"\xFF\xFE<\0a\0/\0>\0"s, "- -"},
    };
    for (const Case& one : cases) {
        AssetXMLParser definition;
        MemoryStream stream(TextBytes(one.xml));
        // The unclosed document is the one that fails, and it gives up the shoe height already
        // seen in its root. Bad numbers are no failure.
        EXPECT_EQ(definition.Parse(stream), one.xml != "<a shoe='1'><b>") << definition.ErrorStr();
        std::string text = definition.HasHeelHeight ? Format7(definition.HeelHeight) : "-";
        text += definition.HasShoeHeight ? " " + Format7(definition.ShoeHeight) : " -";
        for (auto& item : definition.MaterialCustomizer->items) text += " " + item.ToString();
        EXPECT_EQ(text, one.expected);
    }
}

TEST(Efa, ColoursTintWhatTheyAreFor) {
    MaterialCustomizer customizer;
    customizer.AddColor("eye_color", {0.25f, 1, 0});
    ASSERT_EQ(customizer.items.size(), 2u);
    EXPECT_EQ(customizer.items[1].ToString(), "eye_color_R..Eye_Color.color:=0.25,1,0 [none,none][none,none]");
    EXPECT_THROW(customizer.AddColor("face_shape", {}), ArgumentError);
    MaterialCustomItem item;
    item.type = "Float";
    item.parameter = "opacity_percent";
    // Percent become 0 to 255 and the name loses its ending: 50 gives 127.5, cut to 127. Values
    // outside are clamped, and text counts as 0.
    for (auto [percent, value] : {std::pair{"50", "127"}, {"150", "255"}, {"-10", "0"}, {"abc", "0"}}) {
        item.value = percent;
        customizer.AddItem(item);
        EXPECT_EQ(customizer.items.back().parameter + customizer.items.back().value, std::string("opacity") + value);
    }
    // Rounded to seven digits before it becomes a float; direct conversion of 1234.56789 would
    // give the float just below.
    EXPECT_EQ(MaterialCustomizer::ParseFloat("1234.56789"), 1234.568f);
    EXPECT_EQ(MaterialCustomizer::StringToColor("0.2,0.4,0.6,0.8"), Color(0.2f, 0.4f, 0.6f, 0.8f));
    // One bad channel makes the whole colour white.
    EXPECT_EQ(MaterialCustomizer::StringToColor("1,x,0"), Color::White);
    EXPECT_EQ(MaterialCustomizer::HashString("abc"), -317513893);
    std::string material, target, parameter;
    // Cut at the first and the last dot, so the middle part keeps its own.
    MaterialCustomizer::SplitTargetString("head_Material.Lips.Color.color", material, target, parameter);
    EXPECT_EQ(material + "|" + target + "|" + parameter, "head_Material|Lips.Color|color");
}

TEST(Efa, ClipsAreNamedByTheirLayers) {
    // The numbers are sums of bits: 33 is 1 + 32, and a bit without a name appears as its number.
    // 65535 and -2, which is every bit but the lowest, have names of their own instead of a list.
    for (auto [layers, name] : {std::pair{1, "a:Head"s},
                                {3, "a:Head, UpperBody"},
                                {65535, "a:All"},
                                {33, "a:Head, 32"},
                                {32769, "a:Head, Other1"},
                                {-2, "a:ExceptHead"}}) {
        EXPECT_EQ(CharacterLayers::ClipName("a", AnimLayers(layers)), name);
    }
}

TEST(Efa, TheOlderLoaderReadsTheSame) {
    EfaLoader loader("a/b.efa");
    loader.DefaultTextures = true;
    int called = 0;
    loader.Preload(std::make_shared<MemoryStream>(Garment()), [&](EfaLoader*) { ++called; });
    // The callback has to come before Preload returns, as nothing here waits for it.
    EXPECT_EQ(called, 1);
    EXPECT_EQ(loader.FobLoaders.size(), 2u);
    EXPECT_TRUE(loader.HasAnimations());
    EXPECT_TRUE(loader.UsedMaterialTextures.contains("TEX/print"));
    EXPECT_TRUE(loader.DecompressedTextures.Contains("tex/cloth"));
    EXPECT_EQ(loader.MaterialCustomizer->AssetId, "a:b.efa");
    loader.Dispose();
    EXPECT_TRUE(loader.FobLoaders.empty());

    // A channel may be text or a number, and the missing b counts as 0.
    auto eyes = EfaLoader::LoadFromProperties("eye_color", {{"r", "0.5"}, {"g", 1}});
    EXPECT_EQ(eyes->FilePath, "EyeColor");
    EXPECT_EQ(eyes->MaterialCustomizer->items.at(1).color_val, Color(0.5f, 1, 0));
    EXPECT_THROW(EfaLoader::LoadFromProperties("none", {}), NotImplementedError);
}
