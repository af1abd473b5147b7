// The maker of the wardrobe, and what the build has made with it. Without the data package there is nothing to test.

#include "engine/base/Log.h"
#include "engine/file/Csv.h"
#include "engine/file/Files.h"
#include "make-wardrobe/Stage.h"
#include "make-wardrobe/Wardrobe.h"
#include "make-wardrobe/Woman.h"
#include "support/Testing.h"

using namespace engine;

namespace {

std::string DataPackage() {
    std::string folder(4096, 0);
    FILE* script = popen(("'" + ProjectFile("tools/make-wardrobe/package.sh") + "'").c_str(), "r");
    if (!script || !fgets(folder.data(), int(folder.size()), script)) folder.clear();
    if (script) pclose(script);
    return folder.substr(0, folder.find('\n'));
}

}  // namespace

class Wardrobe : public testing::Test {
protected:
    void SetUp() override {
        package = DataPackage();
        if (package.empty()) GTEST_SKIP() << "The data package of the wardrobe can't be had.";
    }
    void Make(const std::string& rows) {
        Files::Write(
            folder.File("content/wardrobe.csv"),
            "AssetId,Kind,Name,TemplateId,SourcePiece,Part,Print,Colour1,Colour2,Layers,Attachment,Description\n" +
                rows);
        ASSERT_TRUE(wardrobe::MakeWardrobe(folder.Path().string(), package, assets, false));
    }

    static std::string FileOf(const std::string& id) {
        return "3DPackages/Material/texture_c_hd_pvretc2." + id + ".efa";
    }
    // In these and nothing else.
    static void Dress(wardrobe::Stage& stage, std::initializer_list<std::string> pieces) {
        stage.TakeOff();
        for (auto& id : pieces) stage.Wear(FileOf(id));
    }

    // All that the game has: sources by id.
    static std::map<std::string, std::string> Poses() {
        std::map<std::string, std::string> poses;
        CsvReader sheet = CsvReader::Open(ProjectFile("content/wardrobe.csv"));
        while (sheet.Next()) {
            if (sheet.Cell("Kind") == "pose") poses[*sheet.Cell("AssetId")] = *sheet.Cell("SourcePiece");
        }
        EXPECT_FALSE(poses.empty());
        return poses;
    }
    static std::string Table(const std::map<std::string, std::string>& poses) {
        std::string table;
        for (auto& [id, source] : poses) table += id + ",pose,Pose,," + source + ",,,,,,,\n";
        return table;
    }

    TestFolder folder;
    std::string package;
    const std::string assets = folder.File("made/assets");
};

// Rows or columns in which something green is seen.
static int GreenLines(const Picture& picture, bool rows) {
    std::set<int> lines;
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width; ++x) {
            const uint8_t* pixel = &picture.rgba[size_t((y * picture.width + x) * 4)];
            if (pixel[1] > pixel[0] + 40) lines.insert(rows ? y : x);
        }
    }
    return int(lines.size());
}

TEST_F(Wardrobe, AChangedLineMakesItsOwnPieceAgain) {
    const std::string made = assets + "/wardrobe/newest";
    const std::string briefs = "129,mesh,Briefs,1702,female_panties_01,whole,own,A9BDDD,,11,body skin,\n";
    Make(briefs + "50,mesh,Top,1104,TubeTop,whole,plain,F7F7F5,,12,body skin,\n1,pose,Stand,,standing02,,,,,,,\n");
    auto bytes = [&](int id) { return Files::ReadBytes(made + "/" + FileOf(std::to_string(id))); };
    const auto body = Files::WriteTime(made + "/Avatar/Female_body_new.efa");
    const auto oldBriefs = bytes(129), oldTop = bytes(50);
    Make(briefs + "50,mesh,Top,1104,TubeTop,whole,dots,F7F7F5,C8313A,12,body skin,\n1,pose,Stand,,standing02,,,,,,,\n");
    EXPECT_EQ(Files::WriteTime(made + "/Avatar/Female_body_new.efa"), body);
    EXPECT_EQ(bytes(129), oldBriefs);
    EXPECT_NE(bytes(50), oldTop);

    // What was made can be worn: no warning, no bone missing.
    int complaints = 0;
    const Log::Listener listener = [&](const std::string&, const std::string&, LogType type) {
        complaints += type != LogType::Log;
    };
    Log::AddThreadedListener(listener);
    wardrobe::Stage stage(assets);
    Dress(stage, {"50"});
    stage.Play("3DPackages/Animation/animation.1.efa");
    Log::RemoveThreadedListener(listener);
    EXPECT_EQ(complaints, 0);

    // Another body gets a folder of its own, and all pieces anew.
    const auto before = std::filesystem::canonical(made);
    Files::Write(folder.File("tools/make-wardrobe/Woman.cpp"), std::string_view("taller"));
    ASSERT_TRUE(wardrobe::MakeWardrobe(folder.Path().string(), package, assets, false));
    EXPECT_NE(std::filesystem::canonical(made), before);
    EXPECT_FALSE(std::filesystem::exists(before));
    EXPECT_FALSE(bytes(129).empty());
}

