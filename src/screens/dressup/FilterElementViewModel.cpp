#include "screens/dressup/FilterElementViewModel.h"

bool FilterElementViewModel::OnSelectBtnClicked() {
    IsSelected = !IsSelected;
    OnPropertyChanged(MEMBER(*this, IsSelected));
    return bool(View);
}

std::vector<FilterTerm> TermsOf(const FilterElements& filterList) {
    std::vector<FilterTerm> terms;
    for (auto& element : filterList) terms.push_back({element->Tag, element->Id});
    return terms;
}
