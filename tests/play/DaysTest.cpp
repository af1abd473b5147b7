// What a player finds when she comes back on another day.

#include "core/SoundManager.h"
#include "data/LocalizationService.h"
#include "play/PlayedGame.h"
#include "screens/shell/DailyProducts.h"
#include "screens/shell/HUDView.h"
#include "screens/shell/HomeView.h"
#include "services/AppDataService.h"
#include "services/FirebaseDatabaseService.h"
#include "services/LevelService.h"

using namespace engine;

namespace {

struct Days : PlayedGame {
    // Somebody who has been in some contests, one day after her first.
    void ComeBack() {
        Begin();
        Play("until HUDView");
        Player().UserData->Session = 5;
        Player().UserData->JoinedFashionChallengeCount = 5;
        for (const char* done : {"Popup_Tutorial", "TUTORIAL_DONE"}) Player().LogFirstStat(done);
        Player().Save();
        ServiceManager::Instance()->FirebaseDatabaseService->Flush();
        End();
        server->Control(R"({"HoursAhead": 24})");
        Begin();
        Play("until HUDView");
        Play("until NewsletterPopupView\nwait 1\ntap NewsletterPopupView/Btn\nwait 12");
    }
    std::string Greeting() { return ServiceManager::Instance()->LocalizationService->GlobalNamingText.StyleALook(); }
};

}  // namespace

// From the films to the first reward. What she may choose from at the beginning costs nothing.
TEST_F(Days, TheFirstLookIsStyledSentInAndPaid) {
    Begin();
    Play("tap TutorialPopupView/NextBtn\ntap TutorialPopupView/NextBtn\ntap TutorialPopupView/NextBtn");
    Play("tap PopupView/YesBtn\ntap DressupCategoryListAdapter/Views[1]/Btn");
    const std::string wearFirst = "tap DressupElementView[1]/WearBtn\nuntil DressupElementView/WornFrame\n";
    Play(wearFirst);
    for (const char* requirement : {"2", "3", "4"}) {
        Play("tap ReviewBtn\ntap CareerDetailPanelView/SelectRequirementBtn[" + std::string(requirement) + "]");
        PlayUntilGone("CareerDetailPanelView");
        Play(wearFirst);
    }
    Play("tap ReviewBtn\ntap CareerDetailPanelView/SubmitBtn\ntap SnapShotContainer/PhotoFrame/Shutter");
    Play("tap AskForSubmitPopupView/YesBtn\ntap AskForResultNotificationPopupView/YesBtn");
    EXPECT_EQ(Purse(), "2050 coins 50 gems 10 tickets");
    EXPECT_TRUE(Player().GetSetting("NOTIFICATION_RESULT_CHALLENGE"));
    Play("until HUDView/CoinBtn");  // from now on she sees it
    ServiceManager::Instance()->FirebaseDatabaseService->Flush();
    End();
    Begin();
    Play("until HUDView");
    EXPECT_EQ(Purse(), "2050 coins 50 gems 10 tickets");
}

TEST_F(Days, LettersPollsAndGiftsPayOnce) {
    ComeBack();
    EXPECT_EQ(Purse(), "2300 coins 60 gems 13 tickets");
    Play("tap InboxToggle\ntap InBoxList/Btn\nwait 1\ntap RewardTypeConfirmBtn\nwait 6");
    Play("tap InBoxList/Btn\nwait 1\ntap Picture2\ntap ImageTypeConfirmBtn\nwait 6");
    Play("tap InBoxList/Btn\nwait 1\ntap Words3\ntap TextTypeConfirmBtn\nwait 6");
    EXPECT_EQ(Purse(), "2400 coins 62 gems 15 tickets");
    Play("drag InBoxList/ScrollView -400 0\nwait 1\ntap DelBtn\nwait 1");
    EXPECT_TRUE(Player().UserData->InBoxObjectList.empty());
    Play("tap InboxView/JoinBtn\nuntil ContestView");

    Play("tap AddBtn\nwait 1");  // what is free stands first
    Play(
        "tap DailyRewardsBtn\nwait 1\ntap CollectBtn\nwait 12\ntap DailyRewardsBtn\nwait 1\ntap DailyRewardsBtn\nwait "
        "1");
    EXPECT_EQ(Purse(), "2500 coins 64 gems 17 tickets");
    Play("drag IAPView/Scroll 0 900\nwait 2\ndrag IAPView/Scroll 0 900\nwait 2\ntap AdRewardsBtn\nwait 5");
    Play("tap AdRewardsBtn\nwait 2\ntap AdRewardsBtn\nwait 2");
    EXPECT_EQ(Purse(), "2500 coins 66 gems 17 tickets");
}

