// Requests that fail where a player can't choose another way: the game tells her, and goes on as it was.

#include "character/CharacterManager.h"
#include "data/LocalizationService.h"
#include "engine/ui/Text.h"
#include "play/KnownPlayer.h"
#include "services/AppDataService.h"

using namespace engine;

namespace {

struct Setback : KnownPlayer {
    static std::string Words(const char* label) {
        auto found = ScriptPlayer::FindAll(label);
        return found.empty() ? "" : found[0]->GetComponent<Text>()->GetText();
    }
    static std::string Language() { return Kovrel::KVS::Localization::LocalizationService::SelectedLanguage().Tag; }
};

}  // namespace

TEST_F(Setback, ALanguageThatCantBeFetchedChangesNothing) {
    Know(5);
    OpenContest();
    auto profile = Player().UserData;
    const std::string chinese =
        "tap SettingBtn\nuntil SettingView\nwait 1\ntap SettingElementView[2]/Btn\nwait 1\ntap "
        "SettingElementView[2]/Btn\n";
    for (const char* fault : {R"("SentBytes": 0)", R"("Status": 500)", R"("SentBytes": 5000)"}) {
        Fail("/Projects/kvs/kvs/StreamingAssets/appdb", fault);
        Play(chinese + "until PopupView/NoBtn\nwait 1\ntap PopupView/NoBtn\nwait 1");
        EXPECT_EQ(Language(), "en");
        EXPECT_EQ(Player().UserData, profile);
        EXPECT_TRUE(Sees("DressupView") && Sees("HUDView") && !Sees("StartView"));
        Play("tap SettingView/BackBtn\nwait 1\ntap SettingView/BackBtn\nwait 1");
    }
    // Once they can be had, her look waits for her in the new language.
    Play(
        "tap DressupCategoryListAdapter/Btn[1]\nwait 1\ntap DressupElementView/WearBtn\nuntil "
        "DressupElementView/WornFrame");
    auto worn = CharacterManager::Instance->GetEquippedItemIds();
    Recover();
    Play(chinese + "until StartView\nuntil HUDView");
    EXPECT_EQ(Language(), "zh-TW");
    auto welcome = Kovrel::KVS::Ask::Catalogue()->GetInboxMsg(InboxMsgTag::InboxMsgWelcome)->Title();
    EXPECT_TRUE(std::ranges::any_of(Player().UserData->InBoxObjectList,
                                    [&](auto& letter) { return letter->Title == welcome; }));
    Listen();
    OpenContest();
    EXPECT_EQ(CharacterManager::Instance->GetEquippedItemIds(), worn);
}

TEST_F(Setback, AProfilePictureThatCantBeSentShutsNobodyIn) {
    Know(5);
    Fail("/actionSubmitProfilePicture");
    Play("tap ProfileToggle\nuntil ProfileView\nwait 1");
    EXPECT_FALSE(ScriptPlayer::CanTap("ShopToggle"));
    Play("tap Hole\nuntil DressupView\nwait 2\ntap ProfileSnapshotReadyBtn\nwait 1");
    Play("tap ProfileSnapShotContainer/Shutter\nuntil AskForSubmitProfileIconView\nwait 1");
    Play("tap AskForSubmitProfileIconView/YesBtn\nwait 80\ntap PopupView/NoBtn\nwait 1");
    Play("tap AskForSubmitProfileIconView/NoBtn\nwait 1\ntap HUDView/BackBtn\nwait 1\ntap HUDView/BackBtn\nwait 3");
    EXPECT_FALSE(Sees("SnapShotBubbleText"));  // she knows by now, and it would lie over her page
    Play("tap ShopToggle\nuntil ProductStoreView\ntap ProfileToggle\nuntil ProfileView\nwait 1\ntap ShopToggle");
}

TEST_F(Setback, TheFeedAsksAgainWhenItIsTold) {
    Know(5);
    Fail("/actionGetFinishedContestList");
    Play("tap ChallengeResultToggle\nuntil HomeView/RetryBtn\nwait 1\ntap HomeView/RetryBtn\nwait 3");
    EXPECT_TRUE(ScriptPlayer::CanTap("HomeView/RetryBtn"));  // nothing holds her up
    EXPECT_TRUE(Words("HomeView/EmptyText").starts_with("Failed to connect"));
    Recover();
    Play("tap HomeView/RetryBtn\nuntil HomeElementView");
}
