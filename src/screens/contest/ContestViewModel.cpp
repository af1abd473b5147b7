#include "screens/contest/ContestViewModel.h"

#include "core/SoundManager.h"
#include "core/UserPreferenceService.h"
#include "core/util/CollectionExtensions.h"
#include "core/util/Random.h"
#include "data/ContestEntityInfo.h"
#include "data/FirstWords.h"
#include "engine/base/Text.h"
#include "game/GameManager.h"
#include "screens/contest/ContestElementView.h"
#include "screens/contest/ContestHeaderElementView.h"
#include "screens/contest/ContestInfoPanelView.h"
#include "screens/contest/career/CareerElementView.h"
#include "screens/contest/career/CareerIndicatorElementView.h"
#include "screens/contest/career/CareerInfoPanelView.h"
#include "screens/contest/vote/VoteElementView.h"
#include "screens/contest/vote/VotePanelView.h"
#include "screens/steps/CataloguePopup.h"
#include "screens/steps/OtherScreens.h"
#include "screens/steps/RequestRetry.h"
#include "services/CareerService.h"
#include "services/ContestService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/TimeManager.h"
#include "services/UserDataService.h"
#include "ui/view/PopupView.h"
#include "ui/view/UIViewController.h"

using namespace engine;
using FirstStat = StatisticsService::FirstStat;

ContestViewModel::ContestViewModel() : TreeListDataHandler(std::make_shared<::TreeListDataHandler>()) {}

void ContestViewModel::OnViewShowing() {
    BaseViewModel::OnViewShowing();
    auto services = ServiceManager::Instance();
    services->ContestService->GetContestListForVote([](const List& list) { VoteContestList = list; });
    auto& careers = *services->CareerService;
    RegisterBind(careers.Bind(this, MEMBER(careers, CareerListChanged), &ContestViewModel::InitCareer), false);
    auto restart = WhileAlive(this, [this] {
        if (View) GameManager::Instance->Restart();
    });
    auto load = WhileAlive(this, [this] { LoadCurrentTab(); });
    RetryRequests(*this, retry, load, {load, restart});
    GameManager::Instance->AddOnGameTick({this, &ContestViewModel::OnTick});
}

void ContestViewModel::Close() {
    GameManager::Instance->RemoveOnGameTick({this, &ContestViewModel::OnTick});
    BaseViewModel::Close();
}

void ContestViewModel::OnTick() {
    TakeAwayFinishedCareers();
    ForgetOldLists();
    TellNextContest();
}

// Their result is out, and her inbox says so.
void ContestViewModel::TakeAwayFinishedCareers() {
    auto submitted = TreeListDataHandler->GetItemDataByIndex(1);
    if (!submitted || CurrentTab != ContestMainTab::ChallengeTab || LoadCount > 0) return;
    bool over = std::ranges::any_of(submitted->mChildItemDataList, [](auto& child) {
        auto& career = static_cast<ContestElementViewModel&>(*child).Career;
        return career && !career->IsWaitingForResult();
    });
    if (!over) return;
    KeepsPlace = true;
    Tutorial2Finished() ? OnAllContestFetched() : LoadLocalOnly();
    KeepsPlace = false;
}

void ContestViewModel::TellNextContest() {
    auto open = TreeListDataHandler->GetItemDataByIndex(0);
    if (CurrentTab != ContestMainTab::ChallengeTab || LoadCount > 0 || !open) return;
    std::string text;
    if (Tutorial2Finished() && open->mChildItemDataList.empty()) {
        auto starts = [](auto& contest) { return contest->SubmitStartTime; };
        auto next = std::ranges::min_element(UpcomingContestList, {}, starts);
        std::string left;
        if (next != UpcomingContestList.end())
            left = ServiceManager::Instance()->ContestService->GetStartSubmitTimeLeft(**next);
        auto& texts = GlobalNamingText();
        text = left.empty() ? texts.NextContestSoon() : Format(texts.NextContestIn(), left);
    }
    if (text != NothingToJoin) SetNothingToJoin(text);
}