TEST_F(Days, HerPictureNameAndSettingsStay) {
    ComeBack();
    Play(
        "tap ProfileToggle\nwait 1\ntap Light\nuntil DressupView\nwait 2\ntap ProfileSnapshotReadyBtn\nwait 1\ntap "
        "ProfileSnapShotContainer/Shutter");
    Play("until AskForSubmitProfileIconView\nwait 1\ntap YesBtn\nwait 3");
    EXPECT_TRUE(ScriptPlayer::FindAll("PlayerDefaultIcon").empty());
    Play("tap Light\ntype Zoe Marguerite\\n\nwait 1");
    Play("tap AddBtn\nwait 2");  // the settings open over the store, too
    Play(
        "tap SettingBtn\nwait 1\ntap SettingList/Btn[2]\nwait 1\ntap SettingList/Btn[2]\nuntil StartView\nuntil "
        "HUDView");
    EXPECT_EQ(Greeting(), "隨心搭配你喜歡的造型");
    Play(
        "wait 1\ntap SettingBtn\nwait 1\ntap SettingList/Btn[1]\ntap SettingList/Btn[2]\nwait 1\ntap "
        "SettingList/Btn[1]");
    Play("until StartView\nuntil HUDView");
    EXPECT_EQ(Greeting(), "Style any look you like");

    ServiceManager::Instance()->FirebaseDatabaseService->Flush();
    const auto newPieces = ServiceManager::Instance()->AppDataService->DailyNewProductIds();
    End();
    Begin();
    Play("until HUDView");
    EXPECT_EQ(ServiceManager::Instance()->AppDataService->DailyNewProductIds(), newPieces);  // of the same day
    DrawDailyProducts(0);
    EXPECT_EQ(ServiceManager::Instance()->AppDataService->DailyNewProductIds().size(), newPieces.size());
    EXPECT_EQ(Player().UserData->DisplayName, "ZoeMarguerite");
    EXPECT_NE(Player().UserData->Icon.value_or(""), "");
    EXPECT_FALSE(SoundManager::Instance()->CanPlaySound);

    End();
    TakeNewPhone();
    Begin();
    Play("until HUDView\ntap ProfileToggle\nuntil ProfileView\nwait 3");
    EXPECT_TRUE(ScriptPlayer::FindAll("PlayerDefaultIcon").empty());
}

TEST_F(Days, TheFeedGoesOnAndALevelPaysOnce) {
    HomeViewModel::HomeList.clear();
    HomeViewModel::currentIndex = 0;
    ComeBack();
    Play("tap ChallengeResultToggle\nuntil HomeView\nwait 2");
    for (int i = 0; i < 10; ++i) Play("drag HomeView 0 1566\nwait 0.3");
    EXPECT_GT(HomeViewModel::HomeList.size(), 10u);

    // As buying clothes would.
    auto levels = ServiceManager::Instance()->LevelService;
    auto next = levels->GetLevel(levels->UserLevel() + 1);
    auto& player = *Player().UserData;
    std::string expected = Format("{0} coins {1} gems {2} tickets", player.Coin + next->RewardCoin,
                                  player.Gem + next->RewardGem, player.Ticket + next->RewardTicket);
    levels->AddXP(levels->CurrentLevel()->RequireXp);
    Play("until LevelUpView\nwait 1\ntap LevelUpView/Btn\nwait 1");
    EXPECT_EQ(Purse(), expected);
}