// A tight dress is fitted to each thigh; worn, it is one tube with a level edge.
TEST_F(Wardrobe, ADressHasAnEvenHem) {
    Make("32,mesh,Dress,1006,TubeDress,whole,plain,F6F6F4,,12 13,body skin,\n1,pose,Stand,,standing02,,,,,,,\n");
    wardrobe::Stage stage(assets);
    Dress(stage, {"32"});
    std::array<float, 12> hem;
    hem.fill(9);
    for (auto& part : stage.Her().Assets.back()->SkinnedMeshRenderers) {
        for (Vec3 p : part->sharedMesh->Vertices()) {
            float& lowest = hem[size_t((std::atan2(p.x, p.z) / 6.2832f + 1) * 12) % 12];
            lowest = std::min(lowest, p.y);
        }
    }
    const auto [low, high] = std::minmax_element(hem.begin(), hem.end());
    EXPECT_LT(*high - *low, .018f);
}

// Cloth that belongs between her thighs would stand out behind her as a fin.
TEST_F(Wardrobe, ADressFallsSmoothlyOverHerSeat) {
    Make("14,mesh,Dress,1002,F_Dress_02,whole,plain,3FC79A,,12 13,body skin,\n1,pose,Stand,,standing04,,,,,,,\n");
    wardrobe::Stage stage(assets);
    Dress(stage, {"14"});
    float middle = 0, beside = 0;
    for (auto& part : stage.Her().Assets.back()->SkinnedMeshRenderers) {
        for (Vec3 p : part->sharedMesh->Vertices()) {
            if (p.y < .7f || p.y > 1) continue;
            if (std::abs(p.x) < .01f) middle = std::max(middle, p.z);
            if (std::abs(p.x) > .015f && std::abs(p.x) < .06f) beside = std::max(beside, p.z);
        }
    }
    EXPECT_GT(beside, .05f);
    EXPECT_NEAR(middle, beside, .015f);
}

TEST_F(Wardrobe, BothLegsOfTrousersEndAtOneHeight) {
    Make(
        "118,mesh,Trousers,1406,male_elegantsuit01,bottom,plain,1D1D22,,13,body skin,\n"
        "125,mesh,Dungarees,1601,male_worksuit01,whole,own,4F7DB8,,12 13,body skin,\n"
        "1,pose,Stand,,standing04,,,,,,,\n");
    wardrobe::Stage stage(assets);
    for (const std::string id : {"118", "125"}) {
        Dress(stage, {id});
        Vec2 ends(9);
        for (auto& part : stage.Her().Assets.back()->SkinnedMeshRenderers) {
            const auto points = part->sharedMesh->Vertices();
            for (int corner : part->sharedMesh->Triangles()) {
                const Vec3 p = points[size_t(corner)];
                ends[p.x < 0] = std::min(ends[p.x < 0], p.y);
            }
        }
        EXPECT_NEAR(ends[0], ends[1], .005f) << id;
    }
}

