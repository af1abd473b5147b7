// The chips of the chosen criteria: each as wide as its words, packed into rows.
#pragma once

#include "engine/ui/GridAdapter.h"
#include "screens/dressup/FilterSelectedElementView.h"
#include "ui/list/ElementAdapter.h"

struct FilterSelectionGridParams : engine::GridParams {
    DESCRIBED(FilterSelectionGridParams)
    bool biggerChildrenFirst = true;
    engine::LayoutGroup* AddLayoutGroup(engine::SceneObject& cells) const override;
};

struct FilterSelectedViewsHolder : engine::CellViewsHolder {
    engine::Ref<FilterSelectedElementView> View;
    void CollectViews() override;
    void UpdateViews(std::shared_ptr<FilterSelectedElementViewModel> model, engine::Action<> onFinish) {
        View->SetItemData(std::move(model), std::move(onFinish));
    }
};

// As high as its rows of chips.
struct FilterSelectedGroupViewsHolder : engine::CellGroupViewsHolder {
    engine::Ref<engine::ContentSizeFitter> contentSizeFitterComponent;
    void CollectViews() override;
};

class FilterSelectionListAdapter
    : public ElementAdapter<
          engine::GridAdapter<FilterSelectionGridParams, FilterSelectedViewsHolder, FilterSelectedGroupViewsHolder>,
          FilterSelectedElementViewModel> {
public:
    void InsertItemAtEnd(std::shared_ptr<FilterSelectedElementViewModel> item) { AddOneItemAtEnd(std::move(item)); }

protected:
    void UpdateCellViewsHolder(FilterSelectedViewsHolder& cell) override;
    void UpdateCellGroup(FilterSelectedGroupViewsHolder&) override { ScheduleTwinPass(); }

private:
    void FitChip(FilterSelectedElementView& chip);
};
