// A requirement of a contest as a row. A contest that asks for nothing shows one row that says so.
#pragma once

#include "data/ContestRequirement.h"
#include "data/DataServices.h"
#include "screens/contest/RequirementElementView.h"

class ContestDetailPanelViewModel;

class ContestRequirementElementViewModel : public RequirementElementViewModel {
public:
    using Requirement = std::shared_ptr<DB::ContestRequirement>;
    using Selected = std::function<void(ContestRequirementElementViewModel&)>;

    Requirement ContestRequirement;  // none: the contest asks for nothing
    Selected OnRequirementClicked;

    // To read only.
    ContestRequirementElementViewModel(Requirement requirement, Selected onRequirementClicked,
                                       bool enableRequirementCheck);
    // Checks what she wears now, when the panel was opened for that.
    ContestRequirementElementViewModel(const ContestDetailPanelViewModel* panel, Requirement requirement,
                                       Selected onRequirementClicked);

    // In the order of the contest; one row without a requirement when it asks for nothing.
    using Rows = std::vector<std::shared_ptr<ContestRequirementElementViewModel>>;
    static Rows RowsOf(DB::List<DB::ContestRequirement> list,
                       const std::function<Rows::value_type(const Requirement&)>& make);

    std::string Description() const override { return ContestRequirement->Description; }
    int RequirementId() const override { return ContestRequirement->ContestRequirementId; }
    void OnSelected() override;
};

class ContestRequirementElementView : public RequirementElementView {
    DESCRIBED(ContestRequirementElementView)
public:
    int Id = 0;  // of the requirement
    engine::Ref<engine::SceneObject> NoRequirementContainer, RequirementDetailsContainer, TickIcon;
    engine::Ref<engine::Text> NoRequirementText;

    using RequirementElementView::SetItemData;
    void SetItemData(std::shared_ptr<RequirementElementViewModel> itemData, int itemIndex) override;
};
