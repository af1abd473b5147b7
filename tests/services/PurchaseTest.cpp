// What is paid for is handed out once, whatever happens on the way, and deals open and close at each player's own time.

#include "engine/file/Files.h"
#include "engine/file/Json.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "platform/local/LocalAppStore.h"
#include "services/DealService.h"
#include "services/FirebaseDatabaseService.h"
#include "services/GameScreens.h"
#include "services/IAPManager.h"
#include "services/IAPService.h"
#include "support/FullDisk.h"
#include "support/SmallGame.h"

using namespace engine;
using namespace Kovrel::KVS;

namespace {

struct Purchases : testing::Test, SmallGame {
    std::string unconfirmed = folder.File("save/Cloud/purchases.json");
    std::optional<PurchaseFailureReason> refusal;

    Purchases() {
        DB::IAP pack;
        pack.IAPId = 3;
        pack.Cost = "$4.99";
        pack.Gain = 115;
        pack.Currency = "Gems";
        pack.Sku = "game.gems.115";
        Add(pack);
        pack.IAPId = 20;
        pack.Gain = 0;
        pack.Currency = "";
        pack.Sku = "game.DEAL.1";
        Add(pack);
        pack.IAPId = 21;
        pack.Sku = "game.DEAL.gone";  // its deal has left the catalogue
        Add(pack);
        DB::DealTheme theme;
        theme.DealThemeId = 5;
        theme.StartDay = DateTime(2020, 1, 1);
        theme.EndDay = DateTime(2120, 1, 1);
        theme.Cash = 500;
        theme.Ticket = 2;
        Add(theme);
        DB::Deal deal;
        deal.DealId = 9;
        deal.DealThemeId = 5;
        deal.Price = "$1.99";
        deal.Sku = "game.DEAL.1";
        Add(deal);
        for (int product : {71, 72}) {
            DB::DealContent content;
            content.DealContentId = product;
            content.DealId = 9;
            content.ProductId = product;
            Add(content);
        }
        LocalAppStore::AskPlayer = [this](const StoreProduct&, auto answer) { answer(refusal); };
        Start();
    }
    ~Purchases() override {
        LocalAppStore::AskPlayer = nullptr;
        if (IAPManager::Instance) DestroyNow(&IAPManager::Instance->Owner());
    }

    // The shop opens, as after each start of the game.
    void Start() {
        if (IAPManager::Instance) DestroyNow(&IAPManager::Instance->Owner());
        {
            Scene::Building scene;
            SceneObject::Create("Purchases").AddComponent<IAPManager>();
        }
        ServiceManager::Instance()->IAPService->Init(ServiceManager::Instance()->UserDataService);
        IAPManager::Instance->Init();
        Run();
    }
    // The game ends without a word; the next start reads what was stored.
    void Restart() {
        WaitForPool();
        std::string stored = folder.File("save/Cloud/Database/users/abc/abcdefgh.json");
        auto player = std::make_shared<UserData>("abcdefgh");
        if (Files::Exists(stored)) FromJson(Files::ReadText(stored), *player);
        Play(player);
        Start();
    }
    static void Run() {
        for (int i = 0; i < 5; ++i) Loop::Step(0.01);
        WaitForPool();
        Loop::Step(0.01);
    }
    std::string Buy(std::shared_ptr<IAPObject> iap) {
        std::string heard;
        ServiceManager::Instance()->IAPService->Purchase(
            iap, [&] { heard += "bought"; }, [&] { heard += "refused"; });
        EXPECT_EQ(heard, "");
        Run();
        return heard;
    }
    std::shared_ptr<IAPObject> Pack() { return Ask::Catalogue()->GetIAPList().front()->IAPObject(); }
    std::shared_ptr<IAPObject> Deal() { return Ask::Catalogue()->GetDeal(9)->IAPObject(); }
};

}  // namespace

TEST_F(Purchases, GoodsComeWithThePayment) {
    EXPECT_EQ(Buy(Pack()), "bought");
    refusal = PurchaseFailureReason::UserCancelled;
    EXPECT_EQ(Buy(Pack()), "refused");
    refusal.reset();
    EXPECT_EQ(Buy(Pack()), "bought");
    EXPECT_EQ(Buy(Deal()), "bought");
    Restart();
    EXPECT_EQ(profile->Gem, 230);
    EXPECT_EQ(profile->Coin, 500);
    EXPECT_EQ(profile->Ticket, 2);
    EXPECT_EQ(profile->OwenedProducts, (std::vector<int>{71, 72}));
    EXPECT_FLOAT_EQ(profile->IapSpent, 4.99f * 2 + 1.99f);
    EXPECT_EQ(Pack()->BuyCount, 2);
    EXPECT_TRUE(Deal()->IsReceived);
    EXPECT_TRUE(Ask::Player()->GetDealThemeObject(5)->IsPurchased);
}

