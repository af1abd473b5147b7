// The panel in which the player narrows the products down: what she owns, categories, brands, colours and styles. Each
// chosen row also has a chip above the groups, which takes it back.
#pragma once

#include "screens/dressup/FilterInfo.h"
#include "screens/dressup/FilterSelectedElementView.h"
#include "ui/list/TreeListDataHandler.h"

class FilterViewModel : public BaseViewModel {
public:
    std::shared_ptr<TreeListDataHandler> FilterTreeListDataHandler;
    std::vector<std::shared_ptr<FilterSelectedElementViewModel>> SelectedElementList;  // the chips
    ::FilterInfo FilterInfo;
    PROPERTY(PanelPosition, float)
    bool ReloadFilterShownItem = false;                                 // signal: draw the rows again
    int RemoveSelectedFilterIndex = 0;                                  // of the chip that went last
    std::shared_ptr<FilterSelectedElementViewModel> AddSelectedFilter;  // the chip that came last

    // Once, by whoever opens the panel.
    void Init(::FilterInfo info);
    // A row's tick has changed.
    void UpdateFilterViewModel(TreeElementViewModel& tvm, int headerIndex, int itemIndex);
    void UpdateFilterSeleted(const FilterElementViewModel& vm, bool remove);
    void OnSelectedFilterClicked(FilterSelectedElementViewModel& vm);
    void Apply();
    void Reset();
    void MovePanel(float v) { SetPanelPosition(v); }
    std::string GetTagDisplayName(FilterTag tag) const;

private:
    class Group;
    void InitFilterList();
    void InitSelectedList();
    bool IsChosen(FilterTag tag, int id) const;
    std::shared_ptr<FilterSelectedElementViewModel> MakeChip(const FilterElementViewModel& vm);

    TreeListDataHandler::Headers _FilterHeaderList;
    FilterElements selected_;  // the ticked rows, in the order of their choice
};
