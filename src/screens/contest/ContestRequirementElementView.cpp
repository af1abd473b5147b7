#include "screens/contest/ContestRequirementElementView.h"

#include "screens/contest/submit/ContestDetailPanelView.h"
#include "services/ContestService.h"
#include "services/ServiceManager.h"

using namespace engine;

ContestRequirementElementViewModel::ContestRequirementElementViewModel(Requirement requirement,
                                                                       Selected onRequirementClicked,
                                                                       bool enableRequirementCheck)
    : ContestRequirementElementViewModel(nullptr, std::move(requirement), std::move(onRequirementClicked)) {
    EnableRequirementCheck = enableRequirementCheck;
}

ContestRequirementElementViewModel::ContestRequirementElementViewModel(const ContestDetailPanelViewModel* panel,
                                                                       Requirement requirement,
                                                                       Selected onRequirementClicked)
    : ContestRequirement(std::move(requirement)), OnRequirementClicked(std::move(onRequirementClicked)) {
    if (ContestRequirement) Depict(*ContestRequirement);
    if (panel && panel->DetailState == DetailState::PreSubmit) {
        auto contests = ServiceManager::Instance()->ContestService;
        IsMetRequirement =
            !ContestRequirement || contests->EvaluateFashionDressStaffRequirement(*ContestRequirement, false);
    }
    if (ContestRequirement) CountFulfilled(ContestRequirement->FullfillCount, ContestRequirement->Quantity);
}

ContestRequirementElementViewModel::Rows ContestRequirementElementViewModel::RowsOf(
    DB::List<DB::ContestRequirement> list, const std::function<Rows::value_type(const Requirement&)>& make) {
    std::stable_sort(list.begin(), list.end(), [](auto& a, auto& b) { return a->RequireIndex < b->RequireIndex; });
    if (list.empty()) list.push_back(nullptr);
    Rows rows;
    for (auto& requirement : list) rows.push_back(make(requirement));
    return rows;
}

void ContestRequirementElementViewModel::OnSelected() {
    if (OnRequirementClicked) OnRequirementClicked(*this);
}

void ContestRequirementElementView::Describe(TypeBuilder<ContestRequirementElementView>& type) {
    type.Base<RequirementElementView>();
    FIELDS(NoRequirementContainer, RequirementDetailsContainer, NoRequirementText, TickIcon);
}

void ContestRequirementElementView::SetItemData(std::shared_ptr<RequirementElementViewModel> itemData, int itemIndex) {
    auto row = std::static_pointer_cast<ContestRequirementElementViewModel>(itemData);
    bool asks = row && row->ContestRequirement;
    NoRequirementContainer->SetActive(row && !asks);
    RequirementDetailsContainer->SetActive(asks);
    if (asks) {
        Id = row->RequirementId();
        return RequirementElementView::SetItemData(row, itemIndex);
    }
    UICollectionView::SetItemData(row, itemIndex);
    if (row) NoRequirementText->SetText(GlobalNamingText().StyleALook());
}
