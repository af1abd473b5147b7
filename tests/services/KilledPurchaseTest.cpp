// Phones end games without a word, also while somebody pays. A child process buys gems and spends them as fast as it
// can until it is killed; then each payment must have been answered with its goods, once, and no coin may have come or
// gone without its counterpart.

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
#include "services/IAPManager.h"
#include "services/IAPService.h"
#include "services/LevelService.h"
#include "services/ServiceManager.h"
#include "services/UserDataService.h"
#include "support/Testing.h"

using namespace engine;
using namespace Kovrel::KVS;

namespace {

// A pack adds 115 gems, and an exchange turns 10 of them into 500 coins; the sums after each kill
// rest on these numbers.
constexpr int Kills = 30, GemsInPack = 115, GemsToSpend = 10, CoinsForThem = 500;

// Shared by both processes, so that it outlives the child.
struct Progress {
    // -1 says that the child is still starting, any other value is the count that it found.
    // purchases is not set back and counts over all kills.
    std::atomic<int> boughtAfterStart = -1, purchases = 0;
};

// One look at what is on disk. The parent takes it while no child runs, the child once to load its
// profile.
struct Books {
    std::shared_ptr<UserData> profile = std::make_shared<UserData>("killkill");
    int bought = 0;
    std::string receipt, unconfirmed;

    explicit Books(const TestFolder& folder) {
        std::string stored = folder.File("save/Cloud/Database/users/kil/killkill.json");
        // Without a stored file the profile stays that of a new player, with nothing bought.
        if (Files::Exists(stored)) FromJson(Files::ReadText(stored), *profile);
        for (auto& iap : profile->IAPObjectList) bought = iap->BuyCount, receipt = iap->Receipt;
        std::string shop = folder.File("save/Cloud/purchases.json");
        // No shop's file leaves unconfirmed empty, which the test reads as nothing owed.
        if (!Files::Exists(shop)) return;
        Value receipts = ParseJson(Files::ReadText(shop));
        for (auto& [sku, one] : *receipts.Map()) unconfirmed = one.ToText();
    }
    // Coins come from exchanges alone, so 1500 coins mean three of them.
    int Exchanged() const { return profile->Coin / CoinsForThem; }
};

[[noreturn]] void BuyUntilKilled(const TestFolder& folder, Progress& progress) {
    auto services = ServiceManager::Instance();
    services->AppDataService = std::make_shared<AppDataService>(folder.File("app.db"));
    services->ContestService = std::make_shared<ContestService>();
    // The Books are gone after this line; the shared pointer keeps their profile alive.
    services->UserDataService = std::make_shared<UserDataService>(Books(folder).profile);
    services->LevelService->UserDataService = services->UserDataService;
    services->IAPService->Init(services->UserDataService);
    {
        Scene::Building scene;
        SceneObject::Create("Purchases").AddComponent<IAPManager>();
    }
    IAPManager::Instance->Init();
    // A payment left over from the last run is to be handed out by the end of these frames. The
    // count is published after them, and it also tells the parent that the start is over.
    for (int i = 0; i < 3; ++i) Loop::Step(0.01);
    auto pack = services->AppDataService->GetIAPList().front();
    progress.boughtAfterStart = pack->IAPObject()->BuyCount;
    auto& player = *services->UserDataService;
    while (true) {
        services->IAPService->Purchase(
            pack->IAPObject(), [&] { ++progress.purchases; }, nullptr);
        for (int i = 0; i < 3; ++i) {
            Loop::Step(0.001);
            if (player.GetBalance(CurrencyType::CURRENCY_GEM) < GemsToSpend) continue;
            // No frame passes between spending and earning; the parent expects to find both or
            // neither.
            player.SpendCurrency(CurrencyType::CURRENCY_GEM, GemsToSpend, TransactionPlace::Convert, "");
            player.EarnCurrency(CurrencyType::CURRENCY_COIN, CoinsForThem, TransactionPlace::Convert, "");
        }
    }
}

}  // namespace

TEST(KilledPurchase, TheBooksBalance) {
    TestFolder folder;
    ProjectPath::SetFolders(folder.File("save"), ProjectFile("content"));
    Device::SetPlayerFolder(folder.File("save"));
    {
        // The block closes the connection before the first fork, since an SQLite connection must
        // not be carried into a child.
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
    // A shared mapping stays common to both processes after fork, whereas the child would change
    // ordinary memory in its own copy.
    void* shared = mmap(nullptr, sizeof(Progress), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    ASSERT_NE(shared, MAP_FAILED);
    auto& progress = *new (shared) Progress();
    std::mt19937 random(std::random_device{}());
    for (int kill = 0; kill < Kills && !HasFailure(); ++kill) {
        // Read before the child starts, as the state that its first count is measured against.
        Books before(folder);
        progress.boughtAfterStart = -1;
        // Waits for 0 to 3 purchases beyond those so far; with 0 the child may be killed right
        // after its start.
        int enough = progress.purchases + int(random() % 4);
        pid_t child = fork();
        if (child == 0) BuyUntilKilled(folder, progress);
        while (progress.boughtAfterStart < 0 || progress.purchases < enough) usleep(20);
        usleep(useconds_t(random() % 3000));  // in the middle of something
        ::kill(child, SIGKILL);
        // The child must be gone before its files are read.
        waitpid(child, nullptr, 0);

        // What the shop had been paid and the game hadn't stored came with the next start.
        bool owed = !before.unconfirmed.empty() && before.unconfirmed != before.receipt;
        // With 6 purchases stored and a different receipt at the shop, the child must have started
        // with 7; with equal receipts, or none at the shop, with 6.
        EXPECT_EQ(progress.boughtAfterStart, before.bought + (owed ? 1 : 0)) << "kill " << kill;
        Books after(folder);
        // After 4 purchases and 5 exchanges, 4 * 115 - 5 * 10 = 410 gems must be left.
        EXPECT_EQ(after.profile->Gem, after.bought * GemsInPack - after.Exchanged() * GemsToSpend) << "kill " << kill;
        // Sums of 4.99 are not exact in binary, hence the small tolerance.
        EXPECT_NEAR(after.profile->IapSpent, after.bought * 4.99, 0.05) << "kill " << kill;
    }
    // More than 15 purchases show that the children really came to buy, and not only to start.
    EXPECT_GT(Books(folder).bought, Kills / 2);
    munmap(shared, sizeof(Progress));
    ProjectPath::SetFolders("");
}
