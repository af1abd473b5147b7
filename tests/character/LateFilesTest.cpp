// Her clothes come from a host that takes its time, sends them in any order, damaged or not at all.

#include <condition_variable>
#include <filesystem>
#include <random>

#include "SampleAsset.h"
#include "Wearing.h"
#include "assets/fob/AnimationBlock.h"
#include "character/AssetEfaManager.h"
#include "character/import/CharacterComponent.h"
#include "data/Category.h"
#include "engine/gpu/Graphics.h"
#include "io/ResourcesManager.h"
#include "services/UserDataService.h"
#include "support/ScriptedServer.h"

using namespace engine;
using DB::Category;
using Kovrel::KVS::Ask::Catalogue;
using Kovrel::KVS::Ask::Player;

namespace {

struct LateFiles : Wearing {
    using Products = CharacterManager::Products;
    using Look = std::pair<std::multiset<int>, int>;  // what she wears, and her pose

    LateFiles() {
        Files::Delete(Folder());  // a link to what is built
        ResourcesManager::Instance->SourcePath = host.Url("/");
        start = Now();
        Graphics::DrawOnDemand(true);  // nobody looks
    }
    ~LateFiles() override {
        Graphics::DrawOnDemand(false);
        Send("");
    }
    static std::string Folder() { return ProjectPath::SAVE_PATH() + "3DPackages"; }

    void Answer(const ScriptedServer::Connection& connection, const std::string& path) {
        std::unique_lock hold(lock);
        changed.wait(hold, [&] { return sent.contains("") || sent.contains(path.substr(1)); });
        const std::string built = assets + path;
        if (gone || !Files::Exists(built)) return connection.Answer("404 Not Found", "", "");
        std::string file = Files::ReadText(built);
        if (auto own = made.find(path.substr(1)); own != made.end())
            file.assign(own->second.begin(), own->second.end());
        if (std::exchange(damaged, false)) file.resize(file.size() / 3);
        connection.Answer("200 OK", "", file);
    }
    void Send(const std::string& file) {
        std::lock_guard hold(lock);
        sent.insert(file);
        changed.notify_all();
    }
    // All that is on its way arrives, however busy the machine is.
    static void Settle() {
        // A request ends on this thread only: waiting without frames would be waiting for nothing.
        for (int quiet = 0; quiet < 30; quiet = BackgroundWork::Any() ? 0 : quiet + 1) Frames(1);
    }
    void HoldAll() {
        std::lock_guard hold(lock);
        sent.clear();
        std::filesystem::remove_all(Folder());
    }
    static Look Now() { return {Worn(), her().MainCharacter()->PoseId}; }
    static Products List(std::vector<int> ids) { return Catalogue()->GetProductsByProductId(ids); }

    bool gone = false, damaged = false;
    std::map<std::string, sample::Bytes> made;  // in place of what is built
    const std::string assets =
        (std::filesystem::read_symlink("/proc/self/exe").parent_path() / "assets/wardrobe/newest").string();
    Look start;
    std::mutex lock;
    std::condition_variable changed;
    std::set<std::string> sent;  // "": all
    ScriptedServer host{[this](auto& connection, auto& path, auto&) {
        Answer(connection, path);
        return true;
    }};
};

}  // namespace

// Taps in a hurry, some twice on the same piece and some on a whole outfit, as if all files had been there.
TEST_F(LateFiles, TheNewestWishWinsInWhateverOrderTheyCome) {
    const std::vector<int> pieces{First(Category::DressesId, 1), First(Category::DressesId, 2),
                                  First(Category::TopsId, 3),    First(Category::SkirtsId, 1),
                                  First(Category::Tattoo, 0),    First(Category::Tattoo, 1),
                                  First(Category::PoseId, 2),    First(Category::Lips, 3),
                                  First(Category::Lips, 1),      0};
    const Products outfit =
        List({First(Category::DressesId, 4), First(Category::HairStyles, 2), First(Category::Tattoo, 1)});
    for (uint32_t seed = 0; seed < 5; ++seed) {
        std::mt19937 random(seed);
        std::vector<int> taps;
        while (taps.size() < 6) taps.push_back(pieces[random() % pieces.size()]);
        int answers = 0;
        auto tap = [&](int id) {
            auto done = [&] { ++answers; };
            id ? her().WearProduct(Of(id), done) : her().WearProduct(outfit, done);
        };
        Send("");
        for (size_t i = 0; i < taps.size(); ++i) {
            tap(taps[i]);
            ASSERT_TRUE(Until([&] { return answers > int(i); }));
        }
        const Look expected = Now();
        her().UndoAll();
        ASSERT_EQ(Now(), start);

        HoldAll();
        std::vector<std::string> files;
        for (int id : taps) {
            tap(id);
            for (auto& piece : id ? Products{Of(id)} : outfit) files.push_back(CharacterManager::FileOf(piece));
        }
        std::shuffle(files.begin(), files.end(), random);
        for (auto& file : files) Send(file), Frames(3);
        Send("");
        Settle();
        std::string order;
        for (int id : taps) order += (id ? Of(id)->Name : "an outfit") + ", ";
        EXPECT_EQ(Now(), expected) << seed << ": " << order;
        her().UndoAll();
    }
}

