// Rewards are paid exactly once, and the player sees what she got.

#include "data/Level.h"
#include "data/Product.h"
#include "engine/file/Files.h"
#include "screens/shell/AdRewardsView.h"
#include "screens/shell/BasicRewardPopupView.h"
#include "screens/shell/DailyRewardsView.h"
#include "screens/shell/LevelUpProductView.h"
#include "screens/shell/LevelUpView.h"
#include "screens/shell/RewardPopupView.h"
#include "screens/steps/OtherScreens.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"
#include "support/GameScene.h"

using namespace engine;
using enum CurrencyType;

namespace {

struct Rewards : GameScene {
    UserDataService& player = *ServiceManager::Instance()->UserDataService;
    UserData& profile = *player.UserData;
    UIViewController& screens = *UIViewController::Instance();

    // Presses the popup's button away, and says what it showed.
    std::string NextReward() {
        auto popup = screens.GetView<BasicRewardPopupView>();
        if (!popup) return "";
        auto model = popup->ViewModel();
        std::string shown = std::to_string(model->Amount) + " " + model->CurrencySpriteName;
        popup->CloseBtn->Click();
        Frames(20);
        return shown;
    }
};

}  // namespace

TEST_F(Rewards, ACurrencyCountsUpAndGoesByItself) {
    ShowEarned(CURRENCY_GEM, 250);
    ShowEarned(CURRENCY_KEY, 1);  // waits its turn
    Frames(2);
    auto popup = screens.GetView<BasicRewardPopupView>();
    EXPECT_EQ(popup->ViewModel()->Amount, 250);
    Frames(32);  // 1.7 seconds
    EXPECT_EQ(popup->Message->GetText(), "250");
    Frames(30);
    EXPECT_FALSE(popup);
    popup = screens.GetView<BasicRewardPopupView>();
    ASSERT_TRUE(popup);
    Frames(5);
    popup->CloseBtn->Click();
    popup->CloseBtn->Click();
    Frames(60);
    EXPECT_FALSE(screens.GetView<BasicRewardPopupView>());
}

TEST_F(Rewards, ALevelPaysWithItsFactors) {
    Configure(R"("levelup_coins_multiple": "1.5", "levelup_tickets_multiple": "0")");
    auto level = std::make_shared<DB::Level>();
    level->LevelId = 2;
    level->RewardCoin = 5, level->RewardTicket = 3;
    int coins = profile.Coin, tickets = profile.Ticket;
    Open<LevelUpView>([&](LevelUpViewModel& popup) { popup.Init(level); });
    Frames(2);
    auto popup = screens.GetView<LevelUpView>();
    EXPECT_EQ(profile.Coin, coins + 8);  // 7.5, and halves go to the even number
    EXPECT_EQ(profile.Ticket, tickets + 3);
    auto& rows = popup->ViewModel()->LevelUpVMList;
    ASSERT_EQ(rows.size(), 3u);
    EXPECT_EQ(rows[0]->From + rows[0]->To, "12");
    EXPECT_EQ(rows[1]->To, std::to_string(coins + 8));
    EXPECT_EQ(popup->LevelUpElementListAdapter->Data().Count(), 3);
    EXPECT_TRUE(player.ContainFirstStat("LevelFunnel_2"));

    popup->Btn->Click();
    Frames(20);
    // What the level unlocks comes first.
    EXPECT_EQ(screens.GetView<LevelUpProductView>()->ViewModel()->LevelUpProductVMList.at(0)->Product->UnlockLevel, 2);
    screens.CloseAllView<IPopupView>(), Frames(20);
    EXPECT_EQ(NextReward(), "8 coins_detail");
    EXPECT_EQ(NextReward(), "3 tickets_detail");
    EXPECT_EQ(NextReward(), "");
}

