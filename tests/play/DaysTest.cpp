// What a player finds when she comes back on another day.

#include "play/PlayedGame.h"
#include "services/FirebaseDatabaseService.h"
#include "services/UserDataService.h"

using namespace engine;

namespace {

struct Days : PlayedGame {
    UserDataService& Player() { return *ServiceManager::Instance()->UserDataService; }
    std::string Purse() {
        auto& profile = *Player().UserData;
        return Format("{0} coins {1} gems {2} tickets", profile.Coin, profile.Gem, profile.Ticket);
    }
    // Somebody who has been in some contests, one day after her first.
    void ComeBack() {
        Begin();
        Play("until HUDView");
        Player().UserData->Session = 5;
        Player().UserData->JoinedFashionChallengeCount = 5;
        Player().Save();
        ServiceManager::Instance()->FirebaseDatabaseService->Flush();
        End();
        server->Control(R"({"HoursAhead": 24})");
        Begin();
        Play("until HUDView");
    }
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
    EXPECT_EQ(Purse(), "2050 coins 51 gems 10 tickets");
    ServiceManager::Instance()->FirebaseDatabaseService->Flush();
    End();
    Begin();
    Play("until HUDView");
    EXPECT_EQ(Purse(), "2050 coins 51 gems 10 tickets");
}

TEST_F(Days, LettersPollsAndGiftsPayOnce) {
    ComeBack();
    EXPECT_EQ(Purse(), "2000 coins 50 gems 10 tickets");
    Play("until NewsletterPopupView\nwait 1\ntap NewsletterPopupView/Btn\nwait 12");
    EXPECT_EQ(Purse(), "2300 coins 60 gems 13 tickets");
    Play("tap InboxToggle\ntap InBoxList/Btn\nwait 1\ntap RewardTypeConfirmBtn\nwait 6");
    Play("tap InBoxList/Btn\nwait 1\ntap Picture2\ntap ImageTypeConfirmBtn\nwait 6");
    Play("tap InBoxList/Btn\nwait 1\ntap Words3\ntap TextTypeConfirmBtn\nwait 6");
    EXPECT_EQ(Purse(), "2400 coins 62 gems 15 tickets");
    Play("drag InBoxList/ScrollView -400 0\nwait 1\ntap DelBtn\nwait 1");
    EXPECT_TRUE(Player().UserData->InBoxObjectList.empty());

    Play("tap AddBtn\nwait 1\ndrag IAPView/Scroll 0 900\nwait 2\ndrag IAPView/Scroll 0 900\nwait 2");
    Play(
        "tap DailyRewardsBtn\nwait 1\ntap CollectBtn\nwait 12\ntap DailyRewardsBtn\nwait 1\ntap DailyRewardsBtn\nwait "
        "1");
    EXPECT_EQ(Purse(), "2500 coins 63 gems 16 tickets");
}
