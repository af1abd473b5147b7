#include "screens/dressup/FilterElementViewModel.h"

#include "screens/dressup/FilterViewModel.h"

bool FilterElementViewModel::OnSelectBtnClicked() {
    IsSelected = !IsSelected;
    if (auto panel = GetParentViewModel<FilterViewModel>())
        panel->UpdateFilterViewModel(*this, mTreeItemIndex, ItemIndex());
    OnPropertyChanged(MEMBER(*this, IsSelected));
    return bool(View);
}

std::vector<FilterTerm> TermsOf(const FilterElements& filterList) {
    // Without any term the whole catalogue would be found, also what her level doesn't have yet.
    std::vector<FilterTerm> terms{{FilterTag::IgnoreLevel, 0}};
    for (auto& element : filterList) terms.push_back({element->Tag, element->Id});
    return terms;
}