// What she sees is asked for anew without a word; an answer that never comes was none. The entries that wait for their
// result stay: only the player changes them.
void ContestViewModel::ForgetOldLists() {
    DateTime now = TimeManager::Instance->CurrentTime();
    if (now < LastFetchTime.AddSeconds(MaxCacheTime)) return;
    LastFetchTime = now;
    if (LoadCount != 0 && IsLoading()) return;
    for (List* list : {&VoteContestList, &ActiveContestList, &UpcomingContestList}) list->clear();
    std::erase_if(SubmittedContestList, [now](auto& contest) { return contest->ResultDate() <= now; });
    if (!Tutorial2Finished()) return;
    LoadCurrentTab(true);
}

void ContestViewModel::OnTabChanged(ContestMainTab tab) {
    CurrentTab = tab;
    if (tab == ContestMainTab::CareerTab) return InitCareer();
    LoadCurrentTab();
}

void ContestViewModel::LoadCurrentTab(bool quiet) {
    if (CurrentTab == ContestMainTab::ChallengeTab) InitContestTab(quiet);
    if (CurrentTab == ContestMainTab::VoteTab) InitVoteTab(quiet);
}

// --- Careers

// Reading a career makes its record and tells everybody. All that are missing are made here first, and told once.
ContestViewModel::Careers ContestViewModel::CareersWithRecords() {
    auto service = ServiceManager::Instance()->CareerService;
    Careers careers = service->GetCareerList();
    bool made = false;
    for (auto& career : careers) {
        if (UserDataService()->GetCareerInfo(career->CareerId)) continue;
        service->CreateCareerInfo(*career, CareerStatus::LOCK, false);
        made = true;
    }
    if (made) {
        makingCareers_ = true;
        service->OnPropertyChanged(MEMBER(*service, CareerListChanged));
        makingCareers_ = false;
    }
    return careers;
}

void ContestViewModel::InitCareer() {
    if (makingCareers_) return;
    Careers careers = CareersWithRecords();
    bool beginner = !UserDataService()->ContainFirstStat(FirstStat::TUTORIAL_TWO_PRACTICE);
    if (beginner && careers.size() > 2) careers.resize(2);
    std::vector<std::shared_ptr<CareerElementViewModel>> rows;
    std::vector<std::shared_ptr<CareerIndicatorElementViewModel>> markers;
    Careers next = StillToDo(FirstCareers());  // in the other tab it is open, too
    for (auto& career : careers) {
        rows.push_back(std::make_shared<CareerElementViewModel>(career));
        bool isNext = !next.empty() && next[0]->CareerId == career->CareerId;
        if (isNext && rows.back()->Status == CareerStatus::LOCK) rows.back()->Status = CareerStatus::READY;
        auto marker = std::make_shared<CareerIndicatorElementViewModel>(career);
        marker->IsLocked = rows.back()->Status == CareerStatus::LOCK;
        marker->OnCareerIndicatorElementClicked = WhileAlive(
            this, [this](CareerIndicatorElementViewModel& clicked) { OnCareerIndicatorElementClicked(clicked); });
        markers.push_back(marker);
    }
    SetCareerVMList(std::move(rows));
    SetCareerIndicatorVMList(std::move(markers));
}

void ContestViewModel::OnCareerIndicatorElementClicked(CareerIndicatorElementViewModel& marker) {
    SetTargetCareerIndicatorId(marker.ItemIndex());
}

// The careers that a new player begins with: first one, then two, then five. None once the last of them is sent in.
ContestViewModel::Careers ContestViewModel::FirstCareers() {
    if (Tutorial2Finished()) return {};
    Careers careers = CareersWithRecords();
    auto done =
        std::count_if(careers.begin(), careers.end(), [](auto& career) { return career->CareerInfo()->WasSentIn(); });
    size_t count = !UserDataService()->ContainFirstStat(FirstStat::TUTORIAL_DONE) ? 1 : done == 1 ? 2 : 5;
    careers.resize(std::min(careers.size(), count));
    return careers;
}