// However she crosses or spreads her legs, a long skirt covers them, and wide trousers cover boots.
TEST_F(Wardrobe, NoLegComesThroughALongSkirt) {
    Make(
        "101,mesh,Skirt,1304,body skirt helper,ankle length,plain,FF0000,,13,body skin,\n"
        "117,mesh,Trousers,1405,male_casualsuit01,bottom,plain,FF0000,,13,body skin,\n"
        "140,mesh,Boots,1,WinterBoots,whole,suede,00FF00,,20,body skin,Heel 0.02\n"
        "1,pose,Crossed,,standing01,,,,,,,\n2,pose,Wide,,Harvey_StandingFashion3,,,,,,,\n");
    wardrobe::Stage stage(assets);
    stage.Skin({0, 1, 0});
    // From below the hands to above the hem.
    auto expectCovered = [&](const std::string& pose) {
        stage.Play("3DPackages/Animation/animation." + pose + ".efa");
        const Picture picture = stage.Shoot({.at = {0, .45f, 0}, .height = .4f}, 200, 100);
        int seen = 0;
        for (size_t i = 0; i < picture.rgba.size(); i += 4) seen += picture.rgba[i + 1] > picture.rgba[i] + 40;
        EXPECT_EQ(seen, 0) << "pose " << pose;
    };
    Dress(stage, {"101"});
    expectCovered("1"), expectCovered("2");
    Dress(stage, {"140", "117"});
    expectCovered("1"), expectCovered("2");
}

// Its lining is as dark as a hole.
TEST_F(Wardrobe, NoLiningComesThroughADenimSkirt) {
    Make("94,mesh,Skirt,1301,JeansSkirt,whole,plain,FFFFFF,,13,body skin,\n1,pose,Stand,,standing04,,,,,,,\n");
    wardrobe::Stage stage(assets);
    Dress(stage, {"94"});
    stage.Play("3DPackages/Animation/animation.1.efa");
    const Picture picture = stage.Shoot({.at = {0, 1, 0}, .height = .12f}, 200, 100);
    int dark = 0;
    for (size_t i = 0; i < picture.rgba.size(); i += 4) dark += picture.rgba[i] < 70;
    EXPECT_LT(dark, 5);
}

// What is worn below a jacket or a coat stays there, whatever she does.
TEST_F(Wardrobe, NothingComesThroughAJacket) {
    Make(
        "101,mesh,Skirt,1304,body skirt helper,ankle length,plain,00FF00,,13,body skin,\n"
        "1,mesh,Tee,1115,female_casualsuit01,top,plain,00FF00,,12,body skin,Plain front\n"
        "9,mesh,Dress,1001,F_Dress_01,whole,plain,00FF00,,12 13,body skin,\n"
        "21,mesh,Swing Dress,1003,F_Dress_03,whole,plain,00FF00,,12 13 17,body skin,\n"
        "86,mesh,Waistcoat,1202,Harvey_VestV1,whole,plain,FF0000,,14,body skin,\n"
        "91,mesh,Blazer,1204,male_elegantsuit01,top,plain,FF0000,,15 12,body skin,\n"
        "81,mesh,Coat,1201,Coat,whole,plain,FF0000,,15,body skin,\n"
        "1,pose,Stand,,standing04,,,,,,,\n2,pose,Turn,,Harvey_StandingFashion2,,,,,,,\n"
        "3,pose,Selfie,,Harvey_selfie1,,,,,,,\n4,pose,Halt,,Harvey_StandingFashion1,,,,,,,\n"
        "5,pose,Close-Up,,Harvey_FashionCloseup1,,,,,,,\n");
    wardrobe::Stage stage(assets);
    auto expectCovered = [&](const std::string& pose, const wardrobe::Stage::View& view) {
        stage.Play("3DPackages/Animation/animation." + pose + ".efa");
        const Picture picture = stage.Shoot(view, 100, 100);
        int seen = 0;
        for (size_t i = 0; i < picture.rgba.size(); i += 4) seen += picture.rgba[i + 1] > picture.rgba[i] + 40;
        EXPECT_EQ(seen, 0) << "pose " << pose;
    };
    Dress(stage, {"101", "91"});
    for (const char* pose : {"1", "2"}) expectCovered(pose, {.at = {0, .95f, 0}, .height = .08f});
    Dress(stage, {"1", "81"});
    expectCovered("3", {.at = {-.16f, 1.42f, 0}, .height = .14f});          // the shoulder of her raised arm
    expectCovered("5", {.at = {0, 1.28f, 0}, .height = .16f, .turn = 45});  // below the other one
    for (const char* skirt : {"9", "101"}) {
        Dress(stage, {skirt, "81"});
        expectCovered("4", {.at = {0, .75f, 0}, .height = .3f, .turn = 40});  // her raised knee
        expectCovered("1", {.at = {0, .75f, 0}, .height = .4f});              // from the pockets to the hem
    }
    Dress(stage, {"21", "86"});
    expectCovered("4", {.at = {0, 1.24f, 0}, .height = .1f, .turn = 75});  // below the armhole of her raised arm
}

