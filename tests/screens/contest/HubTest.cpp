// The contest hub: which cards it shows, and how it comes by them.

#include "engine/scene/Template.h"
#include "screens/contest/ContestGoalView.h"
#include "screens/contest/ContestHeaderElementView.h"
#include "screens/contest/ContestInfoPanelView.h"
#include "screens/contest/ContestScreen.h"
#include "screens/contest/ContestView.h"
#include "screens/contest/career/CareerElementView.h"
#include "screens/contest/career/CareerIndicatorElementView.h"
#include "screens/contest/result/ContestImagePpopupView.h"
#include "screens/contest/vote/VotePanelView.h"
#include "screens/store/ProductPreviewView.h"
#include "services/CareerService.h"
#include "services/StatisticsService.h"
#include "services/TimeManager.h"

using namespace engine;
using FirstStat = StatisticsService::FirstStat;

namespace {

struct Hub : ContestScreen {
    Hub() { ContestLists::Clear(); }
    ~Hub() override { ContestLists::Clear(); }

    static CareerInfo& Record(int careerId) {
        return *ServiceManager::Instance()->CareerService->GetCareer(careerId)->CareerInfo();
    }
    std::shared_ptr<ContestViewModel> Enter() {
        Open<ContestView>();
        view = UIViewController::Instance()->GetView<ContestView>();
        Frames(4);
        return view->ViewModel();
    }
    // The cards of the groups: "3 !4 | 1", a locked one with "!".
    static std::string Cards(const ContestViewModel& hub) {
        std::string text;
        for (int group = 0; auto header = hub.TreeListDataHandler->GetItemDataByIndex(group); ++group) {
            if (group) text += "| ";
            for (auto& child : header->mChildItemDataList) {
                auto& card = dynamic_cast<ContestElementViewModel&>(*child);
                text += card.IsLocked ? "!" : "";
                text += std::to_string(card.Contest ? card.Contest->ContestId : card.Career->CareerId) + " ";
            }
        }
        return text;
    }
    void Serve() {
        Say("actionGetActiveContest", R"({"active_list": [
            {"ContestId": 11, "ContestType": "Fashion", "EndTimeStamp": 30},
            {"ContestId": 12, "ContestType": "Daily", "EndTimeStamp": 40},
            {"ContestId": 13, "ContestType": "Makeup", "EndTimeStamp": 20},
            {"ContestId": 14, "ContestType": "Fashion", "EndTimeStamp": 10}]})");
        Say("actionGetUpcomingContest", R"({"upcoming_list": [{"ContestId": 20}]})");
        Say("actionGetSubmittedContests", R"({"submitted_list": [{"ContestId": 14}]})");
        Say("actionGetVotingList", R"({"voting_list": [{"ContestId": 30, "average_voted_count": 3}]})");
    }
    Ref<ContestView> view;
};

}  // namespace

TEST_F(Hub, ANewPlayerIsLedThroughTheFirstCareers) {
    EXPECT_EQ(Cards(*Enter()), "1 ");
    Player()->LogFirstStat(FirstStat::TUTORIAL_DONE);
    Record(1).Status = CareerStatus::COMPLETED;
    auto hub = view->ViewModel();
    hub->InitContestTab();
    EXPECT_EQ(Cards(*hub), "2 ");
    Record(2).Status = CareerStatus::SUBMITED;
    Record(2).ResultDate = DateTime(2200, 1, 1);
    hub->InitContestTab();
    EXPECT_EQ(Cards(*hub), "3 !4 !5 | 2 ");
    auto locked = hub->TreeListDataHandler->GetItemDataByIndex(0)->GetChild(1);
    std::dynamic_pointer_cast<ContestElementViewModel>(locked)->OnContestSelected();
    auto why = UIViewController::Instance()->GetView<PopupView>();
    ASSERT_TRUE(why);
    EXPECT_NE(why->ViewModel()->Body.find("send in"), std::string::npos);
    UIViewController::Instance()->CloseView(why->ViewModel(), true);
    Record(2).ResultDate = DateTime();  // while she looks at it
    TimeManager::Instance->OnGameTimeTick();
    EXPECT_EQ(Cards(*hub), "3 !4 !5 ");
    auto careers = ServiceManager::Instance()->CareerService;
    careers->CompleteCareer(*careers->GetCareer(2));
    careers->RedoCareer(*careers->GetCareer(1));
    Player()->LogFirstStat(FirstStat::TUTORIAL_TWO_PRACTICE);
    hub->InitContestTab();
    EXPECT_EQ(Cards(*hub), "3 !4 !5 ");
    view->CareerToggle->SetIsOn(true);
    EXPECT_EQ(hub->CareerVMList[3]->Status, CareerStatus::LOCK);
    Frames(3);
    EXPECT_TRUE(dynamic_cast<CareerElementView&>(*hub->CareerVMList[1]->View).FinishContainer->ActiveSelf());
    Record(3).Status = CareerStatus::SUBMITED;  // its result is hours away
    Player()->OnPropertyChanged(MEMBER(*Player(), SubmittedCareerCount));
    EXPECT_EQ(hub->CareerVMList[3]->Status, CareerStatus::READY);
    EXPECT_EQ(hub->CareerVMList[4]->Status, CareerStatus::LOCK);
    EXPECT_FALSE(hub->CareerIndicatorVMList[3]->IsLocked);
    EXPECT_TRUE(hub->CareerIndicatorVMList[4]->IsLocked);
    EXPECT_EQ(Calls("actionGetActiveContest"), 0);
}

