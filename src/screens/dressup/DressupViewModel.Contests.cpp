// Where the dress-up screen meets contests and careers: the panels that review a look, their requirements, and the
// contest hub after an entry.
#include "screens/dressup/DressupViewModel.h"
#include "core/SoundManager.h"
#include "screens/contest/ContestView.h"
#include "screens/contest/ContestViewModel.h"
#include "screens/contest/career/CareerDetailPanelView.h"
#include "screens/contest/submit/ContestDetailPanelView.h"
#include "services/ContestService.h"
#include "services/RequirementCheck.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"
#include "services/WornLook.h"
#include "ui/effect/UIEffectManager.h"
#include "ui/view/UIViewController.h"

using Stat = StatisticsService::FirstStat;

// Serves the rows of contests and careers alike. Null means that no row is unmet, which is also
// the answer for an empty list.
template <class Row>
static std::shared_ptr<Row> FirstUnmet(const std::vector<std::shared_ptr<Row>>& rows) {
    auto unmet = std::find_if(rows.begin(), rows.end(), [](auto& row) { return !row->IsMetRequirement; });
    return unmet == rows.end() ? nullptr : *unmet;
}

void DressupViewModel::OnReviewBtnClicked() {
    if (!Contest && !Career) return;
    // Other panels and frames go first, so that the review opens on a clear screen.
    ClosePanels();
    UIEffectManager::Instance->DisableHighlight();
    if (Contest) {
        // A contest's review starts with nothing picked: both the tab's memory and the tracked row
        // above the clothes are emptied.
        CurrentTabInfo.requirement = nullptr;
        SetTrackingContestRequirement(nullptr);
        Open<ContestDetailPanelView>([this](ContestDetailPanelViewModel& panel) { ReviewForContest(panel); });
    } else {
        SetClickReviewBubble(false);
        // Opening the review counts as the step of continuing with other requirements just when
        // the zoom steps are behind the player. Before that the tap leaves this step open.
        if (Done(Stat::Zoom_ALL_Checked)) Finish(Stat::Continue_Other_Requirement);
        Open<CareerDetailPanelView>([this](CareerDetailPanelViewModel& panel) { ReviewForCareer(panel); });
    }
}

// Tells the caller whether a review was there to close. A second call during the closing animation
// returns false, as does one after the panel is gone.
bool DressupViewModel::CloseReview() {
    auto open = review_.lock();
    if (!open || !open->View || open->View->IsClosing()) return false;
    open->AnimClose();
    return true;
}

void DressupViewModel::ReviewForContest(ContestDetailPanelViewModel& panel) {
    review_ = Shared(panel);
    ShowPanel();
    SetIsReviewed(true);
    // Init comes before FirstUnmet, which looks through the panel's requirement rows.
    panel.Init(Contest, DetailState::PreSubmit, this);
    auto unmet = FirstUnmet(panel.ContestRequirementList);
    SoundManager::Instance()->Play(unmet ? SoundTag::NormalButton : SoundTag::ReviewButton);
    // A newcomer is shown where to go on.
    if (unmet && isFirst && UserDataService()->SubmittedChallengeCount() == 0) unmet->SetHighlight(true);
    isFirst = false;
}

void DressupViewModel::ReviewForCareer(CareerDetailPanelViewModel& panel) {
    review_ = Shared(panel);
    ShowPanel();
    SetIsReviewed(true);
    panel.ShowSubmitBtn = _Inited;
    panel.Init(Career, DetailState::PreSubmit, this);
    // The guide waits while the panel is open and looks for its next step when it closes.
    panel.OnClosed += {this, &DressupViewModel::CheckAndEnableTutorial};
    SoundManager::Instance()->Play(FirstUnmet(panel.CareerRequirementList) ? SoundTag::NormalButton
                                                                           : SoundTag::ReviewButton);
    isFirst = false;
}