// The first is the next one, and open. The others wait for it.
ContestViewModel::Careers ContestViewModel::StillToDo(Careers careers) {
    std::erase_if(careers, [](auto& career) { return career->CareerInfo()->WasSentIn(); });
    std::stable_sort(careers.begin(), careers.end(), [](auto& a, auto& b) {
        auto place = [](auto& career) {
            return std::pair(career->CareerInfo()->Status == CareerStatus::LOCK, career->CareerId);
        };
        return place(a) < place(b);
    });
    return careers;
}

// They end with the fifth career, or with the next one where the catalogue has no fifth.
bool ContestViewModel::Tutorial2Finished() const {
    auto& records = UserDataService()->UserData->CareerInfoList;
    return std::ranges::any_of(records, [](auto& info) { return info->CareerId >= 5 && info->WasSentIn(); });
}

// --- Contests

void ContestViewModel::InitContestTab(bool quiet) {
    if (!Tutorial2Finished()) return LoadLocalOnly();
    bool active = ActiveContestList.empty(), upcoming = UpcomingContestList.empty(),
         submitted = SubmittedContestList.empty();
    LoadCount = active + upcoming + submitted;
    if (LoadCount == 0) return OnAllContestFetched();
    LastFetchTime = TimeManager::Instance->CurrentTime();
    renewed_ = quiet;
    if (!quiet) ShowLoadingIcon();
    auto contests = ServiceManager::Instance()->ContestService;
    auto into = [this](List& list) {
        return WhileAlive(this, [this, &list](const List& reply) {
            list = reply;
            OnListArrived();
        });
    };
    if (active) {
        contests->GetActiveContest(WhileAlive(this, [this](const List& reply) {
            ActiveContestList = reply;
            std::stable_sort(ActiveContestList.begin(), ActiveContestList.end(),
                             [](auto& a, auto& b) { return a->EndTimeStamp < b->EndTimeStamp; });
            OnListArrived();
        }));
    }
    if (upcoming) contests->GetActionGetUpcomingContest(into(UpcomingContestList));
    if (submitted) contests->ActionGetSubmittedContests(AwaitedEntries(), into(SubmittedContestList));
}

std::vector<int> ContestViewModel::AwaitedEntries() const {
    std::vector<int> ids;
    for (auto& entry : UserDataService()->UserData->ContestEntityInfoList) {
        bool waits = entry->submitted_count >= 1 && entry->vote_ends_date > TimeManager::Instance->CurrentTime();
        if (waits) ids.push_back(entry->contest_id);
    }
    return ids;
}

void ContestViewModel::OnListArrived() {
    if (--LoadCount > 0) return;
    if (IsLoading()) CloseLoadingIcon();
    OnAllContestFetched();
    UserDataService()->LogFirstStat(FirstStat::CHALLENGE_OFFER,
                                    ServiceManager::Instance()->ContestService->GetCurrentContestParams());
}

static bool Holds(const ContestLists::List& list, int contestId) {
    return std::any_of(list.begin(), list.end(), [&](auto& contest) { return contest->ContestId == contestId; });
}

void ContestViewModel::OnAllContestFetched() {
    contestReadList = ServiceManager::Instance()->UserPreferenceService->GetList<int>(ReadListKey);
    UpdateUnreadContestCount();
    std::vector<int> ids;
    for (const List* list : {&ActiveContestList, &SubmittedContestList}) {
        for (auto& contest : *list) ids.push_back(contest->ContestId);
        ids.push_back(0);
    }
    bool same = std::exchange(shown_, ids) == ids;
    if (std::exchange(renewed_, false) && same) return;  // she keeps her place
    Elements daily, others, submitted;
    for (auto& contest : ActiveContestList) {
        if (Holds(SubmittedContestList, contest->ContestId)) continue;
        (contest->IsDailyContest() ? daily : others).push_back(NewElement(contest, ContestStatus::STARTED));
    }
    daily.insert(daily.end(), others.begin(), others.end());
    for (auto& career : CareersWithRecords()) {
        if (career->IsWaitingForResult()) submitted.push_back(NewElement(career, ContestStatus::SUBMITTED));
    }
    for (auto& contest : SubmittedContestList) {
        submitted.push_back(NewElement(contest, ContestStatus::SUBMITTED));
        // She may read another language now.
        auto entry = UserDataService()->GetContestEntityInfo(contest->ContestId);
        if (entry && !contest->Title.empty()) entry->contest_name = contest->Title;
    }
    ShowTree(daily, submitted);
}