TEST_F(Hub, TwoFingersOnLockedJobsAreToldOneAfterTheOther) {
    auto careers = ServiceManager::Instance()->CareerService;
    auto shown = [] {
        Frames(20);
        return UIViewController::Instance()->GetView<PopupView>();
    };
    for (int id : {5, 6}) CareerElementViewModel::TellLocked(*careers->GetCareer(id));
    auto popup = shown();
    ASSERT_TRUE(popup);
    const std::string message = popup->Body->GetText();
    EXPECT_FALSE(message.empty());
    UIViewController::Instance()->CloseView(popup->ViewModel(), true);
    popup = shown();
    ASSERT_TRUE(popup);
    EXPECT_EQ(popup->Body->GetText(), message);
}

TEST_F(Hub, ContestsAreFetchedOnceAndShownInTheirOrder) {
    Serve();
    Record(5).Status = CareerStatus::REDO;  // done before, and again now
    auto begun = std::make_shared<DB::Contest>();
    begun->ContestId = 12;
    ContestLists::UpcomingContestList = {begun};  // as it was at her last visit
    auto hub = Enter();
    ASSERT_TRUE(Until([&] { return hub->LoadCount == 0; }));
    EXPECT_EQ(Cards(*hub), "12 13 11 | 14 ");
    EXPECT_FALSE(hub->IsLoading());
    EXPECT_EQ(hub->UnreadContestCount, 4);

    auto card = std::dynamic_pointer_cast<ContestElementViewModel>(
        hub->TreeListDataHandler->GetItemDataByIndex(0)->GetChild(0));
    EXPECT_TRUE(card->IsNewContest());
    card->OnContestSelected();
    Frames(2);
    EXPECT_FALSE(dynamic_cast<ContestElementView&>(*card->View).NewContestContainer->ActiveSelf());
    EXPECT_FALSE(card->IsJoined());  // only looked at
    EXPECT_EQ(hub->UnreadContestCount, 3);

    hub->InitContestTab();
    EXPECT_EQ(Calls("actionGetActiveContest"), 1);
    EXPECT_EQ(hub->UnreadContestCount, 3);  // as it is stored
    auto cards = hub->TreeListDataHandler;
    TimeManager::Instance->LastUpdateTime = TimeManager::Instance->LastUpdateTime.AddSeconds(301);
    TimeManager::Instance->OnGameTimeTick();  // she hasn't left the tab
    EXPECT_FALSE(hub->IsLoading());
    EXPECT_TRUE(Until([&] { return Calls("actionGetActiveContest") == 2 && hub->LoadCount == 0; }));
    EXPECT_EQ(hub->TreeListDataHandler, cards);  // and keeps her place in it
    Say("actionGetActiveContest", "<html>502</html>");
    ContestLists::ActiveContestList.clear();
    hub->InitContestTab();
    EXPECT_TRUE(Until([&] { return Calls("actionGetActiveContest") == 3; }));
    Frames(3);
    EXPECT_TRUE(hub->IsLoading());  // until the patience ends, and then it is asked again
}