// Raised arms neither crumple a strap nor take an armhole along.
TEST_F(Wardrobe, WhatHasNoSleevesStaysOnHerShoulders) {
    Make(
        "53,mesh,Tank,1105,Tank_Top_01,whole,own,1E2421,,12,body skin,\n"
        "86,mesh,Waistcoat,1202,Harvey_VestV1,whole,plain,1C1C20,,14,body skin,\n"
        "1,pose,Chin Up,,Harvey_FashionCloseup1,,,,,,,\n2,pose,Hands on Hips,,akimbo01,,,,,,,\n");
    wardrobe::Stage stage(assets);
    stage.ShowHer(false);
    auto shoot = [&](wardrobe::Stage::View view) {
        view.background = {0, 0, 0, 0};
        return stage.Shoot(view, 100, 100);
    };
    Dress(stage, {"53"});
    stage.Play("3DPackages/Animation/animation.1.efa");
    const Vec3 top = (stage.Place("Bip01 L Clavicle", 0) + stage.Place("Bip01 L UpperArm", 0)) * .5f;
    const Picture strap = shoot({.at = top, .height = .08f, .rise = 90});
    int before = -1, furthest = 0;
    for (int y = 0; y < 100; ++y) {
        int edge = 0;
        while (edge < 99 && strap.rgba[size_t((y * 100 + edge) * 4 + 3)] < 128) ++edge;
        if (before >= 0) furthest = std::max(furthest, std::abs(edge - before));
        before = edge;
    }
    EXPECT_LT(before, 99);
    EXPECT_LT(furthest, 5);

    Dress(stage, {"86"});
    stage.Play("3DPackages/Animation/animation.2.efa");
    for (const std::string side : {"L", "R"}) {
        const Vec3 shoulder = stage.Place("Bip01 " + side + " UpperArm", 0),
                   elbow = stage.Place("Bip01 " + side + " Forearm", 0);
        const Picture arm = shoot({.at = glm::mix(shoulder, elbow, .4f), .height = .1f});
        int seen = 0;
        for (size_t i = 3; i < arm.rgba.size(); i += 4) seen += arm.rgba[i] > 128;
        EXPECT_EQ(seen, 0) << side;
    }
}