// She goes as she came: what was on its way isn't put on behind the player's back.
TEST_F(LateFiles, WhatComesAfterSheHasLeftStaysOff) {
    const int dress = First(Category::DressesId, 1);
    for (auto& wish : {Products{Of(dress)}, List({First(Category::DressesId, 4), First(Category::HairStyles, 2)})}) {
        her().ShowCharacter(true);
        wish.size() == 1 ? her().WearProduct(wish[0]) : her().WearProduct(wish);
        Frames(2);
        her().ShowCharacter(false);
        Send("");
        Settle();
        EXPECT_EQ(Now(), start);
        HoldAll();
    }
}

TEST_F(LateFiles, WhatWasTakenBackStaysOff) {
    const int dress = First(Category::DressesId, 1), lips = First(Category::Lips, 0);
    her().WearProduct(Of(dress));
    Wear(lips);  // a colour, which needs no file
    her().Undo();
    Send("");
    Settle();
    EXPECT_TRUE(Worn().count(dress));
    EXPECT_FALSE(Worn().count(lips));
}

TEST_F(LateFiles, StarterClothesTakeThePlaceOfWhatCannotBeHad) {
    gone = true;
    Send("");
    Wear(List({First(Category::DressesId, 1), First(Category::HairStyles, 2), 3}));
    std::multiset<int> categories;
    for (int id : Worn()) categories.insert(Of(id)->CategoryId);
    EXPECT_EQ(categories,
              (std::multiset<int>{Category::TopsId, Category::ShortsId, Category::ShoesId, Category::HairStyles}));
}

// A line that stood still too long and goes on: the bar of its cell is gone by then, and must not come back.
TEST_F(LateFiles, WhatWasGivenUpTellsNoMoreOfItsWay) {
    CharacterManager::AnswerWithin = 0.1;
    bool answered = false;
    int late = 0;
    her().WearProduct(
        Of(First(Category::DressesId, 1)), [&] { answered = true; }, nullptr, [&](auto&&...) { late += answered; });
    EXPECT_TRUE(Until([&] { return answered; }));
    Send("");
    Settle();
    EXPECT_EQ(late, 0);
}

TEST_F(LateFiles, ADamagedArchiveIsFetchedAnew) {
    const int dress = First(Category::DressesId, 1);
    damaged = true;
    Send("");
    for (int taps = 0; taps < 2 && !Worn().count(dress); ++taps) Wear(dress);
    EXPECT_TRUE(Worn().count(dress));
    const auto& assets = her().MainCharacter()->CharacterComponent->Assets;
    const std::string name = Kovrel::Efa::EfaBundle::GetAssetIdFromPath(CharacterManager::FileOf(Of(dress)));
    EXPECT_TRUE(std::ranges::any_of(assets, [&](auto& one) { return one->Owner().name == name; }));
}

TEST_F(LateFiles, WhatIsRenewedAfterItWasReadAheadIsReadAnew) {
    const std::string file = "3DPackages/Material/coat.efa", path = ProjectPath::SAVE_PATH() + file;
    const auto coat = sample::Figure().Write();
    Files::Write(path, sample::Archive({coat}));
    AssetEfaManager::Instance->ReadAhead(file);
    Settle();
    Files::Write(path, sample::Archive({coat, coat}));
    Files::SetWriteTime(path, DateTime::UtcNow().AddHours(1));
    EXPECT_EQ(AssetEfaManager::Instance->GetAssetEfa(file)->FobLoaders.size(), 2u);
}

// Published by mistake: a pose and a dress that can't be imported, both in her saved outfit, and a product without an
// item.
TEST_F(LateFiles, WhatCannotBeUsedKeepsNobodyOut) {
    sample::Figure twoRoots;
    twoRoots.arm.m_resourceName = "Root";
    Kovrel::Fob::AnimationBlock twice;
    const float times[] = {0, 1};
    const Quat turns[] = {Quat(1, 0, 0, 0), Quat(1, 0, 0, 0)};
    for (const char* bone : {"tooth_up", "UpperTooth"}) twice.SetPoses(bone, times, turns);
    Kovrel::Fob::FobWriter fob;
    fob.Add(twice);
    const int dress = First(Category::DressesId, 1), pose = First(Category::PoseId, 2);
    made[CharacterManager::FileOf(Of(dress))] = sample::Archive({twoRoots.Write()});
    made[CharacterManager::FileOf(Of(pose))] = sample::Archive({fob.Bytes()});
    Send("");
    Wear(pose), Wear(dress);
    EXPECT_EQ(Now(), Look(start.first, 0));
    auto empty = std::make_shared<DB::Product>(*Of(First(Category::TopsId, 4)));
    empty->ItemId = 0;
    bool done = false;
    her().WearProduct(empty, [&] { done = true; });
    EXPECT_TRUE(done);

    her().ShowCharacter(false);
    auto& saved = Player()->UserData->EquippedProducts;
    saved.assign(start.first.begin(), start.first.end());
    saved.insert(saved.end(), {dress, pose});
    her().ShowCharacter(true);
    EXPECT_EQ(Now(), Look(start.first, 0));
    const int another = First(Category::PoseId, 3);
    Wear(another);
    EXPECT_EQ(her().MainCharacter()->PoseId, another);
    EXPECT_TRUE(her().MainCharacter()->EquipmentController->Player().IsPlaying());
}