TEST_F(Hub, WhoHasJoinedEverythingIsToldWhenToComeBack) {
    Serve();
    Record(5).Status = CareerStatus::COMPLETED;
    auto hub = Enter();
    ASSERT_TRUE(Until([&] { return hub->LoadCount == 0; }));
    EXPECT_FALSE(view->NothingToJoin->Owner().Active());
    ContestLists::ActiveContestList = ContestLists::SubmittedContestList;
    hub->OnAllContestFetched();
    EXPECT_TRUE(view->NothingToJoin->Owner().Active());
    std::string soon = view->NothingToJoin->GetText();
    ContestLists::UpcomingContestList[0]->SubmitStartTime = TimeManager::Instance->CurrentTime().AddHours(30);
    ContestLists::UpcomingContestList.push_back(std::make_shared<DB::Contest>(*ContestLists::UpcomingContestList[0]));
    ContestLists::UpcomingContestList[1]->SubmitStartTime = TimeManager::Instance->CurrentTime().AddHours(100);
    TimeManager::Instance->OnGameTimeTick();
    EXPECT_NE(view->NothingToJoin->GetText(), soon);
    EXPECT_NE(view->NothingToJoin->GetText().find("1d"), std::string::npos);
}

TEST_F(Hub, LeavingWhileItLoadsTakesTheLoadingIconAlong) {
    Record(5).Status = CareerStatus::COMPLETED;
    auto hub = Enter();
    ASSERT_TRUE(UIViewController::Instance()->GetView<LoadingView>());
    UIViewController::Instance()->CloseView(hub, true);
    EXPECT_FALSE(UIViewController::Instance()->GetView<LoadingView>());
}

TEST_F(Hub, NothingStaysBehindWhenItIsLeft) {
    Serve();
    Record(5).Status = CareerStatus::COMPLETED;
    auto& ticks = TimeManager::Instance->OnGameTimeTick;
    size_t before = 0;
    for (int round = 0; round < 10; ++round) {
        auto hub = Enter();
        ASSERT_TRUE(Until([&] { return hub->LoadCount == 0; }));
        for (auto& toggle : {view->CareerToggle, view->VoteToggle}) toggle->SetIsOn(true);
        Frames(4);
        std::weak_ptr left = hub;
        UIViewController::Instance()->CloseView(std::exchange(hub, nullptr), true);
        Frames(4);
        EXPECT_TRUE(left.expired());
        if (round == 0) before = ticks.Count();
    }
    EXPECT_EQ(ticks.Count(), before);
}

TEST_F(Hub, TheRecordsOfAllCareersAreMadeWithOneAnnouncement) {
    auto careers = ServiceManager::Instance()->CareerService;
    struct Listener : NotifyPropertyBase {
        int heard = 0;
    };
    auto listener = std::make_shared<Listener>();
    listener->RegisterBind(
        careers->Bind(listener.get(), MEMBER(*careers, CareerListChanged), [&] { ++listener->heard; }), false);
    auto hub = Enter();
    hub->InitCareer();
    EXPECT_EQ(listener->heard, 1);
    EXPECT_EQ(hub->CareerVMList.size(), 2u);
    EXPECT_EQ(hub->CareerVMList[0]->Status, CareerStatus::READY);
    EXPECT_EQ(hub->CareerVMList[1]->Status, CareerStatus::LOCK);
}

TEST_F(Hub, VotingOpensWithTheThirdEntry) {
    for (int entries : {2, 3}) {
        Player()->UserData->JoinedFashionChallengeCount = entries;
        auto hub = Enter();
        EXPECT_EQ(view->VoteToggleLock->IsLocked(), entries < 3);
        UIViewController::Instance()->CloseView(hub, true);
        Frames(4);
    }
}

TEST_F(Hub, TheVoteTabShowsWhatThereIsToVoteOn) {
    Player()->UserData->JoinedFashionChallengeCount = 3;
    Say("actionGetVotingList", R"({"voting_list": []})");
    auto hub = Enter();
    view->VoteToggle->SetIsOn(true);
    EXPECT_TRUE(Until([&] { return view->NothingToVoteOn->Owner().Active(); }));
    Serve();
    hub->InitVoteTab();
    EXPECT_TRUE(Until([&] { return view->VotePanelView->Owner().Active(); }));
    EXPECT_FALSE(view->NothingToVoteOn->Owner().Active());

    // She may be about to vote: another one that needs votes more doesn't take its place.
    Say("actionGetVotingList", R"({"voting_list": [{"ContestId": 31}, {"ContestId": 30, "average_voted_count": 3}]})");
    ContestLists::VoteContestList.clear();
    hub->InitVoteTab(true);
    EXPECT_TRUE(Until([] { return ContestLists::VoteContestList.size() == 2; }));
    EXPECT_EQ(hub->VoteContest->ContestId, 30);
    auto panel = view->VotePanelView->ViewModel();
    contest->VoteRewardCash = 10;
    for (int shown = 0; shown < 2; ++shown) panel->SetContest(hub.get(), contest);
    EXPECT_EQ(panel->VoteRewardVMList.size(), 1u);
}

