/*
 * Turns a career's requirements into rows and reacts when one is tapped. A row made for a detail
 * panel in its PreSubmit state is evaluated at once, and if it is unmet it may be highlighted for
 * the tutorial; a row made without a panel skips both. A tap passes through OnTapped, which may
 * log a first-time stat, to OnSelected, which tells the owner. The logged stats are the shared
 * state: they decide which row is highlighted and which stat a tap logs.
 */
#include "screens/contest/career/CareerRequirementElementView.h"

#include "screens/contest/career/CareerDetailPanelView.h"
#include "services/CareerService.h"
#include "services/ServiceManager.h"
#include "services/StatisticsService.h"
#include "services/UserDataService.h"

using FirstStat = StatisticsService::FirstStat;

// The requirement must not be null, as it is dereferenced straight away. The body has to use the
// member, since the parameter has already been moved from.
CareerRequirementElementViewModel::CareerRequirementElementViewModel(const CareerDetailPanelViewModel* panel,
                                                                     Requirement requirement,
                                                                     Selected onRequirementClicked)
    : CareerRequirement(std::move(requirement)), OnRequirementClicked(std::move(onRequirementClicked)) {
    Depict(*CareerRequirement);
    // Testing the pointer first is what lets the reading constructor pass a null panel. OnTapped
    // relies on this flag later.
    NeedUpdateStatus = panel && panel->DetailState == DetailState::PreSubmit;
    if (NeedUpdateStatus) {
        bool includedDefault = UserDataService()->ContainFirstStat(FirstStat::TUTORIAL_DONE);
        IsMetRequirement =
            ServiceManager::Instance()->CareerService->EvaluateRequirement(*CareerRequirement, includedDefault);
    }
    // A met requirement needs neither a progress count nor a tutorial highlight, so both are
    // skipped.
    if (IsMetRequirement) return;
    CountFulfilled(CareerRequirement->FullfillCount, CareerRequirement->Quantity);
    if (NeedUpdateStatus) PointOutTutorialStep();
}

// Delegates with a null panel, so nothing is evaluated. The two flags are assigned after the other
// constructor has finished, which means its body can't depend on them.
CareerRequirementElementViewModel::CareerRequirementElementViewModel(Requirement requirement,
                                                                     Selected onRequirementClicked,
                                                                     bool enableRequirementCheck, bool selectable)
    : CareerRequirementElementViewModel(nullptr, std::move(requirement), std::move(onRequirementClicked)) {
    EnableRequirementCheck = enableRequirementCheck;
    Selectable = selectable;
}

CareerRequirementElementViewModel::Rows CareerRequirementElementViewModel::RowsOf(
    const DB::Career& career, const std::function<Rows::value_type(const Requirement&)>& make) {
    auto list = career.CareerRequirementList();
    // Sorts a local copy, so the career's own list keeps its order. The stable sort leaves
    // requirements with an equal requireIndex in the order they came.
    std::stable_sort(list.begin(), list.end(), [](auto& a, auto& b) { return a->requireIndex < b->requireIndex; });
    Rows rows;
    for (auto& requirement : list) rows.push_back(make(requirement));
    return rows;
}

// A new player taps the first requirement and then the second.
void CareerRequirementElementViewModel::PointOutTutorialStep() {
    auto player = UserDataService();
    bool first = player->ContainFirstStat(FirstStat::Second_Challenge_1st_Requirement_Clicked);
    bool second = player->ContainFirstStat(FirstStat::Second_Challenge_2nd_Requirement_Clicked);
    int index = CareerRequirement->requireIndex;
    // With nothing logged, index 1 is highlighted; once the first click is logged, index 2 is;
    // once both are, neither. Other indexes are never highlighted here.
    if ((index == 1 && !first) || (index == 2 && first && !second)) SetHighlight(true);
}

void CareerRequirementElementViewModel::OnTapped() {
    if (NeedUpdateStatus && CareerRequirement->CareerId == 2) {
        auto player = UserDataService();
        // Has to be read before logging. The first tap logs the First stat, and later ones,
        // finding it there, log the Second.
        bool again = player->ContainFirstStat(FirstStat::First_Time_Check_Requirement_Bubble);
        player->LogFirstStat(again ? FirstStat::Second_Time_Check_Requirement_Bubble
                                   : FirstStat::First_Time_Check_Requirement_Bubble);
    }
    OnSelected();
}

void CareerRequirementElementViewModel::OnSelected() {
    // Calling an empty std::function would throw, so a row without a callback just ignores the
    // tap.
    if (OnRequirementClicked) OnRequirementClicked(*this);
}

void CareerRequirementElementView::Describe(engine::TypeBuilder<CareerRequirementElementView>& type) {
    type.Base<RequirementElementView>();
}
