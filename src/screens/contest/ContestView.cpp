#include "screens/contest/ContestView.h"

#include "core/SoundManager.h"
#include "core/UIThreadDispatcher.h"
#include "core/util/ScalarExtensions.h"
#include "core/util/ToggleExtensions.h"
#include "data/GeneralConfig.h"
#include "data/LocalizationService.h"
#include "data/MainUIAtlas.h"
#include "engine/base/Text.h"
#include "game/GameManager.h"
#include "screens/contest/ContestGoalView.h"
#include "screens/contest/vote/VotePanelView.h"
#include "screens/steps/CataloguePopup.h"
#include "services/AppDataService.h"
#include "services/DealService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/PopupView.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using CoreExtensions::StringExtensions;
using CoreExtensions::ToggleExtensions;

void ContestView::Describe(TypeBuilder<ContestView>& type) {
    type.Base<UIView<ContestViewModel>>().Marker<ISingletonView>();
    FIELDS(CareerToggle, ChallengeToggle, VoteToggle, CareerTabText, ChallengeTabText, VoteTabText, NothingToVoteOn,
           NothingToJoin, VoteToggleLock, ContestListView, ContestListLayout, SeparateLine, CareerElementListAdapter,
           CareerIndicatorElementListAdapter, VotePanelView, CareerPage, ChallengePage, VotePage, CheatPanel,
           ActiveContestCheatPanel, ActiveContestCheatBtn, ActiveContestCheatApplyBtn, ActiveContestCheatInput);
    OPTIONAL_FIELDS(ChallengeToggleLock, VoteListView, ContestListAnimation);
}

void ContestView::FinishInit() {
    UIView::FinishInit();
    StayBetweenBars();
    InitCheatPanel();
    InitTabs();
    InitCareers();
    GameManager::Instance->DelayFrame(2, WhileAlive(this, [this] { InitTree(); }));
    FollowPlayer();
    ToggleExtensions::Set(*ChallengeToggle, true, true);
}

void ContestView::InitTabs() {
    CurrentTab = ContestMainTab::None;
    const std::pair<Ref<Toggle>, ContestMainTab> tabs[] = {{CareerToggle, ContestMainTab::CareerTab},
                                                           {ChallengeToggle, ContestMainTab::ChallengeTab},
                                                           {VoteToggle, ContestMainTab::VoteTab}};
    for (auto [toggle, tab] : tabs) {
        toggle->onValueChanged +=
            [this, toggle = toggle, tab = tab](bool isOn) { OnChallengeToggleChanged(*toggle, tab, isOn); };
    }
    ChallengeTabText->SetText(GlobalNamingText().Challenge());
    VoteTabText->SetText(GlobalNamingText().Vote());
    CareerTabText->SetText(GlobalNamingText().Tutorial());
    NothingToVoteOn->SetText(GlobalNamingText().NothingToVoteOn());
}

void ContestView::OnChallengeToggleChanged(Toggle& toggle, ContestMainTab tab, bool isOn) {
    SceneObject& mark = toggle.GetTransform().Child(0)->Owner();
    Page(tab).SetActive(isOn);
    if (!isOn) return UIEffectManager::Instance->PlayFadeOut(mark);
    if (!std::exchange(firstToggleInit_, false)) SoundManager::Instance()->Play(SoundTag::PageButton);
    UIEffectManager::Instance->PlayFadeIn(mark);
    CurrentTab = tab;
    ViewModel()->OnTabChanged(tab);
}

SceneObject& ContestView::Page(ContestMainTab tab) const {
    return *(tab == ContestMainTab::CareerTab ? CareerPage : tab == ContestMainTab::VoteTab ? VotePage : ChallengePage);
}

void ContestView::InitTree() {
    auto hub = ViewModel();
    if (!hub) return;
    tree_.InitListView(*ContestListView, hub->TreeListDataHandler, "ContestHeaderElementView", "ContestElementView");
    Follow(MEMBER(*hub, ReloadTreeListHandler),
           [this] { tree_.SetTreeListDataHandler(ViewModel()->TreeListDataHandler, !ViewModel()->KeepsPlace); });
}

