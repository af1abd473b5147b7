// Phones end games without a word, also while somebody pays, is paid, or dresses. A child process does one of these as
// fast as it can until it is killed; then what is stored must be whole: nothing given twice, nothing lost, and no coin
// come or gone without its counterpart.

#include <signal.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <random>

#include "core/ProjectPath.h"
#include "engine/device/Device.h"
#include "engine/file/Files.h"
#include "engine/file/Json.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "services/AppDataService.h"
#include "services/ContestService.h"
#include "services/FirebaseDatabaseService.h"
#include "services/IAPManager.h"
#include "services/IAPService.h"
#include "services/InBoxService.h"
#include "services/LevelService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "support/Testing.h"

using namespace engine;
using namespace Kovrel::KVS;
using enum CurrencyType;

namespace {

constexpr int Kills = 10;  // of each kind; --gtest_repeat for more

// The child gets a copy of the whole fixture by fork, but the folder on disk and the mapped
// Progress are common to both. The parent checks the files only when the child is dead, so it sees
// just what the next start of the game would find.
struct KilledGame : testing::Test {
    // Shared by both processes, so that it outlives the child.
    struct Progress {
        // Raised by the child once it has loaded the profile and is about to play.
        std::atomic<bool> begun = false;
        // steps runs on through all kills and is not set back. What stored means depends on the
        // play: the purchases found at the start, or the last letter or look that was flushed.
        std::atomic<int> steps = 0, stored = 0;
    };
    // A shared mapping stays the same memory after fork; with an ordinary member the child would
    // count in its own copy. It is declared before progress, because members are initialised in
    // this order and Progress is built inside it.
    void* shared = mmap(nullptr, sizeof(Progress), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    Progress& progress = *new (shared) Progress();
    TestFolder folder;

    KilledGame() {
        ProjectPath::SetFolders(folder.File("save"), ProjectFile("content"));
        Device::SetPlayerFolder(folder.File("save"));
    }
    // A child has no other threads than the one that made it, so no pool that an earlier test has started.
    void SetUp() override {
        auto& tests = *testing::UnitTest::GetInstance();
        // The process started below has one test to run, so it returns here and goes on to the
        // test body.
        if (tests.test_to_run_count() == 1) return;
        std::string name = tests.current_test_info()->test_suite_name();
        name = "--gtest_filter=" + name + "." + tests.current_test_info()->name();
        pid_t alone = fork();
        if (alone == 0) {
            execl("/proc/self/exe", "test", name.c_str(), nullptr);
            // Reached only if execl fails. Leaving at once keeps a second copy of the test runner
            // from going on, and 127 makes the comparison below fail.
            _exit(127);
        }
        // Stays -1 if waitpid fails, so that this is not taken for success. 0 comes only from a
        // process that ended by itself with exit code 0.
        int result = -1;
        waitpid(alone, &result, 0);
        ASSERT_EQ(result, 0);
        // Skipping in SetUp keeps the test body from running here as well.
        GTEST_SKIP() << "It ran in a process of its own";
    }
    ~KilledGame() override {
        munmap(shared, sizeof(Progress));
        ProjectPath::SetFolders("");
    }

    // Reads the profile as a new start would find it. No file yet means a new player; a file that
    // cannot be read as JSON, as after half a write, fails the test.
    std::shared_ptr<UserData> Stored() const {
        auto profile = std::make_shared<UserData>("killkill");
        std::string file = folder.File("save/Cloud/Database/users/kil/killkill.json");
        EXPECT_TRUE(!Files::Exists(file) || FromJson(Files::ReadText(file), *profile));
        return profile;
    }
    // Called in the child, so the services of the parent stay as they were. The reference holds as
    // long as ServiceManager keeps this service.
    UserDataService& Begin() const {
        auto services = ServiceManager::Instance();
        services->UserDataService = std::make_shared<UserDataService>(Stored());
        return *services->UserDataService;
    }
    // `play` never returns.
    void KillOften(const std::function<void()>& play, const std::function<void()>& check) {
        std::mt19937 random(std::random_device{}());
        for (int kill = 0; kill < Kills && !HasFailure(); ++kill) {
            SCOPED_TRACE(kill);
            // Set back before the fork, or the parent could take the last child's flag for the new
            // one's.
            progress.begun = false;
            // The kills ask in turn for 0, 1, 2 and 3 more steps, so that they fall at different
            // distances from the last flush. With 20 steps so far, kill 6 waits for step 22.
            const int enough = progress.steps + kill % 4;  // every third step is stored
            pid_t child = fork();
            if (child == 0) play();
            while (!progress.begun || progress.steps < enough) {
                // With WNOHANG, 0 means that the child still runs. Had it ended, its steps would
                // never come and this loop would not end.
                ASSERT_EQ(waitpid(child, nullptr, WNOHANG), 0) << "it ended by itself";
                usleep(20);
            }
            usleep(useconds_t(random() % 3000));  // in the middle of something
            ::kill(child, SIGKILL);
            // Waiting makes sure that the child is gone before check reads its files.
            waitpid(child, nullptr, 0);
            check();
        }
    }
};

// --- Buying gems, and spending them

constexpr int GemsInPack = 115, GemsToSpend = 10, CoinsForThem = 500;

struct KilledPurchase : KilledGame {
    // A purchase shows in two places: the profile counts it and holds its receipt, and the shop's
    // file holds a receipt too. If the two differ, the shop knows of a payment that the profile
    // lacks.
    struct Books {
        int bought = 0;
        std::string receipt, unconfirmed;
        // What the shop has been paid and the game hasn't stored comes with the next start.
        int Owed() const { return !unconfirmed.empty() && unconfirmed != receipt; }
    };

