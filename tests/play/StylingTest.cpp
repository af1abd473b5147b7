// Somebody who knows the game dresses for the contest of the day, and uses all that the dress-up screen has.
// KEEP_PICTURES=FOLDER keeps a picture of each step.

#include "character/CharacterManager.h"
#include "data/Product.h"
#include "play/KnownPlayer.h"

using namespace engine;

namespace {

struct Styling : KnownPlayer {
    Styling() {
        if (pictures) Graphics::Resize(1080, 1920);
    }
    void Step(const std::string& name, const std::string& steps) {
        Play(steps);
        if (pictures) Play(Format("wait 1\nshot {0}/{1} {2}.png", pictures, 100 + ++number, name));
    }
    void Tick(const std::string& name) {
        Play("tap " + Find("FilterView/FilterList", "FilterElementView/Name", name) + "/SelectBtn");
    }
    void Buy(const std::string& name) {
        Play("tap " + Piece(name) + "/BuyBtn\nuntil ProductPreviewView\nwait 1\ntap ProductPreviewView/BuyBtn\nwait 2");
    }
    static bool Wears(const std::string& name) {
        return std::ranges::any_of(CharacterManager::Instance->GetEquippedItems(),
                                   [&](auto& product) { return product->Name == name; });
    }

    bool IsMarked(const std::string& name) { return Sees((Piece(name) + "/WornFrame").c_str()); }

    const char* pictures = getenv("KEEP_PICTURES");
    int number = 0;
};

}  // namespace

TEST_F(Styling, ALookFromTheFirstDressToThePhoto) {
    Know(5);
    Step("home", "tap ChallengeResultToggle\nuntil HomeView\nwait 2");
    OpenContest();
    EXPECT_EQ(Purse(), "5300 coins 60 gems 12 tickets");
    Step("dresses", "tap DressupCategoryListAdapter/Btn[1]\nwait 1");
    Step("shoes", "tap ProductTabBackBtn\nwait 0.5\ntap DressupCategoryListAdapter/Btn[5]\nwait 1");
    Step("bags", "tap LookToggle\nwait 0.5\ntap DressupCategoryListAdapter/Btn[1]\nwait 1");
    Step("filter", "tap ProductToggle\nwait 0.5\ntap ProductTabFilterBtn\nuntil FilterView\nwait 1\ntap ResetBtn");
    Play("tap FilterElementHeaderView[4]\nwait 0.5");
    Tick("Green");
    Play("tap FilterElementHeaderView[4]\nwait 0.5\ntap FilterElementHeaderView[3]\nwait 0.5");
    Tick("Plumetta");
    Step("brand and colour", "wait 0.5");
    Step("filtered", "tap FilterView/ApplyBtn\nwait 1");

    Wear("Mint Sorbet Sundress");
    EXPECT_FALSE(Sees("DressupElementView/ProgressBar"));
    Step("worn", "tap " + Piece("Mint Sorbet Sundress") + "/BookmarkBtn");
    Buy("Mint Sorbet Sundress");
    EXPECT_EQ(Purse(), "4880 coins 60 gems 12 tickets");
    Wear("Garden Party Bolero Dress");
    Play("tap ProductTabFilterBtn\nuntil FilterView\nwait 1\ntap UserEquipmentBtn\nuntil UserEquipmentView\nwait 1");
    EXPECT_FALSE(Sees("FilterView"));  // it would hide them
    Play("tap UserEquipmentBtn\nwait 1");
    Buy("Garden Party Bolero Dress");
    EXPECT_EQ(Purse(), "4880 coins 42 gems 12 tickets");
    Step("bought", "wait 0.5");
    Step("undo", "tap UsePreviousBtn\nwait 1");
    EXPECT_TRUE(Wears("Mint Sorbet Sundress") && IsMarked("Mint Sorbet Sundress"));
    Step("redo", "tap UseNextBtn\nwait 1");
    EXPECT_TRUE(Wears("Garden Party Bolero Dress") && IsMarked("Garden Party Bolero Dress"));

    Play("tap ProductTabBackBtn\nwait 0.5\ntap DressupCategoryListAdapter/Btn[5]\nwait 1");
    Wear("Rehearsal Flats, Petal");
    Play("tap ProductTabBackBtn\nwait 0.5\ntap DressupCategoryListAdapter/Btn[6]\nwait 1");
    Wear("Ringmaster Waistcoat");
    Step("worn items", "tap UserEquipmentBtn\nuntil UserEquipmentView");
    Play("tap BuyItemContainer/BuyBtn\nuntil LevelUpView\nwait 1\ntap LevelUpView/Btn\nuntil LevelUpProductView");
    Play("wait 1\ntap ContinueBtn\nwait 1");
    EXPECT_EQ(Purse(), "4010 coins 42 gems 12 tickets");  // 1120 less, and the gift of the next level

    Step("zoomed in", "tap ZoomBtn\nwait 1");
    Step("turned", "tap ZoomBtn\nwait 1\ntap ZoomBtn\nwait 1\ndrag DragDetector 200 0\nwait 1");
    Play("tap PoseToggle\nwait 0.5\ntap DressupCategoryListAdapter/Btn[1]\nwait 1");
    Wear("Waiting for Coffee");
    Step("pose", "wait 0.5");
    Play("tap ProductTabBackBtn\nwait 0.5\ntap DressupCategoryListAdapter/Btn[2]\nwait 1");
    Wear("Soft Smile");
    Step("expression", "wait 0.5");

    Play("tap Handle/Icon\nwait 1");  // a requirement brings the list back
    Step("review", "tap ReviewBtn\nwait 1");
    Play("tap SelectRequirementBtn[1]\nwait 1");
    Wear("Cropped Cloud Sweater");
    Step("complete", "wait 1");
    Step("last things", "tap ReviewBtn\nwait 1");
    Step("photo", "tap BuyItemContainer/BuyBtn\nuntil SnapShotContainer/Shutter\nwait 1");
    EXPECT_EQ(Purse(), "3350 coins 42 gems 12 tickets");
    Step("submit", "tap SnapShotContainer/Shutter\nuntil AskForSubmitPopupView");
    Step("thanks", "tap AskForSubmitPopupView/YesBtn\nuntil ThanksForSubmitPopupView");
    EXPECT_EQ(Player().SubmittedChallengeCount(), 6);
}