// Shoulders and feet are eased, and bags hang by themselves; what she does with her hands stays as it was posed, but
// for those that would be in her face, a hat or a bag.
TEST_F(Wardrobe, EachPoseKeepsHerHands) {
    const auto poses = Poses();
    Make(Table(poses));
    const wardrobe::Package data(package);
    const wardrobe::Woman her(data);
    wardrobe::Stage stage(assets);
    auto bone = [&](const std::string& name) { return *stage.Her().Body()->Bones.Find(name); };
    for (auto& [id, source] : poses) {
        SCOPED_TRACE(source);
        stage.Play("3DPackages/Animation/animation." + id + ".efa");
        const auto bent = her.Bend(data.PoseOf(source));
        auto posed = [&](const std::string& name) { return wardrobe::ToGame(her, bent.to[her.Find(name)]); };
        for (const std::string side : {"L", "R"}) {
            const std::string hand = "Bip01 " + side + " Hand", pelvis = "Bip01 Pelvis";
            // Her shoulders may turn a little, and a hand that hangs beside her makes room for a skirt.
            const Vec3 before = posed(hand) - posed(pelvis), now = bone(hand)->Position() - bone(pelvis)->Position();
            const bool elsewhere = source == "Harvey_FashionCloseup1" || source == "akimbo01" ||
                                   (source == "Harvey_FashionCloseup2" && side == "R") ||
                                   ((source == "Harvey_StandingFashion1" || source == "standing04") && side == "L");
            EXPECT_LT(glm::length(now - before), elsewhere ? .2f : before.y < .05f ? .12f : .035f);
            // Her bag is in her hand or on her forearm, and hangs straight down.
            const Vec3 held = bone("Bag Handle " + side)->Position(), wrist = bone(hand)->Position(),
                       way = bone("Bip01 " + side + " Forearm")->Position() - wrist;
            const float along = Clamp01(glm::dot(held - wrist, way) / glm::dot(way, way));
            EXPECT_LT(glm::length(held - wrist - along * way), .13f);
            // No hand fits through the short handle of a clutch.
            if (side == "R" && way.y > .04f) {
                EXPECT_GT(glm::length(held - wrist), .05f);
            }
            const float straight = (bone("Bag Handle " + side)->Rotation() * Vec3(0, 1, 0)).y;
            EXPECT_GT(straight, source.starts_with("standing") ? .999f : .85f);  // it may lean on a raised thigh
            // A full skirt pushes it.
            const Vec3 aside = bone("Bag " + side)->Position() - held;
            EXPECT_NEAR(aside.y, 0, .001f);
            EXPECT_LT(glm::length(aside), .25f);
            EXPECT_GT((bone("Bag " + side)->Rotation() * Vec3(0, 1, 0)).y, .999f);
        }
        const Vec3 apart = bone("Bip01 L Foot")->Position() - bone("Bip01 R Foot")->Position();
        EXPECT_TRUE(std::abs(apart.x) > .14f || std::abs(apart.z) > .3f) << "one foot stands in the other";
    }
}

TEST_F(Wardrobe, NoHandSinksIntoAFullSkirt) {
    const auto poses = Poses();
    Make(Table(poses) + "302,mesh,Swing,1003,F_Dress_03,whole,plain,FF0000,,12 13 17,body skin,\n");
    wardrobe::Stage stage(assets);
    stage.Skin({0, 1, 0});
    Dress(stage, {"302"});
    for (auto& [id, source] : poses) {
        stage.Play("3DPackages/Animation/animation." + id + ".efa");
        for (const char* hand : {"Bip01 L Hand", "Bip01 R Hand"}) {
            const Picture picture = stage.Shoot({.at = stage.Place(hand, 0), .height = .2f}, 100, 100);
            int green = 0;
            for (size_t i = 0; i < picture.rgba.size(); i += 4)
                green += picture.rgba[i + 1] > picture.rgba[i] + 40 && picture.rgba[i + 1] > picture.rgba[i + 2] + 40;
            EXPECT_GT(green, 1900) << source << ", " << hand;
        }
    }
}

// Fingers on her cheeks are seen, nails and all, and a hand behind her head stays below the brim of a hat.
TEST_F(Wardrobe, NoHandSinksIntoHerHead) {
    Make(
        "1,pose,Chin Up,,Harvey_FashionCloseup1,,,,,,,\n2,pose,Halt,,Harvey_StandingFashion1,,,,,,,\n"
        "1,mesh,Tee,1115,female_casualsuit01,top,plain,FFFFFF,,12,body skin,Plain front\n"
        "4,mesh,Waves,2001,grown long waves,whole,plain,5A3A28,,30,head skin,\n"
        "277,mesh,Nails,2151,body nails,fingers and toes,plain,00FF00,,38,body skin,\n");
    wardrobe::Stage stage(assets);
    Dress(stage, {"4", "277"});
    stage.Play("3DPackages/Animation/animation.1.efa");
    const Picture picture = stage.Shoot({.at = stage.Place("Bip01 Head", 0), .height = .4f}, 300, 300);
    int nails = 0;
    for (size_t i = 0; i < picture.rgba.size(); i += 4)
        nails += picture.rgba[i + 1] > picture.rgba[i] + 40 && picture.rgba[i + 1] > picture.rgba[i + 2] + 40;
    EXPECT_GT(nails, 100);
    stage.Play("3DPackages/Animation/animation.2.efa");
    EXPECT_LT(stage.Place("Bip01 L Hand", 0).y, stage.Place("Bip01 Head", 0).y);
}

