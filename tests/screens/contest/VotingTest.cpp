#include "core/UserPreferenceService.h"
#include "screens/contest/ContestScreen.h"
#include "screens/contest/vote/VotePanelView.h"
#include "screens/contest/vote/VoteSelectionView.h"
#include "services/TimeManager.h"

using namespace engine;

namespace {

struct Voting : ContestScreen {
    Voting() {
        contest->VoteRewardCash = 3;
        contest->VoteRewardGem = 2;
        Say("actionGetVoteOptions",
            R"({"vote1": {"recordId": 11, "submittedImagePath": "a.jpg"}, "vote2": {"recordId": 12, "submittedImagePath": "b.jpg"}})");
        Say("actionVote", Won);
        Open();
    }
    void Open() {
        OpenVoteSelection(nullptr, contest);
        voting = UIViewController::Instance()->GetView<VoteSelectionView>()->ViewModel();
        EXPECT_TRUE(Until([&] { return voting->Vot1RawData_ != nullptr; }));
    }
    void Vote() {
        voting->OnPictureShown(), voting->OnPictureShown();
        voting->DoVote(voting->Vot1RawData_);
    }
    bool Choose() {
        Vote();
        return Until([&] { return !voting->IsVoteSelected_; });
    }
    static constexpr const char* Won = R"({"winner": {"record_id": "11", "ratio": "37"},
                                           "loser": {"record_id": "12", "ratio": "90"}})";
    std::shared_ptr<VoteSelectionViewModel> voting;
};

}  // namespace

TEST_F(Voting, FiveVotesArePaidOnceEvenWhenThePlayerLeavesAfterTheLastTap) {
    Configure(R"("contest_vote_reward_coins_multiple": "3")");
    int coins = Player()->UserData->Coin, gems = Player()->UserData->Gem;
    for (int i = 0; i < 3; ++i) ASSERT_TRUE(Choose());
    UIViewController::Instance()->CloseView(voting, true);           // looks at something else, and comes back
    ServiceManager::Instance()->UserPreferenceService->DeleteAll();  // on another phone
    Open();
    EXPECT_EQ(voting->VoteCount, 3);
    ASSERT_TRUE(Choose());
    EXPECT_EQ(voting->Vote1ResultString(), "Score 81%");
    EXPECT_EQ(voting->Vote2ResultString(), "Score 55%");
    EXPECT_TRUE(voting->VoteASelected);
    EXPECT_EQ(Player()->UserData->Coin, coins);
    Vote();
    voting->DoVote(voting->Vot2RawData_);  // a second tap says nothing
    UIViewController::Instance()->CloseView(voting, true);
    EXPECT_TRUE(Until([&] { return Player()->UserData->Coin != coins; }));
    Frames(100);
    EXPECT_EQ(Player()->UserData->Coin, coins + 9);
    EXPECT_EQ(Player()->UserData->Gem, gems + 2);
    EXPECT_EQ(Player()->UserData->VoteCount, 1);
    EXPECT_EQ(contest->ContestEntityInfo()->SelfVoteCount, 1);
    EXPECT_EQ(Calls("actionVote"), 5);
    EXPECT_FALSE(UIViewController::Instance()->GetView<LoadingView>());

    Open();  // the next five
    Vote();
    EXPECT_TRUE(Until([&] { return voting->VoteCount == 1; }));
    UIViewController::Instance()->CloseView(voting, true);  // while the result is shown
    Frames(100);
    EXPECT_EQ(Player()->UserData->Coin, coins + 9);
    EXPECT_FALSE(UIViewController::Instance()->GetView<LoadingView>());
}

// The game may end while its result is shown.
TEST_F(Voting, TheFifthVoteIsPaidOnceItCounts) {
    const int coins = Player()->UserData->Coin;
    for (int i = 0; i < 4; ++i) ASSERT_TRUE(Choose());
    Vote();
    ASSERT_TRUE(Until([&] { return voting->VoteCount == 5; }));
    EXPECT_EQ(Player()->UserData->Coin, coins + 3);
}

