// A requirement of a career as a row.
#pragma once

#include "data/Career.h"
#include "data/DataServices.h"
#include "screens/contest/RequirementElementView.h"

// A declaration is enough for the pointer below; the source file includes the full header to read
// DetailState.
class CareerDetailPanelViewModel;

class CareerRequirementElementViewModel : public RequirementElementViewModel {
public:
    using Requirement = std::shared_ptr<DB::CareerRequirement>;
    using Selected = std::function<void(CareerRequirementElementViewModel&)>;

    // Never null in a working row: Description and RequirementId read through it unchecked.
    Requirement CareerRequirement;
    // May be empty, in which case selecting the row does nothing.
    Selected OnRequirementClicked;
    bool NeedUpdateStatus = false;  // it was checked against what she wears

    CareerRequirementElementViewModel(const CareerDetailPanelViewModel* panel, Requirement requirement,
                                      Selected onRequirementClicked);
    // To read only.
    CareerRequirementElementViewModel(Requirement requirement, Selected onRequirementClicked,
                                      bool enableRequirementCheck, bool selectable);

    using Rows = std::vector<std::shared_ptr<CareerRequirementElementViewModel>>;
    // Sorts the requirements and leaves building each row to make, so the caller chooses the
    // constructor and the callback.
    static Rows RowsOf(const DB::Career& career,
                       const std::function<Rows::value_type(const Requirement&)>& make);  // in the career's order

    void Init() {}
    void OnBtnClicked() {}
    std::string Description() const override { return CareerRequirement->Description; }
    int RequirementId() const override { return CareerRequirement->CareerRequirementId; }
    // Logs the tutorial stat where it applies and then calls OnSelected. Calling OnSelected
    // directly reaches the callback without logging.
    void OnTapped() override;
    void OnSelected() override;

private:
    void PointOutTutorialStep();
};

class CareerRequirementElementView : public RequirementElementView {
    DESCRIBED(CareerRequirementElementView)
};
