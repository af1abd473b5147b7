#include "engine/run/Loop.h"
#include "engine/ui/DataList.h"
#include "engine/ui/GridAdapter.h"
#include "engine/ui/Image.h"
#include "engine/ui/ListView.h"
#include "engine/ui/Ui.h"
#include "support/Testing.h"

using namespace engine;

namespace {

struct Cell : Component, ListItem {
    DESCRIBED(Cell)
    int number = -1, fills = 0;
    void Show(int value) {
        number = value;
        ++fills;
    }
};
void Cell::Describe(TypeBuilder<Cell>& type) {
    type.Base<Component>();
}

struct CellHolder : CellViewsHolder {
    Cell* View = nullptr;
    void CollectViews() override {
        CellViewsHolder::CollectViews();
        View = Root<Cell>();
    }
};
struct ProductGrid : GridAdapter<GridParams, CellHolder> {
    DataList<int> Data{*this};
    int pages = 0;
    void UpdateCellViewsHolder(CellHolder& cell) override { cell.View->Show(Data[cell.itemIndex]); }
};

struct RowHolder : ViewsHolder {
    Cell* View = nullptr;
    void CollectViews() override { View = Root<Cell>(); }
};
struct Feed : ListAdapter<ListParams, RowHolder> {
    DataList<int> Data{*this};
    void UpdateViewsHolder(RowHolder& row) override { row.View->Show(Data[row.itemIndex]); }
};

struct ListTest : testing::Test {
    void SetUp() override {
        RegisterUiTypes();
        canvas = &SceneObject::CreateWith<RectTransform>("Canvas").AddComponent<Canvas>();
    }
    void TearDown() override {
        Loop::Reset();
        Pointers::Reset();
    }
    RectTransform& Box(const char* name, Rect area, RectTransform* parent = nullptr) {
        auto& object = SceneObject::CreateWith<RectTransform>(name, parent ? parent : &canvas->GetRect());
        auto& rect = static_cast<RectTransform&>(object.GetTransform());
        rect.SetAnchors({0, 0}, {0, 0});
        rect.SetPivot({0, 0});
        rect.SetSizeDelta(area.Size());
        rect.SetAnchoredPosition(area.Position());
        return rect;
    }
    SceneObject& CellTemplate(const char* name, Vec2 size, RectTransform& parent) {
        SceneObject& cell = Box(name, {0, 0, size.x, size.y}, &parent).Owner();
        cell.AddComponent<Image>();
        cell.AddComponent<Cell>();
        cell.SetActive(false);
        return cell;
    }
    template <class T>
    T& Area(Rect area) {
        RectTransform& rect = Box("area", area);
        rect.Owner().AddComponent<Image>();
        return rect.Owner().AddComponent<T>();
    }
    template <class T>
    std::vector<T*> All(const VirtualScroll& list) {
        return list.Owner().GetComponentsInChildren<T>();
    }
    static void Drag(Vec2 from, Vec2 by, int steps = 10) {
        Pointers::Down(1, from);
        for (int i = 1; i <= steps; ++i) {
            Pointers::Move(1, from + by * (float(i) / float(steps)));
            Loop::Step(0.02);
        }
        Pointers::Up(1, from + by);
    }
    Ref<Canvas> canvas;
};

}  // namespace

TEST_F(ListTest, AGridOfTenThousandCellsKeepsThoseInSightAndShowsTheRightOnes) {
    auto& grid = Area<ProductGrid>({0, 0, 1080, 1600});
    grid.Parameters.itemTemplate = &CellTemplate("cell", {250, 300}, grid.GetRect());
    grid.Parameters.cellSpacing = 10;
    grid.SetSpacing(20);
    std::vector<int> numbers(10000);
    for (int i = 0; i < 10000; ++i) numbers[size_t(i)] = i * 7;
    grid.Data.Reset(numbers);
    Loop::Step(0.02);
    ASSERT_EQ(grid.CellsPerRow(), 4);
    EXPECT_EQ(grid.VisibleCellsCount(), 20);

    size_t most = 0;
    int lastSeen = 0;
    for (int drag = 0; drag < 200; ++drag) {
        Drag({500, 200}, {0, 1300}, 4);
        Loop::Step(0.02);
        most = std::max(most, grid.Owner().GetComponentsInChildren<Cell>(true).size());
        // Each cell in sight shows what belongs to its place.
        for (int i = 0, count = grid.VisibleCellsCount(); i < count; ++i) {
            CellHolder* cell = grid.GetVisibleCell(i);
            ASSERT_EQ(cell->View->number, cell->itemIndex * 7);
            float top = grid.GetRect().FromOther(*cell->root).YMax();
            ASSERT_NEAR(1600 - top, float(cell->itemIndex / 4) * 320 - grid.ScrollOffset(), 0.1);
        }
        ASSERT_GE(grid.LastVisibleCell(), lastSeen);
        lastSeen = grid.LastVisibleCell();
    }
    EXPECT_GT(lastSeen, 3000);
    EXPECT_LE(most, 7 * 4 + 1);  // and the template
}
