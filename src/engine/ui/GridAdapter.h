// A long grid over data: cells of one template in rows, as many in a row as fit. Product grids, brands, filter chips.
// Items are numbered through; the rows are the list's own affair, but a grid can give them a template with a header.
#pragma once

#include "engine/ui/LayoutGroups.h"
#include "engine/ui/ListAdapter.h"

namespace engine {

struct CellViewsHolder : ViewsHolder {
    // What can be hidden while the cell keeps its place: the child "Views", or the only child. None where there is
    // none.
    Ref<RectTransform> views;
    Ref<LayoutElement> rootLayoutElement;
    void CollectViews() override;
};

// A row with its cells.
struct CellGroupViewsHolder : ViewsHolder {
    std::vector<std::unique_ptr<CellViewsHolder>> cells;
    int activeCells = 0;
    Ref<RectTransform> cellsRoot;
    bool hasLayout = false;
};

struct GridParams : ListParams {
    DESCRIBED(GridParams)
    virtual ~GridParams() = default;
    int cellsPerRow = 0;  // 0: as many as fit
    float cellSpacing = 0;
    // None: a plain row. The cells of a row with a template go into its child "Cells", or into the row itself.
    Ref<SceneObject> rowTemplate;
    // What places the cells of a row; called once for each row. None: they stand in even columns, which costs the
    // least.
    virtual LayoutGroup* AddLayoutGroup(SceneObject& cells) const { return cells.GetComponent<LayoutGroup>(); }
};

class GridAdapterBase : public ListAdapterBase {
public:
    int CellCount() const { return cellCount_; }
    int CellsPerRow() const;
    void ResetItems(int count, bool keepVelocity = false) override;
    void InsertItems(int index, int count, bool endFixed = false, bool keepVelocity = false) override;
    void RemoveItems(int index, int count, bool endFixed = false, bool keepVelocity = false) override;
    void ScrollToCell(int index) { ScrollTo(index / CellsPerRow()); }

    int VisibleCellsCount() const;
    CellViewsHolder* VisibleCell(int order) const;
    int LastVisibleCell() const;  // its index, or -1

protected:
    virtual std::unique_ptr<CellViewsHolder> MakeCell() = 0;
    virtual std::unique_ptr<CellGroupViewsHolder> MakeRow() { return std::make_unique<CellGroupViewsHolder>(); }
    virtual void FillCell(CellViewsHolder& cell) = 0;
    // A row was filled; the first `row.activeCells` of its cells are in use.
    virtual void OnRowFilled(CellGroupViewsHolder& /*row*/) {}
    // Another number of cells fits into a row now.
    virtual void OnCellsPerRowChanged() {}

    std::unique_ptr<ViewsHolder> MakeHolder(int rowIndex) final;
    void FillHolder(ViewsHolder& row) final;
    void OnAreaResized() override;

private:
    const GridParams& GridSettings() const { return static_cast<const GridParams&>(BaseParams()); }
    void Recount(int cells, int firstChanged, bool endFixed, bool keepVelocity);
    int RowsFor(int cells) const;
    Axis Across() const { return Direction() == Axis::Vertical ? Axis::Horizontal : Axis::Vertical; }
    Vec2 CellSize() const { return TemplateSize(GridSettings().itemTemplate); }
    void AddCells(CellGroupViewsHolder& row);
    int cellCount_ = 0;
    int perRow_ = 0;  // that the rows were counted for
};

template <class Params, class Cell, class Row = CellGroupViewsHolder>
class GridAdapter : public GridAdapterBase {
public:
    using Described = GridAdapter;
    static void Describe(TypeBuilder<GridAdapter>& type) {
        type.template Base<GridAdapterBase>().template Field<&GridAdapter::Parameters>("Parameters");
    }
    Params Parameters;
    Cell* GetVisibleCell(int order) const { return static_cast<Cell*>(VisibleCell(order)); }

protected:
    virtual void UpdateCellViewsHolder(Cell& cell) = 0;
    virtual std::unique_ptr<Row> CreateCellGroupViewsHolder() { return std::make_unique<Row>(); }
    virtual void UpdateCellGroup(Row& /*row*/) {}

private:
    const ListParams& BaseParams() const final { return Parameters; }
    std::unique_ptr<CellViewsHolder> MakeCell() final { return std::make_unique<Cell>(); }
    std::unique_ptr<CellGroupViewsHolder> MakeRow() final { return CreateCellGroupViewsHolder(); }
    void FillCell(CellViewsHolder& cell) final { UpdateCellViewsHolder(static_cast<Cell&>(cell)); }
    void OnRowFilled(CellGroupViewsHolder& row) final { UpdateCellGroup(static_cast<Row&>(row)); }
};

}  // namespace engine