// Also seen from the side, a smile is full of teeth from one corner to the other, and a closed mouth hides them.
TEST_F(Wardrobe, ATurnedSmileShowsAllTeeth) {
    Make(
        "1,pose,Stand,,standing02,,,,,,,\n2,expression,Calm,,neutral,,,,,,,\n"
        "16,expression,Big Smile,,open smile,,,,,,,\n17,expression,Laughing,,laugh,,,,,,,\n");
    wardrobe::Stage stage(assets);
    stage.Play("3DPackages/Animation/animation.1.efa");
    for (const std::string face : {"2", "16", "17"}) {
        stage.Play("3DPackages/Animation/animation." + face + ".efa");
        for (float turn : {-40.f, 40.f}) {
            const Vec3 eyes = (stage.Place("Dummy_Leye", turn) + stage.Place("Dummy_Reye", turn)) * .5f;
            const Picture picture = stage.Shoot({.at = eyes - Vec3(0, .055f, 0),
                                                 .height = .06f,
                                                 .turn = turn,
                                                 .rise = face == "2" ? -25.f : 0,
                                                 .background = {0, 0, 0, 1}},
                                                100, 100);
            std::set<size_t> white;
            for (size_t i = 0; i < picture.rgba.size(); i += 4) {
                if (picture.rgba[i + 2] > 120 && picture.rgba[i + 2] > .8f * picture.rgba[i]) white.insert(i / 4 % 100);
            }
            if (face == "2") {
                EXPECT_EQ(white.size(), 0u);
            } else {
                EXPECT_GT(white.size(), 44u) << face << " turned " << turn;
            }
        }
    }
}

// Wherever her hand is, her bag hangs beside a narrow dress and before a full one.
TEST_F(Wardrobe, NoBagSinksIntoADressOrACoat) {
    const auto poses = Poses();
    Make(Table(poses) +
         "32,mesh,Narrow,1006,TubeDress,whole,plain,FF0000,,12 13,body skin,\n"
         "302,mesh,Swing,1003,F_Dress_03,whole,plain,FF0000,,12 13 17,body skin,\n"
         "316,mesh,Coat,1201,Coat,whole,plain,FF0000,,15,body skin,\n"
         "175,modelled,Tote,2141,,whole,plain,00FF00,,37,left hand,\"Shopper, 36 x 28 cm\"\n"
         "176,modelled,Clutch,2142,,whole,plain,00FF00,,37,right hand,\"Envelope, 24 x 14 cm\"\n");
    wardrobe::Stage stage(assets);
    std::map<std::string, int> alone, seen;
    for (const std::string bag : {"175", "176"}) {
        for (const std::string dress : {"", "32", "302", "316"}) {
            Dress(stage, {bag});
            if (!dress.empty()) stage.Wear(FileOf(dress));
            for (auto& [id, source] : poses) {
                stage.Play("3DPackages/Animation/animation." + id + ".efa");
                const Picture picture = stage.Shoot({}, 200, 200);
                const std::string what = source + " with " + bag;
                int& green = dress.empty() ? alone[what] : seen[what + " and " + dress];
                for (size_t i = 0; i < picture.rgba.size(); i += 4)
                    green +=
                        picture.rgba[i + 1] > picture.rgba[i] + 40 && picture.rgba[i + 1] > picture.rgba[i + 2] + 40;
            }
        }
    }
    for (auto& [what, green] : alone) {
        EXPECT_GT(green, 20) << what;
        for (const char* dress : {" and 32", " and 302", " and 316"})
            EXPECT_GT(seen[what + dress], .8f * float(green)) << what << dress;
    }
}

