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
    std::vector<FilterTerm> terms;
    for (auto& element : filterList) terms.push_back({element->Tag, element->Id});
    return terms;
}