    KilledPurchase() {
        SQLite::SQLiteConnection rows(folder.File("app.db"));
        rows.CreateTable<DB::Product>();
        rows.CreateTable<DB::Deal>();
        rows.CreateTable<DB::IAP>();
        DB::IAP pack;
        pack.IAPId = 3;
        pack.Cost = "$4.99";
        pack.Gain = GemsInPack;
        pack.Currency = "Gems";
        pack.Sku = "game.gems.115";
        rows.Insert(pack);
    }
    Books Read() const {
        Books books;
        auto profile = Stored();
        // The catalogue has a single pack, so the loop just takes its values. Before the first
        // purchase bought stays 0 and the receipt empty.
        for (auto& iap : profile->IAPObjectList) books.bought = iap->BuyCount, books.receipt = iap->Receipt;
        std::string shop = folder.File("save/Cloud/purchases.json");
        // Without the shop's file unconfirmed stays empty, which Owed counts as nothing.
        if (!Files::Exists(shop)) return books;
        Value receipts = ParseJson(Files::ReadText(shop));
        for (auto& [sku, one] : *receipts.Map()) books.unconfirmed = one.ToText();
        return books;
    }
    void Buy() {
        auto services = ServiceManager::Instance();
        services->AppDataService = std::make_shared<AppDataService>(folder.File("app.db"));
        services->ContestService = std::make_shared<ContestService>();
        auto& player = Begin();
        services->LevelService->UserDataService = services->UserDataService;
        services->IAPService->Init(services->UserDataService);
        {
            Scene::Building scene;
            SceneObject::Create("Purchases").AddComponent<IAPManager>();
        }
        IAPManager::Instance->Init();
        // What the shop owes from the last run is to be handed out by the end of these frames. The
        // count is noted after them, because the parent compares it with what it had read before.
        for (int i = 0; i < 3; ++i) Loop::Step(0.01);
        auto pack = services->AppDataService->GetIAPList().front();
        progress.stored = pack->IAPObject()->BuyCount;
        progress.begun = true;
        while (true) {
            // A purchase is counted when its success is told. A kill just before that leaves a
            // payment that steps does not include.
            services->IAPService->Purchase(
                pack->IAPObject(), [&] { ++progress.steps; }, nullptr);
            for (int i = 0; i < 3; ++i) {
                Loop::Step(0.001);
                if (player.GetBalance(CURRENCY_GEM) < GemsToSpend) continue;
                // No frame passes between spending and earning, and the check expects to find both
                // or neither in what is stored.
                player.SpendCurrency(CURRENCY_GEM, GemsToSpend, TransactionPlace::Convert, "");
                player.EarnCurrency(CURRENCY_COIN, CoinsForThem, TransactionPlace::Convert, "");
            }
        }
    }
};

}  // namespace

TEST_F(KilledPurchase, TheBooksBalance) {
    // Carries the state from one kill to the next: the new child's starting count is compared with
    // it before it is read anew.
    Books before;
    int told = 0;  // purchases whose success the player has seen, in all runs
    KillOften([this] { Buy(); },
              [&] {
                  EXPECT_EQ(progress.stored, before.bought + before.Owed());
                  before = Read();
                  // steps - told are the successes of this run, and each must be in the profile or
                  // still owed. With 5 at the start and 3 seen, there must be 8 or more; a further
                  // one is possible if the kill came before its callback.
                  EXPECT_GE(before.bought + before.Owed(), progress.stored + progress.steps - told);
                  told = progress.steps;
                  auto profile = Stored();
                  // Here coins come from exchanges alone, so their number gives the exchanges.
                  // After 3 purchases and 2 exchanges, 3 * 115 - 2 * 10 = 325 gems must be left.
                  int exchanged = profile->Coin / CoinsForThem;
                  EXPECT_EQ(profile->Gem, before.bought * GemsInPack - exchanged * GemsToSpend);
                  EXPECT_NEAR(profile->IapSpent, before.bought * 4.99, 0.05);
              });
    // Books also balance when nothing is sold, so a fair number of purchases is demanded.
    EXPECT_GT(before.bought, Kills / 2);
}

// A gift comes by letter; opening it pays and gives a product.
TEST_F(KilledGame, AGiftIsGivenOnce) {
    auto collect = [this] {
        auto& player = Begin();
        auto inbox = ServiceManager::Instance()->InBoxService;
        progress.begun = true;
        // The numbers go on from the stored letters: with 4 of them the next product is 5. No
        // product comes twice, so products can be counted against opened letters.
        for (int i = int(player.UserData->InBoxObjectList.size());; ++i) {
            inbox->OnMessageReceived({{"TYPE", "GIVE_AWAY"}, {"COIN", "7"}, {"PRODUCT_ID", std::to_string(i + 1)}});
            Loop::Step(0.001);
            // The loop walks over a copy, so that a change to the player's list during an update
            // does not disturb it.
            for (auto& letter : std::vector(player.UserData->InBoxObjectList)) {
                // Letters that an earlier run left unopened are still opened now.
                if (letter->IsRewarded) continue;
                // Coins, product and mark follow without a frame in between; the check expects
                // them to agree wherever the kill fell.
                player.EarnCurrency(CURRENCY_COIN, letter->RewardCoin, TransactionPlace::NONE, "");
                player.AddToOwnedItem({letter->RewardProduct});
                letter->IsRewarded = true;
                player.UpdateInBoxObject(letter, true);
            }
            Loop::Step(0.001);
            if (i % 3 == 0) {
                ServiceManager::Instance()->FirebaseDatabaseService->Flush();
                // Noted after Flush has returned, so that a kill during it raises no expectation.
                progress.stored = i;
            }
            ++progress.steps;
        }
    };
    KillOften(collect, [this] {
        auto profile = Stored();
        auto& letters = profile->InBoxObjectList;
        auto opened = std::count_if(letters.begin(), letters.end(), [](auto& one) { return one->IsRewarded; });
        // Six opened letters must have brought 42 coins and six products, no more and no less.
        EXPECT_EQ(profile->Coin, 7 * opened);
        EXPECT_EQ(profile->OwenedProducts.size(), size_t(opened));
        EXPECT_GE(opened, progress.stored);
    });
    EXPECT_GT(progress.stored, 0);
}

// A late player's profile is long.
TEST_F(KilledGame, WhatWasStoredIsWholeAndStays) {
    auto dress = [this] {
        auto& player = Begin();
        auto& profile = *player.UserData;
        // The long list makes the file long, so that a kill falls more easily into the writing of
        // it.
        profile.BookmarkedProducts.resize(50'000, 123'456);
        progress.begun = true;
        // The look is one above the vote count, and the pieces are derived from it: look 12 leaves
        // the count 12 and the pieces 12 and 13. A profile mixed from two looks would show by
        // that.
        for (int look = profile.VoteCount + 1;; ++look) {
            player.AddVoteCount();
            player.UpdateEquippedItems({look, look + 1});
            Loop::Step(0.001);
            if (look % 3 == 0) {
                ServiceManager::Instance()->FirebaseDatabaseService->Flush();
                progress.stored = look;
            }
            ++progress.steps;
        }
    };
    KillOften(dress, [this] {
        auto profile = Stored();
        int look = profile->VoteCount;
        EXPECT_GE(look, progress.stored);
        std::vector<int> pieces;
        // Before the first look is stored, the count is 0 and nothing is worn.
        if (look > 0) pieces = {look, look + 1};
        EXPECT_EQ(profile->EquippedProducts, pieces);
    });
    EXPECT_GT(progress.stored, 0);
}
