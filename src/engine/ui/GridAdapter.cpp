/*
 * Turns a grid of cells into a list of rows, which is all that ListAdapterBase gets to know.
 * Counts and indices of cells are converted with perRow_, which stays fixed until a reset or a
 * resize finds another number. MakeHolder builds a row without cells; FillHolder adds the missing
 * ones, numbers and fills those in use and switches off the rest.
 */
#include "engine/ui/GridAdapter.h"

#include "engine/base/Common.h"
#include "engine/base/Log.h"

namespace engine {

void GridParams::Describe(TypeBuilder<GridParams>& type) {
    type.Base<ListParams>();
    FIELDS(cellsPerRow, cellSpacing, rowTemplate);
}
void CellViewsHolder::CollectViews() {
    Transform* inner = root->Find("Views");
    if (!inner && root->ChildCount() == 1) inner = root->Child(0);
    views = RectTransform::From(inner);
    rootLayoutElement = Root<LayoutElement>();
}

int GridAdapterBase::CellsPerRow() const {
    if (GridSettings().cellsPerRow > 0) return GridSettings().cellsPerRow;
    float gap = GridSettings().cellSpacing, cell = CellSize()[int(Across())] + gap;
    // n cells have n - 1 gaps, so one gap is added to the room: 1020 units hold four cells of 240
    // with gaps of 20, as 1040 / 260 = 4. The hundredth keeps rounding errors from losing a
    // column.
    return cell > 0 ? std::max(1, int((GetViewport().Size()[int(Across())] + gap + 0.01f) / cell)) : 1;
}
int GridAdapterBase::RowsFor(int cells) const {
    // Rounds up: 10 cells at 4 per row need 3 rows, none need 0. perRow_ must be set before, as it
    // is the divisor.
    return (cells + perRow_ - 1) / perRow_;
}

void GridAdapterBase::ResetItems(int count, bool keepVelocity) {
    cellCount_ = std::max(0, count);
    perRow_ = CellsPerRow();
    ListAdapterBase::ResetItems(RowsFor(cellCount_), keepVelocity);
}
void GridAdapterBase::InsertItems(int index, int count, bool endFixed, bool keepVelocity) {
    Recount(cellCount_ + count, index, endFixed, keepVelocity);
}
void GridAdapterBase::RemoveItems(int index, int count, bool endFixed, bool keepVelocity) {
    Recount(cellCount_ - count, index, endFixed, keepVelocity);
}
// All cells from the first changed one on move on, so their rows are filled again.
void GridAdapterBase::Recount(int cells, int firstChanged, bool endFixed, bool keepVelocity) {
    // Cells may be inserted before the first reset, while perRow_ is still 0.
    if (perRow_ == 0) perRow_ = CellsPerRow();
    cellCount_ = std::max(0, cells);
    // ItemCount still gives the old number of rows, as the base hasn't been told yet. Rows come
    // and go at the end: 3 cells put at index 5 of 10, with 4 per row, renew from row 1 on and add
    // row 3.
    int rows = RowsFor(cellCount_), before = ItemCount();
    Rebring(firstChanged / perRow_);
    if (rows > before) ListAdapterBase::InsertItems(before, rows - before, endFixed, keepVelocity);
    if (rows < before) ListAdapterBase::RemoveItems(rows, before - rows, endFixed, keepVelocity);
}
void GridAdapterBase::OnAreaResized() {
    if (perRow_ == 0 || perRow_ == CellsPerRow()) return Rebring();
    // Read before the reset, which counts the rows anew; afterwards the same cell is scrolled to,
    // though it may stand in another row.
    int first = VisibleCellsCount() > 0 ? VisibleCell(0)->itemIndex : 0;
    ResetItems(cellCount_, true);
    ScrollToCell(first);
    OnCellsPerRowChanged();
}

std::unique_ptr<ViewsHolder> GridAdapterBase::MakeHolder(int rowIndex) {
    auto row = MakeRow();
    if (GridSettings().rowTemplate) {
        row->Init(*GridSettings().rowTemplate, *content, rowIndex);
    } else {
        auto& made = SceneObject::CreateWith<RectTransform>("Row", content);
        made.layer = Owner().layer;
        row->root = static_cast<RectTransform*>(&made.GetTransform());
        row->root->Fill();
        row->CollectViews();
    }
    RectTransform* inner = RectTransform::From(row->root->Find("Cells"));
    row->cellsRoot = inner ? inner : row->root.Get();
    // Decides who places the cells: with a layout AddCells just gives them preferred sizes,
    // otherwise it sets their positions itself.
    row->hasLayout = GridSettings().AddLayoutGroup(row->cellsRoot->Owner()) != nullptr;
    return row;
}

void GridAdapterBase::AddCells(CellGroupViewsHolder& row) {
    // A row that is filled again keeps its cells. If fewer fit now, the surplus stays and is
    // switched off by FillHolder.
    while (int(row.cells.size()) < perRow_) {
        row.cells.push_back(MakeCell());
        CellViewsHolder& cell = *row.cells.back();
        cell.Init(*GridSettings().itemTemplate, *row.cellsRoot, -1);
        if (!row.hasLayout || cell.rootLayoutElement || !cell.root) continue;
        // Its row's layout shall know how large it was drawn.
        cell.rootLayoutElement = &cell.root->Owner().AddComponent<LayoutElement>();
        cell.rootLayoutElement->SetPreferredWidth(CellSize().x);
        cell.rootLayoutElement->SetPreferredHeight(CellSize().y);
    }
    if (row.hasLayout) return;
    // Even columns in the middle of the row.
    int across = int(Across());
    float size = CellSize()[across], step = size + GridSettings().cellSpacing;
    // Three cells of 300 with gaps of 20 in a row of 1000: (1000 - 960 + 20) / 2 = 30, so they
    // start at 30, 350 and 670 and end at 970.
    float at = (row.cellsRoot->Size()[across] - step * float(perRow_) + GridSettings().cellSpacing) / 2;
    for (auto& cell : row.cells) {
        if (!cell->root) continue;
        cell->root->SetInsetAndSize(across ? Edge::Top : Edge::Left, at, size);
        cell->root->SetInsetAndSize(across ? Edge::Left : Edge::Top, 0, cell->root->Size()[1 - across]);
        at += step;
    }
}

void GridAdapterBase::FillHolder(ViewsHolder& holder) {
    auto& row = static_cast<CellGroupViewsHolder&>(holder);
    AddCells(row);
    // The last row may be partly empty: of 10 cells at 4 per row, row 2 gets 10 - 8 = 2.
    row.activeCells = std::clamp(cellCount_ - row.itemIndex * perRow_, 0, perRow_);
    for (int i = 0; i < int(row.cells.size()); ++i) {
        CellViewsHolder& cell = *row.cells[size_t(i)];
        if (!cell.root) continue;
        // The index is set and the object switched on before FillCell, which can rely on both.
        // Unused cells carry -1.
        cell.itemIndex = i < row.activeCells ? row.itemIndex * perRow_ + i : -1;
        cell.root->Owner().SetActive(i < row.activeCells);
        if (i < row.activeCells) Guarded([&] { FillCell(cell); });
    }
    OnRowFilled(row);
}

int GridAdapterBase::VisibleCellsCount() const {
    int count = 0;
    for (int i = 0, rows = ShownTotal(); i < rows; ++i) {
        count += static_cast<CellGroupViewsHolder*>(ShownByOrder(i))->activeCells;
    }
    return count;
}
CellViewsHolder* GridAdapterBase::VisibleCell(int order) const {
    // Each row passed takes its cells off the order: with rows of 4, 4 and 2, order 5 becomes 1 in
    // the second row. A negative order finds nothing, which LastVisibleCell relies on when no cell
    // is shown.
    for (int i = 0, rows = ShownTotal(); order >= 0 && i < rows; ++i) {
        auto* row = static_cast<CellGroupViewsHolder*>(ShownByOrder(i));
        if (order < row->activeCells) return row->cells[size_t(order)].get();
        order -= row->activeCells;
    }
    return nullptr;
}
int GridAdapterBase::LastVisibleCell() const {
    CellViewsHolder* last = VisibleCell(VisibleCellsCount() - 1);
    return last ? last->itemIndex : -1;
}

}  // namespace engine