TEST_F(Wardrobe, ANecklaceLiesOnHerSkin) {
    Make(
        "1,pose,Stand,,standing02,,,,,,,\n"
        "189,modelled,Locket,2111,,whole,metal,D4A63F,,34,neck,Oval locket\n"
        "191,modelled,Pearls,2112,,whole,pearl,F3ECE0,,34,neck,One even row of 8 mm pearls.\n"
        "192,modelled,Choker,2113,,whole,velvet,1C1C20,,34,neck,\"Flat ribbon, 12 mm high\"\n");
    wardrobe::Stage stage(assets);
    std::vector<Vec3> skin;
    for (auto& part : stage.Her().Body()->SkinnedMeshRenderers) {
        const auto& points = part->sharedMesh->Vertices();
        skin.insert(skin.end(), points.begin(), points.end());
    }
    for (const char* id : {"189", "191", "192"}) {
        Dress(stage, {id});
        float furthest = 0;
        for (Vec3 p : stage.Her().Assets.back()->SkinnedMeshRenderers[0]->sharedMesh->Vertices()) {
            float near = 1;
            for (Vec3 on : skin) near = std::min(near, glm::length(on - p));
            furthest = std::max(furthest, near);
        }
        EXPECT_LT(furthest, .035f) << id;
    }
}

// Whatever lies below it, one sees the whole row.
TEST_F(Wardrobe, ANecklaceLiesOverAShirt) {
    Make(
        "1,pose,Stand,,standing04,,,,,,,\n"
        "78,mesh,Shirt,1114,male_casualsuit03,top,plain,FF0000,,12,body skin,\n"
        "41,mesh,Blouse,1101,Sleeveless,whole,plain,FF0000,,12,body skin,\n"
        "189,modelled,Locket,2111,,whole,plain,00FF00,,34,neck,Oval locket\n"
        "191,modelled,Pearls,2112,,whole,pearl,00FF00,,34,neck,One even row of 8 mm pearls.\n");
    wardrobe::Stage stage(assets);
    Dress(stage, {"78", "191"});
    for (auto& material : stage.Her().Assets.back()->Materials)
        material->SetFloat("_Layer", 14);  // as necklaces have it
    stage.Play("3DPackages/Animation/animation.1.efa");
    const Vec3 neck = stage.Place("Bip01 Neck", 0);
    const Picture picture = stage.Shoot({.at = {neck.x, neck.y - .03f, 0}, .height = .08f}, 100, 80);
    EXPECT_GT(GreenLines(picture, false), 90);

    // A long chain comes down over the collar of a blouse.
    stage.Skin({1, 0, 0});
    Dress(stage, {"41", "189"});
    for (auto& material : stage.Her().Assets.back()->Materials) material->SetFloat("_Layer", 14);
    const Picture side =
        stage.Shoot({.at = {neck.x - .05f, neck.y - .04f, 0}, .height = .08f, .background = {1, 0, 0, 1}}, 80, 80);
    std::set<int> rows;
    for (int i = 0; i < 80 * 80; ++i) {
        if (side.rgba[size_t(i * 4 + 1)] > 100) rows.insert(i / 80);
    }
    EXPECT_GT(rows.size(), 75u);
}

TEST_F(Wardrobe, BeadsKeepTheirColoursFromAfar) {
    Make(
        "1,pose,Stand,,standing04,,,,,,,\n"
        "193,modelled,Beads,2114,,whole,mixed,F0B83C,3DB7B5,34,neck,Three rows\n");
    wardrobe::Stage stage(assets);
    Dress(stage, {"193"});
    stage.Play("3DPackages/Animation/animation.1.efa");
    const Vec3 neck = stage.Place("Bip01 Neck", 0);
    const Picture picture = stage.Shoot({.at = {neck.x, neck.y - .1f, 0}, .height = .3f}, 80, 80);
    int turquoise = 0, violet = 0;
    for (size_t i = 0; i < picture.rgba.size(); i += 4) {
        const int red = picture.rgba[i], green = picture.rgba[i + 1], blue = picture.rgba[i + 2];
        turquoise += std::min(green, blue) > red + 40;
        violet += std::min(red, blue) > green + 30;
    }
    EXPECT_GT(turquoise, 5);
    EXPECT_GT(violet, 5);
}