// The shop has the money, and the game ended before or after it had stored the goods.
TEST_F(Purchases, APaymentIsNeverLostAndNeverCountedTwice) {
    Files::Write(unconfirmed,
                 std::string_view(R"({"game.gems.115": "r1", "game.DEAL.1": "r2", "game.DEAL.gone": "r3"})"));
    for (int start = 0; start < 3; ++start) {
        Restart();
        EXPECT_EQ(profile->Gem, 115);
        EXPECT_EQ(profile->OwenedProducts.size(), 2u);
        EXPECT_EQ(Files::ReadText(unconfirmed), R"({"game.DEAL.gone":"r3"})");  // nothing to give for it yet
        Files::Write(unconfirmed, std::string_view(R"({"game.gems.115": "r1", "game.DEAL.gone": "r3"})"));
    }
    // An older purchase of the same pack, of which the shop speaks once more.
    EXPECT_EQ(Buy(Pack()), "bought");
    Files::Write(unconfirmed, std::string_view(R"({"game.gems.115": "r1"})"));
    Restart();
    EXPECT_EQ(profile->Gem, 230);
    auto open = Pack();
    open->IsReceived = false;  // paid for, but not handed out
    Ask::Player()->UpdateIAPObject(open, true);
    ServiceManager::Instance()->FirebaseDatabaseService->Flush();
    Restart();
    EXPECT_EQ(profile->Gem, 345);
}

TEST_F(Purchases, AnOlderPaymentIsNotThePackJustTapped) {
    LocalAppStore::AskPlayer = [](auto&&...) {};  // she still thinks
    ServiceManager::Instance()->IAPService->Purchase(
        Pack(), [] { ADD_FAILURE() << "not paid yet"; }, nullptr);
    int thanks = 0;
    GameScreens::Get().ShowPurchase = [&](auto) { ++thanks; };
    IAPManager::Instance->ProcessPurchase({"game.DEAL.1", "", "r2"});
    GameScreens::Get() = {};
    EXPECT_EQ(thanks, 1);
    EXPECT_EQ(profile->Gem, 0);
    EXPECT_EQ(profile->OwenedProducts.size(), 2u);
}

// The shop keeps what the game could not store, and says so when it can't even take the money.
TEST_F(Purchases, WaitForRoomOnThePhone) {
    std::string said;
    GameScreens::Get().OpenPopup = [&](auto& title, auto&, auto&) { said += title; };
    {
        FullDisk disk(500);
        EXPECT_EQ(Buy(Deal()), "bought");
        EXPECT_EQ(profile->Coin, 500);
    }
    Restart();
    EXPECT_EQ(profile->Coin, 500);
    EXPECT_EQ(Files::ReadText(unconfirmed), "{}");
    said.clear();
    {
        FullDisk disk;
        EXPECT_EQ(Buy(Pack()), "refused");
    }
    EXPECT_EQ(said, "No Room Left");
    GameScreens::Get() = {};
    EXPECT_EQ(Buy(Pack()), "bought");
    EXPECT_EQ(profile->Gem, 115);
}

