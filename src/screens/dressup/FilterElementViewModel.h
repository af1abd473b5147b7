// One thing to look for in the catalogue: a brand, a colour, what the player owns. Every list of products of the game
// is described by some of them, and in the filter panel each is a row with a tick.
//
//   catalogue->GetProducts(0, 24, TermsOf(filterList));
#pragma once

#include "data/FilterTag.h"
#include "engine/base/Math.h"
#include "ui/list/TreeElementViewModel.h"

class FilterElementViewModel : public TreeElementViewModel {
public:
    static constexpr engine::Color NoColor{0, 1, 1};  // the row shows its icon instead of a colour

    std::string DisplayName;
    std::string IconPath;  // "": none
    FilterTag Tag = FilterTag::None;
    int Id = 0;  // of the row that the tag speaks of
    engine::Color Color = NoColor;

    FilterElementViewModel() = default;
    FilterElementViewModel(FilterTag tag, int id, std::string displayName = {})
        : DisplayName(std::move(displayName)), Tag(tag), Id(id) {}

    // The tick of a row in the filter panel. Returns whether the row is in sight.
    bool OnSelectBtnClicked();
};

using FilterElements = std::vector<std::shared_ptr<FilterElementViewModel>>;

// As the catalogue reads them.
std::vector<FilterTerm> TermsOf(const FilterElements& filterList);
