// The filter panel of the dress-up screen, see FilterViewModel.
#pragma once

#include "screens/dressup/FilterElementHeaderView.h"
#include "screens/dressup/FilterElementView.h"
#include "screens/dressup/FilterSelectionListAdapter.h"
#include "screens/dressup/FilterViewModel.h"
#include "ui/list/TreeListViewHandler.h"

// Shows a FilterViewModel as a list of group headers with rows beneath them, for which tree_ pairs
// the header and row views with their view models. tree_ is a member by value and so lasts exactly
// as long as the view, while the widgets are held through engine references.
class FilterView : public UIView<FilterViewModel> {
    DESCRIBED(FilterView)
public:
    engine::Ref<engine::RectTransform> Positioner;  // slides in and out
    engine::Ref<engine::ListView> FilterList;
    engine::Ref<::FilterSelectionListAdapter> FilterSelectionListAdapter;
    engine::Ref<FilterElementHeaderView> mStickeyHeadItem;  // pinned over the list
    engine::Ref<engine::Button> ApplyBtn, ResetBtn, CloseBtn;

    void FinishInit() override;

private:
    void ShowLists();
    void OnPanelPositionChanged(float position);

    TreeListViewHandler<FilterElementHeaderView, FilterElementHeaderViewModel, FilterElementView,
                        FilterElementViewModel>
        tree_;
};
