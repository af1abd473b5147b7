/*
 * Lays out titled groups of icons in a plain grid by padding them with cells that hold no icon.
 * Flatten turns the categories into one list in which each title has a row of placeholders and
 * each group ends on a full row. The cell holder hides the placeholders, and the row holder shows
 * a title where a placeholder row begins. Since the padding depends on the number of cells per
 * row, the categories are kept and flattened again when that number changes.
 */
#include "screens/dressup/DressupCategoryListAdapter.h"

using namespace engine;
using Cell = BasicIconElementViewModel;

void MyGridParams::Describe(TypeBuilder<MyGridParams>& type) {
    type.Base<GridParams>();
    FIELDS(_HeaderSize);
}

void MyCellViewsHolder::CollectViews() {
    CellViewsHolder::CollectViews();
    View = Root<BasicIconElementView>();
}
void MyCellViewsHolder::UpdateViews(const std::shared_ptr<Cell>& model, const MyGridParams&) {
    bool valid = model->Type == Cell::CellType::VALID;
    SetVisible(valid);
    if (valid) View->SetItemData(model, itemIndex);
    // Hiding the views is not enough: the layout must be told as well, or the placeholder would
    // still claim its place in the row. Both are set each time because holders are reused.
    rootLayoutElement->SetIgnoreLayout(!valid);
}
void MyCellViewsHolder::SetVisible(bool enabled) {
    views->Owner().SetActive(enabled);
}

void MyCellGroupViewsHolder::CollectViews() {
    CellGroupViewsHolder::CollectViews();
    View = Root<BasicHeaderView>();
    contentSizeFitterComponent = &root->Owner().AddComponent<ContentSizeFitter>();
    // The row's height follows what its content asks for, so a row with a title and one with icons
    // can differ.
    contentSizeFitterComponent->SetVertical(ContentSizeFitter::FitMode::Preferred);
}
void MyCellGroupViewsHolder::ShowHeader(const BasicHeaderViewModel& vm) {
    View->Panel->SetActive(true);
    View->SetItemData(vm);
}
void MyCellGroupViewsHolder::ClearHeader() {
    View->Panel->SetActive(false);
}

DressupCategoryListAdapter::Icons DressupCategoryListAdapter::Flatten(const Categories& categories, int perRow) {
    Icons cells;
    for (auto& category : categories) {
        auto add = [&](Cell::CellType type) {
            auto cell = std::make_shared<Cell>();
            cell->Id = -1;
            cell->parentCategory = category.get();
            cell->Type = type;
            cells.push_back(std::move(cell));
        };
        // With 4 per row and 6 icons, a group gets 4 cells for its title, 6 icons and 2 to
        // complete the row: 12 cells, so the next group starts at index 12, the beginning of a
        // row. With 0 per row no padding is added, and the check before the remainder avoids a
        // division by zero.
        for (int i = 0; i < perRow; ++i) add(Cell::CellType::IN_ROW_SEPARATING_CATEGORIES);
        cells.insert(cells.end(), category->Items.begin(), category->Items.end());
        while (perRow > 0 && cells.size() % size_t(perRow) > 0) add(Cell::CellType::FOR_ROW_COMPLETION);
    }
    return cells;
}

// Taken by value, so that OnCellsPerRowChanged can pass the adapter's own _Categories without
// having it moved away underneath.
void DressupCategoryListAdapter::ResetData(Categories categories) {
    _Categories = std::move(categories);
    Data = Flatten(_Categories, CellsPerRow());
    ResetItems(int(Data.size()), true);
}
void DressupCategoryListAdapter::Refresh(bool, bool keepVelocity) {
    // Data is public and can change size without the grid knowing, so the count is brought into
    // line before the cells are redrawn.
    if (CellCount() != int(Data.size())) ResetItems(int(Data.size()), keepVelocity);
    GridAdapter::Refresh(false, keepVelocity);
}

void DressupCategoryListAdapter::UpdateCellViewsHolder(MyCellViewsHolder& cell) {
    cell.UpdateViews(Data[size_t(cell.itemIndex)], Parameters);
}
void DressupCategoryListAdapter::UpdateCellGroup(MyCellGroupViewsHolder& row) {
    if (row.activeCells == 0) return;
    const Cell& first = *Data[size_t(row.cells.front()->itemIndex)];
    bool begins = first.Type == Cell::CellType::IN_ROW_SEPARATING_CATEGORIES && first.parentCategory;
    // Only the very first row is compared with TitleAbove. A later group with the same title still
    // shows its own.
    if (begins && (row.cells.front()->itemIndex > 0 || first.parentCategory->Title != TitleAbove)) {
        row.ShowHeader(*first.parentCategory);
    } else {
        // Rows are reused, so a title from earlier use has to be hidden.
        row.ClearHeader();
    }
    ScheduleTwinPass();
}