// Whatever happens while the review is open: she pays for what she wears, and what is sent in was reviewed.
TEST_F(Styling, TheReviewHoldsHerUntilItIsClosed) {
    Know(5);
    OpenContest();
    const std::string purse = Purse(), review = "tap ReviewBtn\nwait 1\n";
    Play(review + "tap SelectRequirementBtn[1]\nwait 1");
    Wear("Milk Tea Roll-Neck");
    Play(review);
    EXPECT_FALSE(ScriptPlayer::CanTap("UsePreviousBtn"));
    EXPECT_FALSE(ScriptPlayer::CanTap("DressupElementView/WearBtn"));
    Step("closed by back", "tap HUDView/BackBtn\nwait 1");
    EXPECT_FALSE(Sees("ContestDetailPanelView"));
    EXPECT_TRUE(ScriptPlayer::CanTap("UsePreviousBtn"));

    Step("undone", "tap UsePreviousBtn\nwait 1\n" + review);
    EXPECT_FALSE(Sees("ContestDetailPanelView/BuyBtn"));
    Play("tap ContestDetailPanelView/Outside\nwait 1\ntap UseNextBtn\nwait 1\n" + review);
    CharacterManager::Instance->Undo();  // by whatever way
    Step("reviewed again", "tap ContestDetailPanelView/BuyBtn\nwait 1");
    EXPECT_EQ(Purse(), purse);
    EXPECT_FALSE(Sees("ContestDetailPanelView/BuyBtn"));
    CharacterManager::Instance->Redo();
    Play("tap ContestDetailPanelView/Outside\nwait 1\n" + review);
    const int coins = std::exchange(Player().UserData->Coin, 0);
    Play("tap ContestDetailPanelView/BuyBtn\nuntil NotEnoughCurrencyPopupView\nwait 1\ntap Cross\nwait 1");
    EXPECT_FALSE(Sees("SnapShotContainer/Shutter"));
    Player().UserData->Coin = coins;
    Play(review + "tap ContestDetailPanelView/BuyBtn\nuntil SnapShotContainer/Shutter\nwait 1");
    EXPECT_EQ(Purse(), "4720 coins 60 gems 12 tickets");
    Play("tap SnapShotContainer/Shutter\ntap AskForSubmitPopupView/YesBtn\nuntil ThanksForSubmitPopupView");
    auto& entries = Player().UserData->ContestEntityInfoList;
    constexpr int RollNeck = 62;
    EXPECT_TRUE(std::ranges::any_of(
        entries, [=](auto& entry) { return std::ranges::count(entry->GetWearIdList(), RollNeck) == 1; }));
}

// A price belongs to the screen where it was asked for, also that of a piece with a heart.
TEST_F(Styling, APriceClosesWithItsScreen) {
    Know(5);
    OpenContest();
    Play("tap DressupCategoryListAdapter/Btn[1]\nwait 1\ntap DressupElementView/BookmarkBtn\ntap ProductTabBackBtn");
    Play(
        "wait 1\ntap DressupCategoryListAdapter/Btn[1]\nwait 1\ntap DressupElementView/BuyBtn\nuntil "
        "ProductPreviewView");
    Step("price", "wait 1");
    EXPECT_TRUE(Sees("DressupElementView/WornFrame"));
    Play("tap UsePreviousBtn\nwait 1");
    EXPECT_FALSE(Sees("ProductPreviewView"));
    Play("tap DressupElementView/BuyBtn\nuntil ProductPreviewView\nwait 1");
    Play("tap ReviewBtn\nwait 1");
    EXPECT_FALSE(Sees("ProductPreviewView"));
    Play("tap HUDView/BackBtn\nwait 1\ntap HUDView/CoinBtn\nuntil IAPView\nwait 1\ntap HUDView/BackBtn\nwait 2");
    EXPECT_TRUE(Sees("DressupView") && !Sees("IAPView"));
}