std::shared_ptr<ContestElementViewModel> ContestViewModel::NewElement(ContestStatus status, std::string picture) {
    auto element = std::make_shared<ContestElementViewModel>();
    element->Status = status;
    element->ImagePath = std::move(picture);
    element->ParentViewModel = this;
    element->OnContestSelectedAction =
        WhileAlive(this, [this](ContestElementViewModel& selected) { OnContestSelected(selected); });
    return element;
}
std::shared_ptr<ContestElementViewModel> ContestViewModel::NewElement(const std::shared_ptr<Contest>& contest,
                                                                      ContestStatus status) {
    auto element = NewElement(status, contest->MoodboardPath());
    element->Contest = contest;
    element->Submitted = status == ContestStatus::SUBMITTED;
    return element;
}
std::shared_ptr<ContestElementViewModel> ContestViewModel::NewElement(const std::shared_ptr<Career>& career,
                                                                      ContestStatus status) {
    auto element = NewElement(status, career->MoodboardPath());
    element->Career = career;
    element->Submitted = career->CareerInfo()->Status == CareerStatus::SUBMITED;
    return element;
}

void ContestViewModel::ShowTree(const Elements& open, const Elements& submitted) {
    auto group = [](std::string title, const Elements& elements) {
        auto header = std::make_shared<ContestHeaderElementViewModel>();
        header->Title = std::move(title);
        header->AddChild(elements);
        return header;
    };
    TreeListDataHandler::Headers headers{group("", open)};
    if (!submitted.empty()) {
        auto& texts = GlobalNamingText();
        headers.push_back(group(JoinWords({texts.Submitted(), texts.Challenges()}), submitted));
    }
    TreeListDataHandler = std::make_shared<::TreeListDataHandler>();
    TreeListDataHandler->Init(headers, true);
    OnPropertyChanged(MEMBER(*this, ReloadTreeListHandler));
    TellNextContest();
}

void ContestViewModel::LoadLocalOnly() {
    Careers careers = FirstCareers();
    bool led = careers.size() <= 2 && UserDataService()->SubmittedChallengeCount() < 2;
    Elements open, submitted;
    for (auto& career : StillToDo(careers)) {
        auto element = NewElement(career, ContestStatus::STARTED);
        element->IsLocked = !open.empty();
        element->Highlight = element->ForceClick = led && career->CareerId <= 2;
        open.push_back(element);
    }
    for (auto& career : careers) {
        if (careers.size() > 2 && career->IsWaitingForResult()) {
            submitted.push_back(NewElement(career, ContestStatus::SUBMITTED));
        }
    }
    ShowTree(open, submitted);
}

void ContestViewModel::UpdateUnreadContestCount() {
    UnreadContestCount = int(std::count_if(ActiveContestList.begin(), ActiveContestList.end(),
                                           [this](auto& contest) { return !HasRead(contest->ContestId); }));
    ShowUnreadContests(UnreadContestCount);
}

void ContestViewModel::CheatApplyActiveContest(int contestId) {
    ServiceManager::Instance()->ContestService->ActionGetContest(
        contestId, WhileAlive(this, [this](const std::shared_ptr<Contest>& contest) {
            ActiveContestList = {contest};
            ShowTree({NewElement(contest, ContestStatus::STARTED)}, {});
        }));
}

// --- Opening

void ContestViewModel::OnContestSelected(ContestElementViewModel& element) {
    SoundManager::Instance()->Play(SoundTag::SelectChallenge);
    auto selected = std::static_pointer_cast<ContestElementViewModel>(element.shared_from_this());
    selected->Contest ? OpenContest(selected) : OpenCareer(selected);
}