TEST_F(Voting, WaitsForBothPictures) {
    voting->OnPictureShown();
    voting->DoVote(voting->Vot1RawData_);
    EXPECT_FALSE(voting->IsVoteSelected_);
    voting->OnPictureShown();
    voting->DoVote(voting->Vot1RawData_);
    EXPECT_TRUE(voting->IsVoteSelected_);
}

TEST_F(Voting, AVoteThatIsLostDoesNotCountAndCanBeGivenAgain) {
    for (auto reply : {"", "[]", "no json", R"({"winner": {"record_id": "11"}})"}) {
        Say("actionVote", reply);
        EXPECT_TRUE(Choose()) << reply;
        EXPECT_EQ(voting->VoteCount, 0) << reply;
        EXPECT_EQ(voting->Vot1RawData_->recordId, 11) << reply;
        auto told = UIViewController::Instance()->GetView<PopupView>();
        ASSERT_TRUE(told) << reply;
        UIViewController::Instance()->CloseView(told->ViewModel(), true);
        Frames(10);
    }
    {
        std::lock_guard hold(lock);
        replies.erase("actionVote");  // refused: nobody ever hears of it
    }
    EXPECT_TRUE(Choose());
    EXPECT_EQ(voting->VoteCount, 0);
    Say("actionVote", Won);
    EXPECT_TRUE(Choose());
    EXPECT_EQ(voting->VoteCount, 1);
}

TEST_F(Voting, ItsEndIsToldAndClosesTheScreen) {
    auto isOver = [] {
        auto screens = UIViewController::Instance();
        return !screens->GetView<VoteSelectionView>() && screens->GetView<PopupView>();
    };
    Say("actionVote", "{}");
    Vote();
    ASSERT_TRUE(Until(isOver));
    UIViewController::Instance()->CloseView(UIViewController::Instance()->GetView<PopupView>()->ViewModel(), true);
    Say("actionGetVoteOptions", R"({"final_round_started": "True"})");
    OpenVoteSelection(nullptr, contest);
    EXPECT_TRUE(Until(isOver));
}

TEST_F(Voting, PicturesThatDoNotComeAreToldOnce) {
    auto popups = [] { return UIViewController::Instance()->GetViewList<PopupView>().size(); };
    voting->IsLoadingImage = true;
    voting->ShowLoadingIcon();
    for (int tick = 0; tick < 40; ++tick) {
        TimeManager::Instance->OnGameTimeTick();
        voting->OnViewUpdate();
    }
    ASSERT_TRUE(Until([&] { return popups() > 0; }));
    UIViewController::Instance()->CloseView(UIViewController::Instance()->GetView<PopupView>()->ViewModel(), true);
    Frames(30);  // the next one would have waited for its turn
    EXPECT_EQ(popups(), 0u);
}

TEST_F(Voting, ScoresDifferWhenBothWouldBePerfect) {
    auto scores = [](int winner, int loser) {
        return VoteSelectionViewModel::Scores(50, {1, winner, 0}, {2, loser, 0});
    };
    EXPECT_EQ(scores(0, 10), std::pair(100, 95));
    EXPECT_EQ(scores(37, 37), std::pair(81, 81));
    EXPECT_EQ(scores(100, 0), std::pair(50, 100));
    for (int i = 0; i < 50; ++i) {
        auto [winner, loser] = scores(0, 0);
        EXPECT_NE(winner, loser);
        EXPECT_TRUE(winner >= 85 && winner < 100 && loser >= 85 && loser < 100);
    }
}

// The next one is late: she waits for it.
TEST_F(Voting, APairIsJudgedOnce) {
    {
        std::lock_guard hold(lock);
        replies.erase("actionGetVoteOptions");
    }
    int asked = Calls("actionGetVoteOptions");
    ASSERT_TRUE(Choose());
    EXPECT_FALSE(voting->IsLoadingImage);
    EXPECT_TRUE(Until([&] { return Calls("actionGetVoteOptions") == asked + 2; }));
}