// Pushed out of her shoulders, locks would fold and stick out.
TEST_F(Wardrobe, HairOnHerShouldersFallsDown) {
    Make(
        "1,mesh,Tee,1115,female_casualsuit01,top,plain,FF0000,,12,body skin,Plain front\n"
        "206,mesh,Bob,2004,grown long bob,whole,own,DCD2BC,,30,head skin,\n1,pose,Stand,,standing04,,,,,,,\n");
    wardrobe::Stage stage(assets);
    Dress(stage, {"206"});
    stage.Play("3DPackages/Animation/animation.1.efa");
    stage.ShowHer(false);
    const Vec3 neck = stage.Place("Bip01 Neck", 0);
    const Picture picture =
        stage.Shoot({.at = {neck.x, neck.y + .04f, 0}, .height = .1f, .background = {0, 0, 0, 0}}, 300, 100);
    std::vector<Vec2> outline;
    for (int y = 0; y < picture.height; ++y) {
        Vec2 reach(picture.width, 0);
        for (int x = 0; x < picture.width; ++x) {
            if (picture.rgba[size_t((y * picture.width + x) * 4 + 3)] > 128)
                reach = {std::min(reach.x, float(x)), std::max(reach.y, float(x))};
        }
        outline.push_back(reach);
    }
    float bump = 0;
    for (size_t y = 10; y + 10 < outline.size(); ++y) {
        const Vec2 off = glm::abs(outline[y] - (outline[y - 10] + outline[y + 10]) * .5f);
        bump = std::max({bump, off.x, off.y});
    }
    EXPECT_LT(bump, 3);
}

// From her ear to its end one sees the whole plait, whatever she wears over her shoulders.
TEST_F(Wardrobe, APlaitLiesOverACoat) {
    Make(
        "1,pose,Stand,,standing04,,,,,,,\n"
        "1,mesh,Tee,1115,female_casualsuit01,top,plain,FF0000,,12,body skin,Plain front\n"
        "208,mesh,Side Braid,2005,grown plait,whole,plain,00FF00,,30,head skin,\n"
        "81,mesh,Coat,1201,Coat,whole,plain,FF0000,,15,body skin,\n"
        "87,mesh,Jacket,1203,male_casualsuit05,top,plain,FF0000,,15 12,body skin,\n");
    wardrobe::Stage stage(assets);
    for (const char* coat : {"81", "87"}) {
        Dress(stage, {"208", coat});
        stage.Play("3DPackages/Animation/animation.1.efa");
        const Vec3 neck = stage.Place("Bip01 Neck", 0);
        const Picture picture = stage.Shoot({.at = {neck.x + .08f, neck.y - .08f, 0}, .height = .24f}, 160, 120);
        EXPECT_EQ(GreenLines(picture, true), picture.height) << coat;
    }
}

// From the front, from behind and from her side one sees on what the bag hangs.
TEST_F(Wardrobe, AStrapLiesOverACoat) {
    Make(
        "1,pose,Stand,,standing04,,,,,,,\n"
        "81,mesh,Coat,1201,Coat,whole,plain,FF0000,,15,body skin,\n"
        "87,mesh,Jacket,1203,male_casualsuit05,top,plain,FF0000,,15 12,body skin,\n"
        "178,modelled,Crossbody,2143,,whole,plain,00FF00,,37,right shoulder to left hip,\"Bag, 20 x 15 x 6 cm\"\n");
    wardrobe::Stage stage(assets);
    for (const char* coat : {"81", "87"}) {
        Dress(stage, {coat, "178"});
        for (auto& material : stage.Her().Assets.back()->Materials)
            material->SetFloat("_Layer", 25);  // as a bag has it
        stage.Play("3DPackages/Animation/animation.1.efa");
        for (float turn : {0.f, 50.f, 180.f}) {
            const Picture picture = stage.Shoot({.at = {0, 1.15f, 0}, .height = .3f, .turn = turn}, 200, 60);
            EXPECT_EQ(GreenLines(picture, true), picture.height) << coat << " from " << turn;
        }
    }
}
