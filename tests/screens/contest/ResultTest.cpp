#include "screens/contest/ContestGoalView.h"
#include "screens/contest/ContestScreen.h"
#include "screens/contest/result/ContestResultView.h"
#include "services/AppDataService.h"

using namespace engine;

namespace {

struct Result : ContestScreen {
    std::shared_ptr<InBoxObject> Message(const char* rank, int users) {
        auto message = std::make_shared<InBoxObject>();
        message->Id = "result";
        message->Contest = contest;
        message->ContestEntityInfo = std::make_shared<ContestEntityInfo>();
        message->ContestEntityInfo->contest_id = contest->ContestId;
        message->ContestEntityInfo->ContestType = "Fashion";
        message->ContestEntityInfo->rank = rank;
        message->ContestEntityInfo->total_user_count = users;
        return message;
    }
    std::shared_ptr<ContestResultViewModel> Show(std::shared_ptr<InBoxObject> message) {
        auto result = std::make_shared<ContestResultViewModel>();
        result->Init(std::move(message));
        return result;
    }
};

}  // namespace

TEST_F(Result, IsPaidOnceHoweverOftenItIsOpened) {
    auto& profile = *Player()->UserData;
    profile.BestChallengeScore = 0, profile.BestFashionChallengeRanking = -1;
    profile.JoinedFashionChallengeCount = 2, profile.WaitingResultChallengeCount = 1, profile.AvergeChallengeScore = 60;
    contest->ParticipantPrize = 100;
    contest->TopLowValue = 1;
    int coins = profile.Coin;
    auto message = Message("7", 14);
    auto result = Show(message);
    EXPECT_EQ(result->ScorePercent, 75);
    EXPECT_EQ(profile.BestFashionChallengeRanking, 7);
    EXPECT_EQ(profile.BestChallengeScore, 7);
    EXPECT_EQ(profile.WaitingResultChallengeCount, 0);
    EXPECT_EQ(profile.AvergeChallengeScore, 68);  // 67.5
    result->OnCollectBtnClicked();
    result->OnCollectBtnClicked();
    Show(message)->OnCollectBtnClicked();
    EXPECT_EQ(profile.Coin, coins + 100);
    EXPECT_TRUE(message->IsRewarded && message->ContestEntityInfo->rewarded);
    EXPECT_EQ(profile.ParticipantCount, 2);
}

// The server is still counting: no place, and no top prize for it.
TEST_F(Result, RankZeroIsNoRank) {
    auto& profile = *Player()->UserData;
    profile.BestChallengeScore = 12;
    contest->TopHighValue = contest->TopMidValue = contest->TopLowValue = 3;
    contest->TopHighGems = 500;
    int gems = profile.Gem;
    Show(Message("0", 20))->OnCollectBtnClicked();
    EXPECT_EQ(profile.Gem, gems);
    EXPECT_EQ(profile.BestChallengeScore, 12);
}

TEST_F(Result, GoalsAreAnnouncedThenCountedThenCollectedOnce) {
    auto& profile = *Player()->UserData;
    EXPECT_FALSE(AdvanceContestGoal().Goal && profile.JoinedFashionChallengeCount > 1);
    profile.JoinedFashionChallengeCount = 2;
    auto step = AdvanceContestGoal();
    ASSERT_TRUE(step.Goal);
    EXPECT_TRUE(step.IsNew);
    auto info = step.Goal->ContestGoalInfo();
    EXPECT_EQ(info->ContestCount, 0);
    ContestGoalViewModel card;
    card.Init(step.Goal);
    for (int i = 0; i < step.Goal->ChallengeToComplete; ++i) {
        EXPECT_FALSE(info->IsFulfilled);
        EXPECT_FALSE(AdvanceContestGoal().IsNew);
    }
    int coins = profile.Coin, gems = profile.Gem, tickets = profile.Ticket;
    card.OnCollectBtnClicked();
    card.OnCollectBtnClicked();
    EXPECT_EQ(profile.Coin - coins, step.Goal->RewardCoin);
    EXPECT_EQ(profile.Gem - gems, step.Goal->RewardGem);
    EXPECT_EQ(profile.Ticket - tickets, step.Goal->RewardTicket);
    EXPECT_NE(AdvanceContestGoal().Goal, step.Goal);
}
