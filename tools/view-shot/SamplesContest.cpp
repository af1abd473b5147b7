// A contest, its entries and its result.

#include "data/Product.h"
#include "game/GameManager.h"
#include "screens/contest/ContestGoalPopupView.h"
#include "screens/contest/ContestGoalView.h"
#include "screens/contest/result/ContestResultPpopupView.h"
#include "screens/contest/result/ContestResultView.h"
#include "screens/contest/result/ContestWinnerProfileView.h"
#include "screens/contest/result/HomeContestResultPopupView.h"
#include "screens/contest/submit/AskForResultNotificationPopupView.h"
#include "screens/contest/submit/AskForSubmitPopupView.h"
#include "screens/contest/submit/ConfirmedSubmitPopupView.h"
#include "screens/contest/submit/ThanksForSubmitPopupView.h"
#include "screens/contest/vote/VotePanelView.h"
#include "screens/contest/vote/VoteSelectionView.h"
#include "services/AppDataService.h"
#include "services/ServiceManager.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"
#include "ui/view/UIViewController.h"
#include "view-shot/Samples.h"

using namespace engine;
using DB::Contest;

namespace {

// Registers named samples that put contest screens and popups on display with invented data.
// AddContestSamples files callbacks in the map under view names, and nothing opens until a
// callback is run. Most callbacks hand Open a setup function that fills the view model from the
// builders here: GardenParty makes the contest, Entry one player's result, Message joins the two,
// and Snapshot draws a photo in memory. Several builders read or change the live services and the
// player's data, so those must be ready before a sample runs.
constexpr const char *LookA = "Images/2x/Contest/fashion/7.etc2.pvr", *LookB = "Images/2x/Contest/fashion/1.etc2.pvr";

// Makes a new contest on each call, so changes a view makes to one do not reach the next sample.
std::shared_ptr<Contest> GardenParty() {
    auto contest = std::make_shared<Contest>();
    contest->ContestId = 5;
    contest->Title = "Breakfast in the Garden";
    contest->ContestType = "Fashion";
    contest->ShowDescription = "Lay the table, then dress as if you were the centrepiece. Five votes earn a gift.";
    contest->VoteDescription = "Lay the table, then dress as if you were the /centrepiece\\.";
    contest->VoteRewardCash = 120, contest->VoteRewardGem = 1, contest->VoteRewardTicket = 1;
    contest->final_round_started = true;
    // The deadline is counted from the current time, so 20 hours remain whenever the sample is
    // run. A fixed date would sooner or later lie in the past.
    contest->SubmitEndTime = TimeManager::Instance->CurrentTime().AddHours(20);
    contest->ParticipantPrize = 300, contest->GoodPrize = 25;
    contest->GoodCurrency = "gems";
    contest->ParticipantPrizeScore = "50%", contest->GoodPrizeScore = "70%", contest->RewardItemScore = "80%";
    contest->TopHighValue = 1, contest->TopMidValue = 3, contest->TopLowValue = 10;
    contest->TopHighGems = 100, contest->TopMidGems = 50, contest->TopLowGems = 20;
    // The reward is whichever product the query returns first. With no products the id keeps its
    // default, because reading products[0] from an empty list would be undefined.
    auto products = ServiceManager::Instance()->AppDataService->GetProducts(0, 1, {});
    if (!products.empty()) contest->RewardProductID = products[0]->ProductId;
    return contest;
}

std::shared_ptr<ContestEntityInfo> Entry(const char* rank) {
    auto entry = std::make_shared<ContestEntityInfo>();
    entry->contest_id = 205;
    entry->contest_name = "Breakfast in the Garden";
    entry->ContestType = "Fashion";
    entry->user_name = "Amahle Brightwater";
    entry->image_path = LookA;
    entry->rank = rank;
    entry->total_user_count = 28;
    entry->score = "86%";
    // The name and score are invented, but the clothes are those the live player is wearing, so
    // the outfit shown depends on the state of the player's data.
    entry->equipment_meta.EquippedProducts = ServiceManager::Instance()->UserDataService->UserData->EquippedProducts;
    return entry;
}

std::shared_ptr<InBoxObject> Message(const char* rank) {
    auto message = std::make_shared<InBoxObject>();
    // This writes to the live player, not to the message, so the count of 6 stays in place after
    // the sample has been shown.
    ServiceManager::Instance()->UserDataService->UserData->JoinedFashionChallengeCount = 6;
    message->Id = "sample";
    message->Contest = GardenParty();
    message->ContestEntityInfo = Entry(rank);
    return message;
}

// As the camera would take it.
std::shared_ptr<Texture2D> Snapshot() {
    // The buffer holds four bytes a pixel, row by row, which makes 450 * 800 * 4 = 1,440,000
    // bytes. The size given to FromPixels must match what the loops have written.
    const int width = 450, height = 800;
    std::vector<uint8_t> pixels;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            // The figure is centred on x = 225 and fills rows 61 to 699. Its half-width is 60 from
            // row 420 on and grows by one for every four rows before that: at y = 100 it is 60 +
            // 320 / 4 = 140, so x runs from 86 to 364.
            bool figure = std::abs(x - 225) < 60 + (y < 420 ? (420 - y) / 4 : 0) && y > 60 && y < 700;
            // The background goes from 190 in row 0 to 190 + 799 / 16 = 239 in the last row, so
            // neither it nor the values 20 and 30 lower leave the range of a byte.
            uint8_t shade = uint8_t(190 + y / 16);
            pixels.insert(pixels.end(), {figure ? uint8_t(180) : shade, figure ? uint8_t(40) : uint8_t(shade - 20),
                                         figure ? uint8_t(60) : uint8_t(shade - 30), 255});
        }
    }
    return Texture2D::FromPixels(width, height, pixels);
}

