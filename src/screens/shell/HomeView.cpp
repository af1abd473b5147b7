/*
 * Loads finished contests page by page into a static list that outlives the screen, and shows it
 * in the endless list. The adapter asks through FetchContest; the answer is appended, marked as
 * seen and handed back as the part from the requested index on. As list and index are shared by
 * all openings, an answer still counts when the screen that asked is closed.
 */
#include "screens/shell/HomeView.h"

#include "core/UserPreferenceService.h"
#include "data/Contest.h"
#include "services/ContestService.h"
#include "services/ServiceManager.h"

using namespace engine;

void HomeViewModel::Init() {
    // The flag is used up by one opening. List and index are reset together, because the index is
    // the number of contests kept.
    if (std::exchange(HasNews, false)) {
        HomeList.clear();
        currentIndex = 0;
    }
    if (!HomeList.empty()) return;
    // An answer that never comes must not keep the player waiting.
    SetLoadingTimeOut(15, {this, &HomeViewModel::CloseLoadingIcon});
    ShowLoadingIcon();
}

void HomeViewModel::Close() {
    if (IsLoading()) CloseLoadingIcon();  // nobody else would
    BaseViewModel::Close();
}

// The HUD counts finished contests that aren't marked.
static void MarkAsSeen(const DB::List<DB::Contest>& contests) {
    const char* key = "challenge_top_ten_read_list";
    auto preferences = ServiceManager::Instance()->UserPreferenceService;
    auto seen = preferences->GetList<int>(key);
    for (auto& contest : contests) {
        // Each id is added once, even if a contest stands twice in the answer.
        if (std::find(seen.begin(), seen.end(), contest->ContestId) == seen.end()) seen.push_back(contest->ContestId);
    }
    preferences->SetList(key, seen);
}

void HomeViewModel::FetchContest(std::function<void(Elements)> callBack) {
    // Remembers where this request began. If two requests start at 5, the first answer moves
    // currentIndex to 10; the second then appends nothing, but its caller still gets the entries
    // from 5 on.
    int index = currentIndex;
    auto answer = [self = std::weak_ptr(shared_from_this()), this, index, callBack](auto contests) {
        // The loading icon belongs to this screen, so it needs the screen alive. Append and the
        // list are static and work without it.
        if (self.lock()) CloseLoadingIcon();
        // A screen that was closed meanwhile may have asked for the same page, or for one of a list that is forgotten.
        if (index == currentIndex) Append(contests);
        // The list may have been cleared since the request. Index 10 with 5 entries left is cut to
        // 5 and gives an empty page rather than a range outside the list.
        callBack({HomeList.begin() + std::min(index, int(HomeList.size())), HomeList.end()});
    };
    ServiceManager::Instance()->ContestService->ActionGetFinishedContestList(index, FetchContestCount, answer);
}

void HomeViewModel::Append(const DB::List<DB::Contest>& contests) {
    for (auto& contest : contests) {
        auto element = std::make_shared<HomeElementViewModel>();
        element->Contest = contest;
        HomeList.push_back(std::move(element));
    }
    currentIndex = int(HomeList.size());
    MarkAsSeen(contests);
}

void HomeView::Describe(TypeBuilder<HomeView>& type) {
    type.Base<UIView<HomeViewModel>>().Marker<ISingletonView>();
    FIELDS(HomeListAdapter, EmptyContainer, EmptyText, RetryBtn, RetryText);
}

void HomeView::FinishInit() {
    UIView::FinishInit();
    StayBetweenBars();
    auto home = ViewModel();
    // Equal to the page size, so the next five are asked for once fewer than five entries lie
    // below the last one in sight.
    HomeListAdapter->Parameters.preFetchedItemsCount = HomeViewModel::FetchContestCount;
    HomeListAdapter->InitAdapter({this, &HomeView::ReloadHomeList},
                                 [home](auto callBack) { home->FetchContest(std::move(callBack)); });
    Follow(MEMBER(*home, ReloadHomeElementList), &HomeView::ReloadHomeList);
    EmptyContainer->SetActive(false);
    EmptyText->SetText(GlobalNamingText().ResultComingSoon());
    RetryText->SetText(GlobalNamingText().Retry());
    OnTap(MEMBER(*this, RetryBtn), &HomeView::Retry);
}

void HomeView::OnGameUpdate() {
    UIView::OnGameUpdate();
    // The retry is offered only when nothing is kept and nothing is loading.
    if (auto home = ViewModel()) EmptyContainer->SetActive(HomeViewModel::HomeList.empty() && !home->IsLoading());
}
void HomeView::Retry() {
    EmptyContainer->SetActive(false);
    ViewModel()->Init();
    // After an empty or missing answer the adapter has stopped asking. This lets its next update
    // send a new request, while Init has brought the loading icon back.
    HomeListAdapter->AskAgain();
}

void HomeView::ReloadHomeList() {
    HomeListAdapter->SetItems(HomeViewModel::HomeList);
}