TEST_F(Hub, ContestsAndVotingAreExplainedOnce) {
    Serve();
    Player()->UserData->JoinedFashionChallengeCount = Player()->UserData->SubmittedCareerCount = 5;
    for (int popups : {2, 0}) {
        auto hub = Enter();
        view->VoteToggle->SetIsOn(true);
        ASSERT_TRUE(Until([&] { return hub->VoteContest != nullptr; }));
        for (; auto popup = UIViewController::Instance()->GetView<PopupView>(); --popups) {
            UIViewController::Instance()->CloseView(popup->ViewModel(), true);
            Frames(20);
        }
        EXPECT_EQ(popups, 0);
        UIViewController::Instance()->CloseView(hub, true);
        Frames(4);
    }
}

TEST_F(Hub, ACollectedGoalMakesWayForTheNext) {
    Player()->UserData->JoinedFashionChallengeCount = 2;
    Player()->UserData->UserLevel = 20;
    auto goal = AdvanceContestGoal().Goal;
    Enter();
    auto card = [] { return UIViewController::Instance()->GetView<ContestGoalView>(); };
    ASSERT_TRUE(card());
    while (!goal->IsFulfilled()) AdvanceContestGoal();
    Player()->OnPropertyChanged(MEMBER(*Player(), SubmittedChallengeCount));
    EXPECT_EQ(card()->Bar->GetValue(), float(goal->ChallengeToComplete));
    card()->Btn->Click();
    EXPECT_TRUE(Until([&] { return card() && card()->ViewModel()->ContestGoal != goal; }));
}

TEST_F(Hub, HerPhotoLeadsBackToItsContest) {
    auto entry = contest->ContestEntityInfo();
    entry->rank = "0";  // the judges are still counting
    entry->FeePaid = true;
    contest->ReqTicket = 1;
    Open<ContestInfoPanelView>([this](auto& panel) { panel.Init(contest, true); });
    Frames(3);
    auto screens = UIViewController::Instance();
    screens->GetView<ContestInfoPanelView>()->ViewEntryBtn->Click();
    Frames(20);
    auto photo = screens->GetView<ContestImagePpopupView>();
    ASSERT_TRUE(photo && !screens->GetView<ContestInfoPanelView>());
    EXPECT_EQ(photo->Rank->GetText().find("Results in"), 0u) << photo->Rank->GetText();
    screens->CloseView(photo->ViewModel(), true);
    Frames(20);
    auto panel = screens->GetView<ContestInfoPanelView>();
    ASSERT_TRUE(panel);
    EXPECT_TRUE(panel->ViewEntryBtn->Owner().ActiveSelf());
    EXPECT_FALSE(panel->TicketFeeContainer->ActiveSelf());

    // Her clothes are looked at without it.
    panel->ViewEntryBtn->Click();
    Frames(20);
    screens->GetView<ContestImagePpopupView>()->ViewModel()->OnBtnClicked();
    Frames(20);
    EXPECT_TRUE(screens->GetView<ProductPreviewView>() && !screens->GetView<ContestInfoPanelView>());
    screens->CloseAllView<ProductPreviewView>();
    Frames(20);
    Open<ContestInfoPanelView>([this](auto& again) { again.Init(contest, false); });
    Frames(3);
    EXPECT_FALSE(screens->GetView<ContestInfoPanelView>()->TicketFeeContainer->ActiveSelf());  // she has paid
}