void LeaveRoomForBars() {
    // The offsets are set on the shared controller, not on one view, so callers do this before
    // they open the screen that has to fit between them.
    UIViewController::Instance()->SetTopBottomOffSet(144, 168);
}

// Shows the same pair of looks before or after a vote. The flag is captured by value because the
// setup function receives nothing but the view model.
void ShowVoting(bool voted) {
    LeaveRoomForBars();
    Open<VoteSelectionView>([voted](VoteSelectionViewModel& voting) {
        voting.Contest = GardenParty();
        voting.MaxVote = 5, voting.VoteCount = 2;
        auto record = [](int id, const char* name, const char* look) {
            auto one = std::make_shared<VoteRecord>();
            one->recordId = id, one->userName = name, one->image_path = look;
            return one;
        };
        voting.Vot1RawData_ = record(1, "Amahle Brightwater", LookA);
        voting.Vot2RawData_ = record(2, "Ottilie", LookB);
        // Both records must be in place by now, since the first is passed on here. The two braced
        // groups begin with 1 and 2, the same numbers the records were given as ids.
        if (voted) voting.ShowStandings(voting.Vot1RawData_, voting.Vot1RawData_, {1, 20, 0}, {2, 71, 0});
    });
}

// Opens the goal card with the given progress, then sizes it from outside. The view is looked up
// and used without a null check, so Open must have made it available by the time it returns.
void ShowGoal(int reached) {
    Open<ContestGoalView>([reached](ContestGoalViewModel& card) {
        card.ContestGoal = ServiceManager::Instance()->AppDataService->GetContestGoal().at(3);
        // The count is written through the goal's own info object, so it is set anew on each run:
        // 1 for the card in progress and 100 for the fulfilled one.
        card.ContestGoal->ContestGoalInfo()->ContestCount = reached;
    });
    // The hub's layout gives it its height.
    UIViewController::Instance()->GetView<ContestGoalView>()->RectTransform().SetSizeDelta({-96, 100});
}

}  // namespace

void AddContestSamples(ViewSampleMap& samples) {
    // merge adds names that are not yet in the map and leaves existing ones as they are, so a name
    // used twice keeps its first sample.
    samples.merge(ViewSampleMap{
        {"AskForSubmitPopupView",
         [] { Open<AskForSubmitPopupView>([](auto& question) { question.Init(GardenParty(), Snapshot()); }); }},
        {"ThanksForSubmitPopupView",
         [] { Open<ThanksForSubmitPopupView>([](auto& thanks) { thanks.Init(GardenParty(), Snapshot()); }); }},
        {"AskForResultNotificationPopupView", [] { Open<AskForResultNotificationPopupView>(); }},
        {"ConfirmedSubmitPopupView",
         [] { Open<ConfirmedSubmitPopupView>([](auto& popup) { popup.Init(Snapshot()); }); }},
        {"ContestGoalView", [] { ShowGoal(1); }},
        {"ContestGoalView.fulfilled", [] { ShowGoal(100); }},
        {"ContestGoalPopupView",
         [] {
             Open<ContestGoalPopupView>(
                 [](auto& popup) { popup.Init(ServiceManager::Instance()->AppDataService->GetContestGoal().at(0)); });
         }},
        {"VotePanelView", [] { Open<VotePanelView>([](auto& panel) { panel.SetContest(nullptr, GardenParty()); }); }},
        {"VoteSelectionView", [] { ShowVoting(false); }},
        {"VoteSelectionView.voted", [] { ShowVoting(true); }},
        {"ContestResultView",
         [] {
             LeaveRoomForBars();
             Open<ContestResultView>([](auto& result) { result.Init(Message("4")); });
         }},
        {"ContestResultView.clothes",
         [] {
             LeaveRoomForBars();
             Open<ContestResultView>([](auto& result) { result.Init(Message("4")); });
             // The toggle is switched half a second after opening, to let the screen settle first.
             // The view is looked up again at that point because it may have been closed
             // meanwhile, and then nothing is done.
             GameManager::Instance->Delay(0.5f, [] {
                 if (auto view = UIViewController::Instance()->GetView<ContestResultView>()) {
                     view->ProductToggle->SetIsOn(true);
                 }
             });
         }},
        {"ContestResultPpopupView",
         [] { Open<ContestResultPpopupView>([](auto& popup) { popup.Init(Message("4")); }); }},
        {"HomeContestResultPopupView",
         [] { Open<HomeContestResultPopupView>([](auto& popup) { popup.Init(Entry("4")); }); }},
        {"ContestWinnerProfileView",
         [] {
             Open<ContestWinnerProfileView>([](auto& profile) {
                 // The winner is a separate UserData object, so these figures leave the live
                 // player untouched, unlike the count set in Message.
                 auto winner = std::make_shared<UserData>("winner");
                 winner->DisplayName = "Amahle Brightwater";
                 winner->FirstLogInDate = DateTime(2026, 3, 12);
                 winner->UserLevel = 7, winner->UserXP = 375;
                 winner->BestChallengeScore = 4, winner->AvergeChallengeScore = 78, winner->TopScore = 93;
                 winner->BestFashionChallengeRanking = 4, winner->BestMakeupChallengeRanking = 11;
                 winner->JoinedFashionChallengeCount = 18, winner->JoinedMakeupChallengeCount = 6;
                 profile.Init(winner);
             });
         }},
    });
}
