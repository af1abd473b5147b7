#include "screens/dressup/FilterSelectionListAdapter.h"

using namespace engine;

static constexpr float ChipMargin = 20;

void FilterSelectionGridParams::Describe(TypeBuilder<FilterSelectionGridParams>& type) {
    type.Base<GridParams>();
    FIELDS(biggerChildrenFirst);
}
LayoutGroup* FilterSelectionGridParams::AddLayoutGroup(SceneObject& cells) const {
    auto& packing = cells.AddComponent<PackingLayoutGroup>();
    packing.SetSpacing(Vec2(cellSpacing));
    packing.SetBiggerFirst(biggerChildrenFirst);
    return &packing;
}

void FilterSelectedViewsHolder::CollectViews() {
    CellViewsHolder::CollectViews();
    View = Root<FilterSelectedElementView>();
}
void FilterSelectedGroupViewsHolder::CollectViews() {
    CellGroupViewsHolder::CollectViews();
    contentSizeFitterComponent = &root->Owner().AddComponent<ContentSizeFitter>();
    contentSizeFitterComponent->SetVertical(ContentSizeFitter::FitMode::Preferred);
}

void FilterSelectionListAdapter::UpdateCellViewsHolder(FilterSelectedViewsHolder& cell) {
    cell.UpdateViews(Data()[cell.itemIndex], WhileAlive(this, [this, chip = cell.View] {
                         if (chip) FitChip(*chip);
                     }));
}

void FilterSelectionListAdapter::FitChip(FilterSelectedElementView& chip) {
    auto* size = chip.Owner().GetComponent<LayoutElement>();
    size->SetPreferredWidth(chip.layout->PreferredWidth() + ChipMargin);
    size->SetPreferredHeight(chip.layout->PreferredHeight());
    for (int order = 0; order < VisibleItemsCount(); ++order) {
        ViewsHolder& row = *VisibleItem(order);
        if (chip.RectTransform().IsChildOf(row.root.Get())) {
            return ChangeItemSize(row.itemIndex, Layout::PreferredHeight(*row.root));
        }
    }
}
