#include "screens/contest/ContestGoalView.h"
#include "screens/contest/ContestScreen.h"
#include "screens/contest/career/CareerResultPanelView.h"
#include "screens/contest/result/ContestResultView.h"
#include "screens/contest/submit/AskForSubmitPopupViewModel.h"
#include "services/AdMobService.h"
#include "services/AppDataService.h"
#include "services/CareerService.h"
#include "services/InBoxService.h"
#include "services/TimeManager.h"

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
    Show(message);  // she looks, and leaves before it has paid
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
    EXPECT_TRUE(contest->ContestEntityInfo()->rewarded);  // or the letter would come again
    EXPECT_EQ(profile.ParticipantCount, 3);
}

TEST_F(Result, OnlyTheBestWinThePiece) {
    contest->RewardProductID = 20;
    for (int rank : {7, 1}) {
        Show(Message(std::to_string(rank).c_str(), 14))->OnCollectBtnClicked();
        EXPECT_EQ(Player()->Owns(20), rank == 1);
    }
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

// Each look of a career has its own result, at its time. The prize is there once, and waits for her.
TEST_F(Result, ACareerDoneAgainTellsItsSecondResult) {
    auto services = ServiceManager::Instance();
    auto careers = services->CareerService;
    auto& profile = *Player()->UserData;
    auto letters = [&](int hours) {
        TimeManager::Instance->LastUpdateTime = TimeManager::Instance->LastUpdateTime.AddHours(hours);
        services->InBoxService->GetInBoxList();
        std::vector<std::shared_ptr<InBoxObject>> found;
        for (auto& letter : profile.InBoxObjectList) {
            if (letter->CareerId == 1) found.push_back(letter);
        }
        return found;
    };
    auto sendIn = [&] {
        auto question = std::make_shared<AskForSubmitPopupViewModel>();
        question->Init(careers->GetCareer(1), std::make_shared<Texture2D>(8, 10));
        question->SubmitCareer();
    };
    auto status = [&] { return careers->GetCareer(1)->CareerInfo()->Status; };
    sendIn();
    EXPECT_TRUE(letters(0).empty());
    auto first = letters(100);
    ASSERT_EQ(first.size(), 1u);
    auto& clock = TimeManager::Instance->LastUpdateTime;
    clock = clock.AddHours(-100);  // her phone's ran ahead
    Show(first[0]);                // she leaves before the prizes come, and swipes the letter away
    EXPECT_EQ(status(), CareerStatus::COMPLETED);
    Player()->RemoveInBoxObject(first[0], true);
    first = letters(100);
    ASSERT_EQ(first.size(), 1u);
    careers->RedoCareer(*careers->GetCareer(1));  // another look before she has them
    sendIn();
    EXPECT_TRUE(letters(0).empty());
    first = letters(100);
    ASSERT_EQ(first.size(), 1u);
    int gems = profile.Gem;
    auto paid = Show(first[0]);
    paid->OnCollectBtnClicked();
    EXPECT_EQ(profile.Gem, gems + 25);
    EXPECT_TRUE(Player()->Owns(careers->GetCareer(1)->RewardProductId));

    for (size_t round = 2; round <= 3; ++round) {
        careers->RedoCareer(*careers->GetCareer(1));
        sendIn();
        EXPECT_EQ(letters(0).size(), round - 1);
        Show(first[0])->OnCollectBtnClicked();  // the old letter
        EXPECT_EQ(status(), CareerStatus::SUBMITED);
        auto all = letters(100);
        ASSERT_EQ(all.size(), round);
        Show(all.back())->OnCollectBtnClicked();
        EXPECT_EQ(status(), CareerStatus::COMPLETED);
    }
    careers->GetCareer(1)->CareerInfo()->Star += 1;  // better than the look that was paid
    EXPECT_EQ(Show(first[0])->CRVM[0]->Message, paid->CRVM[0]->Message);
    EXPECT_EQ(profile.Gem, gems + 25);
    EXPECT_EQ(profile.CompletedCareer, 1);
    EXPECT_EQ(profile.WaitingResultChallengeCount, 0);
}

TEST_F(Result, AVideoDoublesACareersCoins) {
    auto services = ServiceManager::Instance();
    services->AdMobService->Init("game", {"", "video"});
    auto result = std::make_shared<CareerResultPanelViewModel>();
    result->Init(services->CareerService->GetCareer(1), nullptr);
    int coins = Player()->UserData->Coin, reward = result->CoinReward();
    EXPECT_GT(reward, 0);
    ASSERT_TRUE(Until([&] { return services->AdMobService->IsRewardAdLoaded(); }));
    result->OnWatcdAdBtnClicked();
    ASSERT_TRUE(Until([&] { return result->AdWatched(); }));
    result->Close();
    EXPECT_EQ(Player()->UserData->Coin, coins + 2 * reward);
}

TEST_F(Result, GoalsAreAnnouncedThenCountedThenCollectedOnce) {
    auto& profile = *Player()->UserData;
    profile.UserLevel = profile.JoinedFashionChallengeCount = 1;
    EXPECT_FALSE(AdvanceContestGoal().Goal);  // the second contest begins the first one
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
    EXPECT_TRUE(Player()->Owns(step.Goal->RewardProduct));
    UserData stored;
    stored.TakeJson(profile.ToJson());
    EXPECT_TRUE(stored.ContestGoalInfoList.at(0)->IsRewarded);  // also after a new start
    // The next one hangs in the hub before an entry announces it, so that entry counts too.
    profile.UserLevel = 2;
    auto next = AdvanceContestGoal();
    ASSERT_TRUE(next.Goal && next.IsNew && next.Goal != step.Goal);
    EXPECT_EQ(next.Goal->ContestGoalInfo()->ContestCount, 1);
}