TEST_F(Hub, ACardTellsWhereItsContestStands) {
    auto hub = Enter();
    auto& card = *Template::Open("views/ContestElementView.xml")
                      .Create(&view->GetTransform())
                      ->GetComponent<ContestElementView>();
    TimeManager::Instance->LastUpdateTime = DateTime(2030, 1, 1);
    DateTime now = TimeManager::Instance->CurrentTime();
    using Status = ContestElementViewModel::ContestStatus;
    struct {
        Status status;
        bool paid, sent;
        int hours;  // until no more entries are taken
        std::string button, timer, result;
        bool isNew;
    } const cases[] = {
        {Status::UPCOMING, false, false, 4, "Join", "1h 59m ", "", false},
        {Status::STARTED, false, false, 4, "Join", "3h 59m ", "", true},
        {Status::STARTED, true, false, 4, "Continue", "3h 59m ", "", false},
        {Status::STARTED, true, false, 0, "", "", "", false},
        {Status::SUBMITTED, true, true, 4, "Retry", "", "Results in 2d 3h ", false},
        {Status::SUBMITTED, true, true, -4, "View", "", "Results in 1d 19h ", false},
    };
    for (auto& one : cases) {
        SCOPED_TRACE(one.button + one.timer);
        auto model = std::make_shared<ContestElementViewModel>();
        model->ParentViewModel = hub.get();
        model->Contest = contest;
        model->Status = one.status;
        model->Submitted = one.sent;
        contest->SubmitStartTime = now.AddHours(2).AddSeconds(-10);
        contest->SubmitEndTime = now.AddHours(one.hours).AddSeconds(-10);
        contest->ContestEntityInfo()->FeePaid = one.paid;
        card.SetItemData(model, 0, 0);
        EXPECT_EQ(card.Btn2->Owner().ActiveSelf() ? card.BtnText2->GetText() : "", one.button);
        EXPECT_EQ(card.TimerContainer->ActiveSelf() ? card.Timer->GetText() : "", one.timer);
        EXPECT_EQ(card.ResultTimer->Owner().ActiveSelf() ? card.ResultTimer->GetText() : "", one.result);
        EXPECT_EQ(card.NewContestContainer->ActiveSelf(), one.isNew);
        EXPECT_EQ(card.ContestSubmittedConatiner->ActiveSelf(), one.sent);
        EXPECT_EQ(card.GrayEffect->Enabled(), one.sent);
    }
    auto open = std::make_shared<ContestElementViewModel>();
    open->Contest = contest;
    open->Status = Status::STARTED;
    contest->SubmitEndTime = now.AddHours(1);
    card.SetItemData(open, 0, 0);
    EXPECT_TRUE(card.Btn2->Owner().ActiveSelf());
    contest->SubmitEndTime = now;  // while she looks at it
    card.OnTick();
    EXPECT_FALSE(card.Btn2->Owner().ActiveSelf());
}

TEST_F(Hub, TheWayToAResultIsCountedDown) {
    Serve();
    Record(5).Status = CareerStatus::COMPLETED;
    TimeManager::Instance->LastUpdateTime = DateTime(2030, 1, 1);
    ContestLists::LastFetchTime = TimeManager::Instance->CurrentTime();
    auto awaited = std::make_shared<DB::Contest>();
    awaited->ContestId = 14;
    awaited->SubmitEndTime = TimeManager::Instance->CurrentTime().AddHours(-46).AddSeconds(-10);
    ContestLists::ActiveContestList = ContestLists::UpcomingContestList =
        ContestLists::SubmittedContestList = {awaited};
    awaited->Title = "Snow Day";
    auto entry = awaited->ContestEntityInfo();
    awaited->Title = "下雪天";  // she has changed the language
    Enter();
    EXPECT_EQ(entry->contest_name, "下雪天");
    ContestElementView* card = nullptr;
    for (int i = 0; i < view->ContestListView->ShownCount(); ++i) {
        if (auto* shown = dynamic_cast<ContestElementView*>(view->ContestListView->GetShownByOrder(i))) card = shown;
    }
    ASSERT_TRUE(card);
    EXPECT_EQ(card->ResultTimer->GetText(), "Results in 1h 59m ");
    auto after = [&](double seconds) {
        TimeManager::Instance->LastUpdateTime = TimeManager::Instance->LastUpdateTime.AddSeconds(seconds);
        card->OnTick();
        return card->ResultTimer->GetText();
    };
    after(3600);
    EXPECT_EQ(after(0.5).substr(0, 15), "Results in 59m ");
    EXPECT_EQ(after(3600), "Any moment now");
    Say("actionGetSubmittedContests", R"({"submitted_list": []})");
    after(301);
    TimeManager::Instance->OnGameTimeTick();
    EXPECT_TRUE(Until([&] { return Cards(*view->ViewModel()).find('|') == std::string::npos; }));
}