// Clothes that meet it; of what it forbids, those that she wears, to take them off. What every player begins with only
// goes when something else takes its place: for that she sees what there is.
template <class Requirement>
void DressupViewModel::ShowClothesFor(const Requirement& requirement, const FilterElements& filterList) {
    ShowPanel();
    // A Quantity of -1 marks a requirement that forbids something. Any other asks for clothes, and
    // the ready-made filter is applied as it is.
    if (requirement.Quantity != -1) return OnFilterApplied(filterList, DressupMainTab::None);
    FilterElements worn, others;
    const std::vector<int> first = WornLook::DefaultIds();
    Requirement forbidden = requirement;
    auto show = [](FilterElements& list, FilterTag tag, int id, const std::string& name) {
        list.push_back(std::make_shared<FilterElementViewModel>(tag, id, name));
    };
    for (auto& product : WornLook::Products(true)) {
        // Each worn product is tested as if it were the whole outfit, which singles out those that
        // break the rule.
        if (RequirementCheck::IsMet(forbidden, {product})) continue;
        if (std::ranges::find(first, product->ProductId) == first.end()) {
            show(worn, FilterTag::SpecificItem, product->ProductId, product->LocaleName());
        } else if (auto category = Kovrel::KVS::Ask::Catalogue()->GetCategoryById(product->CategoryId)) {
            show(others, FilterTag::Category, category->CategoryId, category->LocaleDisplayName());
        }
    }
    // Removable clothes come first. If she wears a forbidden hat and forbidden starting shoes,
    // just the hat is listed; once it is off, the next tap offers the category of the shoes. If
    // both lists are empty, no filter is applied.
    if (worn.empty()) worn = std::move(others);
    if (!worn.empty()) OnFilterApplied(worn, DressupMainTab::None);
}

void DressupViewModel::OnRequirementClicked(const ContestRequirementElementViewModel& crvm) {
    CurrentTabInfo.requirement = crvm.ContestRequirement;
    // Holds just while ShowClothesFor runs. Whoever reads it later finds null, unlike the
    // requirement in CurrentTabInfo, which stays.
    asked_ = crvm.ContestRequirement;
    ShowClothesFor(*crvm.ContestRequirement, crvm.FilterList);
    asked_ = nullptr;
}

void DressupViewModel::OnRequirementClicked(const CareerRequirementElementViewModel& crvm) {
    auto& requirement = crvm.CareerRequirement;
    // Just the first two requirements of the guided career are steps of the walk; a tap on others
    // is not logged.
    if (InGuidedCareer() && requirement->requireIndex == 1)
        UserDataService()->LogFirstStat(Stat::Second_Challenge_1st_Requirement_Clicked);
    if (InGuidedCareer() && requirement->requireIndex == 2)
        UserDataService()->LogFirstStat(Stat::Second_Challenge_2nd_Requirement_Clicked);
    SetTrackingCareerRequirement(requirement);
    ShowClothesFor(*requirement, crvm.FilterList);
}

void DressupViewModel::OnContestSubmitedAction() {
    // Keeps this model alive to the end of the method, since closing the view may drop the last
    // other reference while members are still used below.
    auto self = Shared(*this);
    // Emptied before InitContestTab, so that the hub doesn't build its tab from lists made before
    // the entry.
    ContestLists::ActiveContestList.clear();
    ContestLists::SubmittedContestList.clear();
    auto screens = UIViewController::Instance();
    if (auto hub = screens->GetView<ContestView>()) hub->ViewModel()->InitContestTab();
    screens->CloseView(self, true);
    // Has to come before ReleaseCurrentContest, as the entry is logged together with its contest.
    LogWithContest(Stat::CHALLENGE_COMPLETE);
    ServiceManager::Instance()->ContestService->ReleaseCurrentContest();
}

// A newcomer's hub shows other contests once she was dressed.
void DressupViewModel::RefreshContestHub() {
    auto hub = UIViewController::Instance()->GetView<ContestView>();
    if (!hub) return;
    auto contests = hub->ViewModel();
    // Raises the change by hand, without a new value, so that the hub's followers rebuild their
    // list.
    contests->OnPropertyChanged(MEMBER(*contests, ReloadTreeListHandler));
}