// --- What the player does elsewhere

void ContestView::FollowPlayer() {
    auto hub = ViewModel();
    auto player = Kovrel::KVS::Ask::Player();
    Follow(MEMBER(*hub, VoteContest), &ContestView::ShowVoteContest);
    Follow(MEMBER(*hub, NothingToJoin), [this](const std::string& why) {
        NothingToJoin->SetText(why);
        NothingToJoin->Owner().SetActive(!why.empty());
    });
    Follow(MEMBER(*player, CompletedCareer), &ContestView::OnCompletedCareerChanged, true);
    Follow(MEMBER(*player, SubmittedCareerCount), &ContestView::OnSubmittedCareerChanged, true);
    Follow(MEMBER(*player, SubmittedChallengeCount), &ContestView::OnSubmittedChallengeChanged, true);
    // Another contest to vote on.
    Follow(
        MEMBER(*player, VoteCount), [this] { ToggleExtensions::Set(*VoteToggle, true, true); }, false);
    auto deals = ServiceManager::Instance()->DealService;
    Follow(
        MEMBER(*deals, ActiveDealThemeList),
        [this] { ServiceManager::Instance()->DealService->CheckShowDealBanner(*ContestListLayout, 0); }, true);
}

void ContestView::ShowVoteContest() {
    auto hub = ViewModel();
    VotePanelView->ViewModel()->SetContest(hub.get(), hub->VoteContest);
    NothingToVoteOn->Owner().SetActive(!hub->VoteContest);
}

void ContestView::OnCompletedCareerChanged() {
    auto hub = ViewModel();
    auto player = Kovrel::KVS::Ask::Player();
    if (player->CompletedCareer() <= 1) CareerTabText->SetText(GlobalNamingText().Tutorial());
    bool practised = player->ContainFirstStat(StatisticsService::FirstStat::TUTORIAL_TWO_PRACTICE);
    if (player->CompletedCareer() == 2 && practised && hub->CareerVMList.size() == 2) hub->InitCareer();
}

// The next one may be open now.
void ContestView::OnSubmittedCareerChanged() {
    if (CurrentTab == ContestMainTab::CareerTab) ViewModel()->InitCareer();
    auto player = Kovrel::KVS::Ask::Player();
    const char* popup = PopupTag::PopupYourFirstChallenge;
    if (player->SubmittedCareerCount() != 5 || player->ContainFirstStat(popup)) return;
    player->LogFirstStat(popup);
    SoundManager::Instance()->Play(SoundTag::TutorialComplete);
    OpenCataloguePopup(popup);
}

void ContestView::OnSubmittedChallengeChanged() {
    CheckNewContestGoal();
    auto config = ServiceManager::Instance()->AppDataService->GetGeneralConfig(GeneralConfigTag::ChallengeToUnlockVote);
    int needed = config ? StringExtensions::IntParseFast(config->Value) : 0;
    auto hub = ViewModel();
    VoteToggleLock->SetLock(Kovrel::KVS::Ask::Player()->SubmittedChallengeCount() < needed, [needed] {
        Open<PopupView>([needed](PopupViewModel& popup) {
            auto language = ServiceManager::Instance()->LocalizationService;
            auto& texts = language->GlobalNamingText;
            popup.Init(texts.LockAlertTitle(), "\n" + Format(texts.ChallengeCountLockAlertMsg(), needed) + "\n",
                       MainUIAtlas::LockWhite, PopupButtonInfo{texts.Okay(), nullptr}, {});
        });
    });
    if (!ContestViewModel::ActiveContestList.empty()) hub->OnAllContestFetched();
}