TEST_F(Rewards, TheDailyGiftComesOnceADay) {
    Configure(R"("daily_bonus_coins": "25.9", "daily_bonus_tickets": "1")");
    auto& clock = *TimeManager::Instance;
    clock.LastUpdateTime = DateTime(2026, 5, 4, 23, 59);
    Open<DailyRewardsView>([](DailyRewardsViewModel& panel) { panel.Init(); });
    Frames(2);
    auto panel = screens.GetView<DailyRewardsView>();
    EXPECT_FALSE(panel->DailyRewardsGemContainer->ActiveSelf());
    EXPECT_TRUE(panel->DailyRewardsCoinContainer->ActiveSelf());
    int coins = profile.Coin;
    panel->DailyRewardsBtn->Click();
    panel->DailyRewardsBtn->Click();
    EXPECT_EQ(profile.Coin, coins + 25);
    EXPECT_EQ(profile.CollectDailyBonusCount, 1);
    clock.OnGameTimeTick();
    EXPECT_TRUE(panel->DailyRewardsRemainingTimeContainer->ActiveSelf());

    Frames(2);
    auto gift = screens.GetView<RewardPopupView>();
    ASSERT_TRUE(gift);
    gift->CloseBtn->Click();  // it is to be collected
    Frames(20);
    ASSERT_TRUE(gift);
    EXPECT_EQ(gift->RewardElementListAdapter->Data().Count(), 2);
    gift->CollectBtn->Click();
    Frames(20);
    EXPECT_EQ(NextReward(), "25 coins_detail");
    EXPECT_EQ(NextReward(), "1 tickets_detail");

    clock.LastUpdateTime = DateTime(2026, 5, 5, 0, 1);
    panel->DailyRewardsBtn->Click();
    EXPECT_EQ(profile.CollectDailyBonusCount, 2);
}

TEST_F(Rewards, AVideoPaysOncePerWait) {
    Configure(R"("ads_gems": "2", "ads_gems_waiting_seconds": "600")");
    TimeManager::Instance->LastUpdateTime = DateTime(2026, 5, 4);
    auto panel = std::make_shared<AdRewardsViewModel>();
    panel->Init();
    int gems = profile.Gem;
    EXPECT_TRUE(panel->IsFulfilled());
    panel->GiveReward();
    Frames(3);
    EXPECT_EQ(profile.Gem, gems + 2);
    EXPECT_FALSE(panel->IsFulfilled());  // the game may end while she reads that
    auto later = [](double minutes) {
        TimeManager::Instance->LastUpdateTime = TimeManager::Instance->LastUpdateTime.AddMinutes(minutes);
    };
    later(1);
    EXPECT_EQ(NextReward(), "2 gems_detail");
    later(9.5);
    EXPECT_FALSE(panel->IsFulfilled());  // she waits from when she is back in the store
    later(1);
    EXPECT_TRUE(panel->IsFulfilled());
}

// A reached goal pays three currencies and a piece.
TEST_F(Rewards, FourPrizesAreAllInSight) {
    Open<RewardPopupView>([](RewardPopupViewModel& popup) {
        popup.Init("Goal", "Reached", "", "Collect");
        for (auto type : {CURRENCY_COIN, CURRENCY_GEM, CURRENCY_TICKET, CURRENCY_KEY}) popup.AddReward(type, 5);
    });
    Frames(20);
    auto popup = screens.GetView<RewardPopupView>();
    auto& list = *popup->RewardElementListAdapter;
    ASSERT_EQ(list.VisibleItemsCount(), 4);
    EXPECT_LE(list.ContentSize(), list.GetRect().Width() + 1);
    Rect shown = list.GetRect().ScreenRect(), panel = popup->TweenTarget->ScreenRect();
    EXPECT_TRUE(shown.x > panel.x && shown.XMax() < panel.XMax());
}

// Her phone's catalogue may be older than the prize.
TEST_F(Rewards, APieceThatTheCatalogueDoesNotKnowYetIsHers) {
    EXPECT_TRUE(GiveProduct(900001));
    EXPECT_TRUE(player.Owns(900001));
}