TEST_F(Purchases, DealsOpenAndCloseAtEachPlayersTime) {
    auto& deals = *ServiceManager::Instance()->DealService;
    DateTime now = DateTime::UtcNow();
    profile->FirstLogInDate = now.AddDays(-1);
    const struct {
        int startDay, endDay, duration, hoursSinceInstall;
        double start, end;  // hours from now; 0: no end yet
    } cases[] = {
        {-10, 10, 0, 48, 24, 0}, {-10, 10, 0, 0, -24, 240}, {-10, 10, 24, 0, -24, 24}, {-10, -5, 0, 0, -24, -20}};
    for (auto& one : cases) {
        DB::DealTheme theme;
        theme.StartDay = now.AddDays(one.startDay);
        theme.EndDay = now.AddDays(one.endDay);
        theme.Duration = one.duration;
        theme.HoursSinceInstall = one.hoursSinceInstall;
        auto state = deals.CreateNewDealThemeObject(theme, false);
        EXPECT_NEAR((state->StartDate - now).TotalHours(), one.start, 0.01);
        if (one.end == 0) {
            EXPECT_EQ(state->EndDate, DateTime::MinValue());
        } else {
            EXPECT_NEAR((state->EndDate - now).TotalHours(), one.end, 0.01);
        }
    }

    deals.Init();
    Run();
    EXPECT_FALSE(deals.Inited);  // she hasn't had her first career's reward
    Ask::Player()->LogFirstStat("FIRST_CAREER_RESULT_REWARD");
    int told = 0;
    deals.RegisterBind(deals.Bind(&deals, MEMBER(deals, ActiveDealThemeList), [&] { ++told; }), false);
    deals.Init();
    EXPECT_FALSE(deals.Inited);
    Run();
    ASSERT_EQ(deals.ActiveDealThemeList.size(), 1u);
    EXPECT_EQ(told, 1);
    Ask::Player()->GetDealThemeObject(5)->EndDate = now;
    deals.CloseOutdated();
    Run();
    EXPECT_TRUE(deals.ActiveDealThemeList.empty());
    deals.AddNewDealTheme(5);
    EXPECT_EQ(deals.ActiveDealThemeList.size(), 1u);
    told = 0;
    EXPECT_EQ(Buy(Deal()), "bought");
    EXPECT_GT(told, 0);
    EXPECT_TRUE(deals.ActiveDealThemeList.empty());
    deals.Init();
    Run();
    EXPECT_TRUE(deals.ActiveDealThemeList.empty());
    deals.AddNewDealTheme(5);  // a contest leads to it, but it is hers
    EXPECT_TRUE(deals.ActiveDealThemeList.empty());
    EXPECT_TRUE(Ask::Player()->GetDealThemeObject(5)->IsPurchased);
}

// What a player already has of a theme follows the theme's dates.
TEST_F(Purchases, AThemeThatIsMovedOpensAndClosesAnew) {
    auto& deals = *ServiceManager::Instance()->DealService;
    DateTime now = DateTime::UtcNow(), none;
    profile->FirstLogInDate = now.AddDays(-1);
    Ask::Player()->LogFirstStat("FIRST_CAREER_RESULT_REWARD");
    const struct {
        int startDay, endDay, duration;
        bool moved;     // the player's start is another one than the theme's
        double end;     // hours from now, before; 0: not set yet
        double endNow;  // and after
        bool read, active;
    } cases[] = {{-10, 10, 24, false, 0, 24, true, true}, {-10, 10, 0, false, 0, 240, true, true},
                 {-10, 10, 24, false, 5, 5, true, true},  {-10, 10, 24, false, -1, -1, true, false},
                 {2, 10, 24, true, 5, 5, true, true},     {-10, -5, 0, true, -1, -120, false, false},
                 {-10, 10, 24, true, -1, 24, true, true}};
    int id = 10;
    for (auto& one : cases) {
        DB::DealTheme theme;
        theme.DealThemeId = ++id;
        theme.StartDay = now.AddDays(one.startDay);
        theme.EndDay = now.AddDays(one.endDay);
        theme.Duration = one.duration;
        Add(theme);
        auto state = std::make_shared<DealThemeObject>();
        state->DealThemeId = id;
        state->StartDate = deals.GetActualStartDate(*Ask::Catalogue()->GetDealTheme(id)).AddHours(one.moved ? -50 : 0);
        state->EndDate = one.end == 0 ? none : now.AddHours(one.end);
        state->HasRead = true;
        Ask::Player()->UpdateDealThemeObject(state, false);
    }
    deals.Init();
    Run();
    ServiceManager::Instance()->FirebaseDatabaseService->Flush();
    Restart();  // the clocks that she saw go on
    auto newest = [](auto& theme) { return theme->DealThemeObject()->StartDate; };
    id = 10;
    for (auto& one : cases) {
        SCOPED_TRACE(++id);
        auto state = Ask::Player()->GetDealThemeObject(id);
        ASSERT_TRUE(state);
        if (one.endNow == 0) {
            EXPECT_EQ(state->EndDate, none);
        } else {
            EXPECT_NEAR((state->EndDate - now).TotalHours(), one.endNow, 0.01);
        }
        EXPECT_EQ(state->HasRead, one.read);
        auto& open = deals.ActiveDealThemeList;
        EXPECT_TRUE(std::ranges::is_sorted(open, std::greater(), newest));
        EXPECT_EQ(std::any_of(open.begin(), open.end(), [&](auto& theme) { return theme->DealThemeId == id; }),
                  one.active);
    }
}