void ContestView::CheckNewContestGoal() {
    auto& goals = ServiceManager::Instance()->AppDataService->GetContestGoal();
    auto current = std::find_if(goals.begin(), goals.end(), [](auto& goal) { return goal->IsCurrentGoal(); });
    auto controller = UIViewController::Instance();
    if (current == goals.end() || controller->GetView<ContestGoalView>()) return;
    controller->LoadView<ContestGoalView, ContestGoalViewModel>(
        [goal = *current](ContestGoalView&, ContestGoalViewModel& card) { card.ContestGoal = goal; }, nullptr,
        ContestListLayout.Get());
}

// --- Careers

void ContestView::InitCareers() {
    auto hub = ViewModel();
    CareerElementListAdapter->InitAdapter({this, &ContestView::OnUpdateCareerElementList});
    Follow(MEMBER(*hub, CareerVMList), &ContestView::OnUpdateCareerElementList);
    CareerIndicatorElementListAdapter->InitAdapter({this, &ContestView::OnUpdateCareerIndicatorElementList});
    Follow(MEMBER(*hub, CareerIndicatorVMList), &ContestView::OnUpdateCareerIndicatorElementList);
    Follow(MEMBER(*hub, TargetCareerIndicatorId), &ContestView::SmoothScrollToCareer);
}

// The last career that is open comes into sight.
void ContestView::OnUpdateCareerElementList() {
    if (!UIThreadDispatcher::IsMainThread()) {
        return void(UIThreadDispatcher::EnqueueOnMainThread(WhileAlive(this, [this] { OnUpdateCareerElementList(); })));
    }
    auto hub = ViewModel();
    if (!hub || hub->CareerVMList.empty() || !CareerElementListAdapter->IsInitialised()) return;
    auto& rows = hub->CareerVMList;
    CareerElementListAdapter->SetItems(rows);
    auto locked = std::find_if(rows.begin(), rows.end(), [](auto& row) { return row->Status == CareerStatus::LOCK; });
    SmoothScrollToCareer(locked != rows.end() ? int(locked - rows.begin()) - 1 : int(rows.size()) - 1);
}

void ContestView::OnUpdateCareerIndicatorElementList() {
    if (!UIThreadDispatcher::IsMainThread()) {
        return void(UIThreadDispatcher::EnqueueOnMainThread(
            WhileAlive(this, [this] { OnUpdateCareerIndicatorElementList(); })));
    }
    auto hub = ViewModel();
    if (!hub || hub->CareerIndicatorVMList.empty() || !CareerIndicatorElementListAdapter->IsInitialised()) return;
    auto& markers = hub->CareerIndicatorVMList;
    CareerIndicatorElementListAdapter->SetItems(markers);
    auto locked = std::ranges::find_if(markers, [](auto& marker) { return marker->IsLocked; });
    ScrollToCareerIndicator(locked != markers.end() ? int(locked - markers.begin()) - 3 : int(markers.size()) - 1);
}

void ContestView::SmoothScrollToCareer(int index) {
    CareerElementListAdapter->SmoothScrollTo(std::max(index, 0), 0.7f);
}
void ContestView::ScrollToCareerIndicator(int index) {
    if (!CareerIndicatorElementListAdapter->IsInitialised()) return;
    CareerIndicatorElementListAdapter->ScrollTo(std::max(index, 0));
}

// --- For testers

void ContestView::InitCheatPanel() {
    bool developer = GameManager::Instance->DebugMode;
    CheatPanel->SetActive(developer);
    ActiveContestCheatBtn->Owner().SetActive(developer);
    if (!developer) return;
    OnTap(MEMBER(*this, ActiveContestCheatBtn), &ContestView::OnActiveContestCheatBtnClicked);
    OnTap(MEMBER(*this, ActiveContestCheatApplyBtn), &ContestView::OnActiveContestCheatApplyBtnClicked);
}

void ContestView::OnActiveContestCheatBtnClicked() {
    ActiveContestCheatPanel->SetActive(!ActiveContestCheatPanel->ActiveSelf());
}

void ContestView::OnActiveContestCheatApplyBtnClicked() {
    OnActiveContestCheatBtnClicked();
    ViewModel()->CheatApplyActiveContest(StringExtensions::IntParseFast(ActiveContestCheatInput->GetText()));
}