void ContestViewModel::OpenContest(const std::shared_ptr<ContestElementViewModel>& element) {
    auto& contest = *element->Contest;
    UserDataService()->LogFirstStat(
        FirstStat::CHALLENGE_SPEC_POPUP,
        {{"challengeName", contest.Title}, {"challengeID", contest.ContestId}, {"challengeType", contest.ContestType}});
    auto& game = *GameManager::Instance;
    // What was announced when she came last may have begun.
    bool announced = Holds(UpcomingContestList, contest.ContestId) && !Holds(ActiveContestList, contest.ContestId);
    if (announced && !game.DebugMode && !game.CheatMode) {
        return OpenPopup(FirstWords("Challenge."),
                         FirstWords("This Challenge is coming soon.\n Please come back later."),
                         {FirstWords("Okay"), nullptr});
    }
    Open<ContestInfoPanelView>([self = Shared(), element](ContestInfoPanelViewModel& panel) {
        panel.TargetContestElement = element;
        panel.Init(element->Contest, element->Submitted);
        self->MarkRead(*element);
    });
}

void ContestViewModel::MarkRead(ContestElementViewModel& element) {
    int id = element.Contest->ContestId;
    if (HasRead(id)) return;
    contestReadList.push_back(id);
    ServiceManager::Instance()->UserPreferenceService->SetList(ReadListKey, contestReadList);
    element.OnPropertyChanged(MEMBER(element, IsNewContest));
    // The lists may have been forgotten while the cards are still there: the badge stays as it is then.
    if (!ActiveContestList.empty()) UpdateUnreadContestCount();
}

void ContestViewModel::OpenCareer(const std::shared_ptr<ContestElementViewModel>& element) {
    Open<CareerInfoPanelView>([element](CareerInfoPanelViewModel& panel) {
        panel.Init(element->Career);
        if (!element->Highlight) return;
        panel.OnEnterCareer += [element] {
            element->SetHighlight(false);
            element->SetForceClick(false);
        };
    });
}

// --- Voting

void ContestViewModel::InitVoteTab(bool quiet) {
    if (!VoteContestList.empty()) return OnVoteListArrived(List(VoteContestList));
    if (!quiet) ShowLoadingIcon();
    auto arrived = [this, quiet](const List& list) {
        // She may be about to vote on the one that she sees.
        if (quiet && VoteContest && Holds(list, VoteContest->ContestId)) return void(VoteContestList = list);
        if (IsLoading()) CloseLoadingIcon();
        OnVoteListArrived(list);
    };
    ServiceManager::Instance()->ContestService->GetContestListForVote(WhileAlive(this, arrived));
}

void ContestViewModel::OnVoteListArrived(const List& list) {
    if (list.empty()) return SetVoteContest(nullptr);
    VoteContestList = list;
    SetVoteContest(DrawVoteContest());
    auto player = UserDataService();
    bool first = player->VoteCount() == 0 && player->SubmittedChallengeCount() >= 5;
    if (!first || player->ContainFirstStat(PopupTag::PopupVoting)) return;
    player->LogFirstStat(PopupTag::PopupVoting);
    OpenCataloguePopup(PopupTag::PopupVoting);
}

// Mostly the contest that still needs votes most; one time in three one that the player hasn't judged yet.
std::shared_ptr<ContestViewModel::Contest> ContestViewModel::DrawVoteContest() const {
    const List& list = VoteContestList;
    if (CoreExtensions::Random::Range(1, 10) > 3) {
        return *std::min_element(list.begin(), list.end(),
                                 [](auto& a, auto& b) { return a->average_voted_count < b->average_voted_count; });
    }
    auto fresh = std::find_if(list.begin(), list.end(), [&](auto& contest) {
        auto entry = UserDataService()->GetContestEntityInfo(contest->ContestId);
        return !entry || entry->SelfVoteCount == 0;
    });
    return fresh != list.end() ? *fresh : CoreExtensions::CollectionExtensions::GetRandom(list);
}

void ContestViewModel::OnVoteElementClicked(VoteElementViewModel& row) {
    OpenVoteSelection(View, row.Contest);
}
