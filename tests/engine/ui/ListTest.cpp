/*
 * Checks lists that keep views only for the items in or near sight: grids, feeds, pagers and lists
 * of mixed templates. The adapters here hold their data in a DataList bound to themselves, so a
 * change of the data reaches the views without a further call, and their update methods copy one
 * value into a Cell. Cell counts how often it was filled, which tells a view that was left alone
 * from one that was bound again. The tests move the lists by simulated fingers or direct calls,
 * step the loop and compare indices, values and edges. In these areas y grows upwards, so the top
 * of an item is its YMax.
 */
#include "engine/run/Loop.h"
#include "engine/scene/Template.h"
#include "engine/ui/DataList.h"
#include "engine/ui/GridAdapter.h"
#include "engine/ui/Image.h"
#include "engine/ui/ListView.h"
#include "engine/ui/Ui.h"
#include "support/Screen.h"

using namespace engine;

namespace {

// Starts at -1, which no test uses as a value, so a cell that was never filled can't pass for a
// right one.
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
        // The base collects its own views first, and rootLayoutElement, used by the grouped grid,
        // is not declared here.
        CellViewsHolder::CollectViews();
        View = Root<Cell>();
    }
};
struct ProductGrid : GridAdapter<GridParams, CellHolder> {
    DataList<int> Data{*this};
    int pages = 0;
    void UpdateCellViewsHolder(CellHolder& cell) override { cell.View->Show(Data[cell.itemIndex]); }
};

// Groups of icons, each below a row that shows only its header.
struct GroupRow : CellGroupViewsHolder {
    SceneObject* header = nullptr;
    void CollectViews() override { header = &root->Find("Header")->Owner(); }
};
struct GroupedGrid : GridAdapter<GridParams, CellHolder, GroupRow> {
    DataList<int> Data{*this};  // 0 in the cells of a header's row
    void UpdateCellViewsHolder(CellHolder& cell) override {
        bool icon = Data[cell.itemIndex] > 0;
        // Cells are reused, so this must be set both ways. A cell of a header's row has no say in
        // the layout, or the row would be as high as an icon.
        cell.rootLayoutElement->SetIgnoreLayout(!icon);
        if (icon) cell.View->Show(Data[cell.itemIndex]);
    }
    void UpdateCellGroup(GroupRow& row) override {
        // All four cells of a row are of one kind, so the first decides. Switching the header
        // changes the row's height between 60 and 180, which is why the further pass is asked for
        // after it.
        row.header->SetActive(Data[row.cells[0]->itemIndex] == 0);
        ScheduleTwinPass();
    }
};

struct RowHolder : ViewsHolder {
    Cell* View = nullptr;
    void CollectViews() override { View = Root<Cell>(); }
};
struct Feed : ListAdapter<ListParams, RowHolder> {
    DataList<int> Data{*this};
    void UpdateViewsHolder(RowHolder& row) override { row.View->Show(Data[row.itemIndex]); }
};

struct ListTest : ScreenTest {
    SceneObject& CellTemplate(const char* name, Vec2 size, RectTransform& parent) {
        SceneObject& cell = Box(name, {0, 0, size.x, size.y}, &parent).Owner();
        cell.AddComponent<Image>();
        cell.AddComponent<Cell>();
        // The template is only a pattern for copies and must not show up itself.
        cell.SetActive(false);
        return cell;
    }
    template <class T>
    T& Area(Rect area) {
        return Box("area", area).Owner().AddComponent<T>();
    }
    template <class T>
    std::vector<T*> All(const VirtualScroll& list) {
        return list.Owner().GetComponentsInChildren<T>();
    }
    // Spreads the way over several steps, since a release carries on with the speed the finger
    // had. No step follows the release: the caller has to make one to see its effect.
    static void Drag(Vec2 from, Vec2 by, int steps = 10) {
        Pointers::Down(1, from);
        for (int i = 1; i <= steps; ++i) {
            Pointers::Move(1, from + by * (float(i) / float(steps)));
            Loop::Step(0.02);
        }
        Pointers::Up(1, from + by);
    }
};

}  // namespace

TEST_F(ListTest, AGridOfTenThousandCellsKeepsThoseInSightAndShowsTheRightOnes) {
    auto& grid = Area<ProductGrid>({0, 0, 1080, 1600});
    grid.Parameters.itemTemplate = &CellTemplate("cell", {250, 300}, grid.GetRect());
    grid.Parameters.cellSpacing = 10;
    grid.SetSpacing(20);
    std::vector<int> numbers(10000);
    // The factor keeps value and index apart, so a cell that showed its index would be noticed.
    for (int i = 0; i < 10000; ++i) numbers[size_t(i)] = i * 7;
    grid.Data.Reset(numbers);
    Loop::Step(0.02);
    // Four cells take 4 * 250 + 3 * 10 = 1030 of the 1080, a fifth would need 1290. A row takes
    // 300 + 20, so 1600 / 320 = 5 rows or 20 cells are in sight.
    ASSERT_EQ(grid.CellsPerRow(), 4);
    EXPECT_EQ(grid.VisibleCellsCount(), 20);

    size_t most = 0;
    int lastSeen = 0;
    for (int drag = 0; drag < 200; ++drag) {
        Drag({255, 200}, {0, 1300}, 4);  // also between two cells
        Loop::Step(0.02);
        most = std::max(most, grid.Owner().GetComponentsInChildren<Cell>(true).size());
        // Each cell in sight shows what belongs to its place.
        for (int i = 0, count = grid.VisibleCellsCount(); i < count; ++i) {
            CellHolder* cell = grid.GetVisibleCell(i);
            ASSERT_EQ(cell->View->number, cell->itemIndex * 7);
            float top = grid.GetRect().FromOther(*cell->root).YMax();
            // The division drops the remainder and gives the row: cell 9 is in row 2, whose top
            // lies 640 below the start of the content.
            ASSERT_NEAR(1600 - top, float(cell->itemIndex / 4) * 320 - grid.ScrollOffset(), 0.1);
        }
        ASSERT_GE(grid.LastVisibleCell(), lastSeen);
        lastSeen = grid.LastVisibleCell();
    }
    // The finger alone travels 200 * 1300 = 260000, about 812 rows or 3250 cells.
    EXPECT_GT(lastSeen, 3000);
    // At most six rows of 320 touch an area of 1600 at once, with a part at either end. Seven
    // leaves room for one spare row.
    EXPECT_LE(most, 7 * 4 + 1);  // and the template
}

TEST_F(ListTest, AListOfViewsOfDifferentSizesKeepsItsPlaceWhenItChanges) {
    auto& list = Area<ListView>({0, 0, 600, 1000});
    list.templates = {&CellTemplate("header", {600, 80}, list.GetRect()),
                      &CellTemplate("entry", {600, 210}, list.GetRect())};
    // Groups of a header and four entries; entry 7 is missing.
    auto provider = [&](int index) -> ListItem* {
        if (index == 7) return nullptr;
        auto* cell = dynamic_cast<Cell*>(list.NewItem(index % 5 ? "entry" : "header"));
        cell->Show(index);
        return cell;
    };
    list.Init(1000, provider);
    EXPECT_EQ(list.ShownCount(), 7);  // 80 + 4 * 210 + 80, and what touches the edge
    list.MoveToIndex(500);
    auto top = [&](int index) {
        ListItem* item = list.GetShown(index);
        // NAN fails every comparison, so an item that is unexpectedly out of sight can't pass as
        // being in place.
        return item ? list.ItemCorner(*item, ListView::Corner::TopLeft).y : NAN;
    };
    EXPECT_NEAR(top(500), 0, 0.01);
    EXPECT_NEAR(top(501), -80, 0.01);
    // Upwards into what was never in sight: no jump, whatever the sizes turn out to be.
    float before = 0;
    Pointers::Down(1, {300, 900});
    for (int i = 1; i <= 60; ++i) {
        Pointers::Move(1, {300, 900 - float(i) * 40});
        Loop::Step(0.02);
        // The first move is left out, as there is no earlier place to compare. After 20 moves
        // entry 500 is 800 below the top. Five more would take it out of the area of 1000, and its
        // place would be unknown.
        if (i > 1 && i <= 20) {
            EXPECT_NEAR(top(500) - before, -40, 0.1);
        }
        before = top(500);
    }
    Pointers::Up(1, {300, 900 - 2400});
    // Without this the speed of the release would keep moving the list through the checks below.
    list.StopMovement();
    ListItem* first = list.GetShownByOrder(0);
    for (int i = 1; i < list.ShownCount(); ++i) {
        ListItem* next = list.GetShownByOrder(i);
        EXPECT_EQ(next->itemIndex, first->itemIndex + 1);
        // Neighbours must meet without gap or overlap, the header of 80 as well as the entries of
        // 210.
        EXPECT_NEAR(top(next->itemIndex), top(first->itemIndex) - list.ItemSize(*first), 0.1);
        first = next;
    }

    // More entries at the end leave what is in sight alone; a refresh asks for it again.
    int index = list.GetShownByOrder(1)->itemIndex;
    Cell* cell = dynamic_cast<Cell*>(list.GetShown(index));
    float place = top(index);
    int fills = cell->fills;
    list.SetItemCount(2000, false);
    EXPECT_EQ(cell->fills, fills);
    list.RefreshAllShown();
    // The refresh has to hand back the same cell for the same index, filled once more and in its
    // old place.
    EXPECT_EQ(list.GetShown(index), cell);
    EXPECT_EQ(cell->fills, fills + 1);
    EXPECT_NEAR(top(index), place, 0.01);
    list.SetItemCount(3, false);  // shorter than the area
    // Three items are 80 + 2 * 210 = 500 high. The list stood near entry 500 and must come back to
    // its start.
    EXPECT_NEAR(top(0), 0, 0.01);
    list.SetItemCount(10, true);
    list.MoveToIndex(9);
    EXPECT_EQ(list.GetShown(7), nullptr);
    EXPECT_NE(list.GetShown(8), nullptr);
    // Entry 9 is the last, so it can't be brought to the top: the list stops when its lower edge
    // meets that of the area.
    EXPECT_NEAR(list.ItemCorner(*list.GetShown(9), ListView::Corner::BottomLeft).y, -1000, 0.01);

    // A rebuilt template replaces what was made from it.
    list.FindTemplate("entry")->SetSizeDelta({600, 300});
    // The new size alone doesn't reach the views already made. This call makes the list build them
    // again from the template.
    list.OnTemplateChanged("entry");
    list.MoveToIndex(9);
    EXPECT_EQ(list.ItemSize(*list.GetShown(9)), 300);
}

TEST_F(ListTest, AListThatWasFilledWhileItWasFoldedIsWholeWhenItUnfolds) {
    auto& list = Area<ListView>({0, 0, 600, 1000});
    list.templates = {&CellTemplate("entry", {600, 100}, list.GetRect())};
    list.Init(10, [&](int) { return list.NewItem("entry"); });
    Loop::Step(0.02);
    list.Owner().SetActive(false);
    // Only 40 of the height are left while the list is inactive. Its ten items must still count as
    // 10 * 100 when it returns, and all be shown once there is room.
    list.GetRect().SetSizeWithAnchors(Axis::Vertical, 40);
    Loop::Step(0.02);
    list.Owner().SetActive(true);
    EXPECT_EQ(list.ContentSize(), 1000);
    list.GetRect().SetSizeWithAnchors(Axis::Vertical, 1000);
    Loop::Step(0.02);
    EXPECT_EQ(list.ShownCount(), 10);
}

TEST_F(ListTest, AFingerBetweenTwoItemsMovesTheList) {
    auto& feed = Area<Feed>({0, 0, 600, 1000});
    feed.Parameters.itemTemplate = &CellTemplate("row", {600, 200}, feed.GetRect());
    feed.SetSpacing(40);
    feed.Data.Reset(std::vector<int>(20));
    Loop::Step(0.02);
    // The first row covers 1000 down to 800 and the gap ends at 760, so the finger lands at 780,
    // on no item.
    Drag({300, 1000 - 220}, {0, 150});
    EXPECT_GT(feed.ScrollOffset(), 100);
}

TEST_F(ListTest, AFeedFillsOnlyWhatAChangeTouchesAndDoesNotJump) {
    auto& feed = Area<Feed>({0, 0, 600, 1000});
    feed.Parameters.itemTemplate = &CellTemplate("row", {600, 200}, feed.GetRect());
    std::string heard;
    feed.initialised += [&] { heard = "initialised"; };
    std::vector<int> numbers;
    for (int i = 0; i < 30; ++i) numbers.push_back(i);
    feed.Data.Reset(numbers);
    Loop::Step(0.02);
    EXPECT_EQ(heard, "initialised");
    feed.ScrollTo(10, 0, 0.5f);
    auto* row = feed.GetIfVisible(12);
    ASSERT_TRUE(row);
    int fills = row->View->fills;
    auto top = [&] { return feed.GetRect().FromOther(*row->root).YMax(); };
    float place = top();

    feed.Data.Append({100, 101});
    // Three values in front shift the row from index 12 to 15. The removal below takes -1, 0, 1
    // and 2, all before it, which gives 11. The appended ones shift nothing. The holder must
    // follow its item without being filled again or moving on the screen.
    feed.Data.Insert(0, {-3, -2, -1});
    EXPECT_EQ(feed.GetIfVisible(15), row);
    feed.Data.Remove(2, 4);
    EXPECT_EQ(feed.GetIfVisible(11), row);
    EXPECT_EQ(row->View->fills, fills);
    EXPECT_EQ(row->View->number, 12);
    EXPECT_EQ(top(), place);
    // Between rows in sight those behind make room, and each shows its own again.
    feed.Data.Insert(11, {500});
    // The holders are asked for anew here, because after an insertion among the visible rows an
    // item may be shown by another one.
    EXPECT_EQ(feed.GetIfVisible(11)->View->number, 500);
    EXPECT_EQ(feed.GetIfVisible(12)->View->number, 12);
    feed.ChangeItemSize(11, 350);
    EXPECT_EQ(feed.GetRect().FromOther(*feed.GetIfVisible(11)->root).height, 350);

    feed.Data.Reset({1, 2});
    EXPECT_EQ(feed.VisibleItemsCount(), 2);
    // Two rows of 200 don't fill the area, so the former offset can't be kept.
    EXPECT_EQ(feed.ScrollOffset(), 0);

    // Where it is told to go counts more than the way it was on.
    feed.Data.Reset(numbers);
    // The list is at its start and the finger pulls down, beyond it. ScrollTo must end that
    // movement, or the next step would carry the list away from row 20.
    Drag({300, 500}, {0, -400}, 3);
    feed.ScrollTo(20);
    Loop::Step(0.02);
    EXPECT_EQ(feed.GetVisible(0)->itemIndex, 20);
}

TEST_F(ListTest, APagerTurnsOnePageAndBindsNoNeighbour) {
    auto& pager = Area<Feed>({0, 0, 600, 400});
    pager.horizontal = true, pager.vertical = false;
    pager.snaps = true;
    SceneObject& page = CellTemplate("page", {0, 0}, pager.GetRect());
    // The template has no size of its own. Filling its parent makes each page as wide as the
    // pager, also after the change to 500 below.
    RectOf(page).Fill();
    pager.Parameters.itemTemplate = &page;
    pager.Data.Reset({10, 11, 12, 13});
    int turned = 0;
    pager.onNearestChanged += [&] { ++turned; };
    Loop::Step(0.02);
    // At rest the next page begins exactly at the edge. It must not count as visible, or a
    // neighbour would be bound for nothing.
    EXPECT_EQ(pager.VisibleItemsCount(), 1);
    auto rest = [] {
        // 40 steps of 0.02 are 0.8 seconds, enough for the scrolls of 0.7 below.
        for (int i = 0; i < 40; ++i) Loop::Step(0.02);
    };
    // 120 is only a fifth of the page, so by place alone page 0 would stay nearest. The speed of
    // the finger turns the page.
    Drag({400, 200}, {-120, 5}, 3);  // a flick
    rest();
    EXPECT_EQ(pager.NearestIndex(), 1);
    EXPECT_EQ(pager.VisibleItemsCount(), 1);
    EXPECT_EQ(pager.GetVisible(0)->View->number, 11);
    EXPECT_NEAR(pager.ScrollOffset(), 600, 0.01);
    EXPECT_TRUE(pager.SmoothScrollTo(3, 0.7f, 0.5f, 0.5f));
    EXPECT_FALSE(pager.SmoothScrollTo(0, 0.7f));  // one is under way
    rest();
    EXPECT_EQ(pager.GetVisible(0)->View->number, 13);
    EXPECT_GE(turned, 3);
    pager.GetRect().SetSizeDelta({500, 400});
    rest();
    // The page is kept, not the offset: page 3 begins at 3 * 500.
    EXPECT_NEAR(pager.ScrollOffset(), 1500, 0.01);
    EXPECT_EQ(pager.VisibleItemsCount(), 1);
}

TEST_F(ListTest, RowsOfAGridAreAsHighAsTheirHeadersAndCells) {
    auto& grid = Area<GroupedGrid>({0, 0, 1000, 1000});
    grid.Parameters.itemTemplate = &CellTemplate("icon", {240, 180}, grid.GetRect());
    RectTransform& row = Box("row", {0, 0, 1000, 100}, &grid.GetRect());
    row.Owner().AddComponent<VerticalLayoutGroup>();
    // The row takes its height from its content, so a row without a header is as high as its
    // icons.
    row.Owner().AddComponent<ContentSizeFitter>().SetVertical(ContentSizeFitter::FitMode::Preferred);
    Box("Header", {0, 0, 1000, 60}, &row).Owner().AddComponent<LayoutElement>().SetPreferredHeight(60);
    Box("Cells", {0, 0, 1000, 60}, &row).Owner().AddComponent<HorizontalLayoutGroup>();
    row.Owner().SetActive(false);
    grid.Parameters.rowTemplate = &row.Owner();
    std::vector<int> cells;
    // A group is one row of zeros and two of icons. The 600 cells make 150 rows, so rows 0, 3, 6
    // and so on are headers and 149 is the last.
    for (int group = 0; group < 50; ++group) cells.insert(cells.end(), {0, 0, 0, 0, 1, 2, 3, 4, 5, 6, 7, 8});
    grid.Data.Reset(cells);
    // Jumps far both ways, so that rows of one kind are reused for the other.
    for (int place : {0, 75, 149, 40, 0}) {
        grid.ScrollTo(place);
        Loop::Step(0.02);
        float end = NAN;
        for (int i = 0; i < grid.VisibleItemsCount(); ++i) {
            ViewsHolder* holder = grid.VisibleItem(i);
            Rect area = grid.GetRect().FromOther(*holder->root);
            EXPECT_NEAR(area.height, holder->itemIndex % 3 ? 180 : 60, 0.1) << holder->itemIndex;
            if (i > 0) {
                EXPECT_NEAR(area.YMax(), end, 0.1);
            }
            end = area.y;
        }
        // The rows must reach the lower edge of the area. With no row at all, end is still NAN and
        // the check fails.
        EXPECT_LE(end, 0.1);
    }
}

TEST_F(ListTest, ListsAreSetUpInTheirTemplates) {
    RegisterTypes<ProductGrid, Cell>();
    // "#./" starts the search at the node that holds the component, so each list finds the
    // templates below itself.
    Template page = Template::Parse(R"(
        <node name="Page" anchors="fill">
          <node name="Grid" size="600 500"> <Image/> <Mask/>
            <ProductGrid spacing="10" startPadding="30">
              <Parameters itemTemplate="#./Cell" cellSpacing="20"/>
            </ProductGrid>
            <node name="Cell" size="280 200" active="false"> <Image/> <Cell/> </node>
          </node>
          <node name="List" size="600 500"> <Image/> <Mask/> <ListView templates="#./Header #./Entry"/>
            <node name="Header" anchors="fillTop" height="60"> <Cell/> </node>
            <node name="Entry" anchors="fillTop" height="120"> <Cell/> </node>
          </node>
        </node>)",
                                    "page");
    SceneObject* made = page.Create(&canvas->GetRect());
    auto* list = made->GetComponentInChildren<ListView>();
    list->Init(9, [&](int index) { return list->NewItem(index ? "Entry" : "Header"); });
    // The header and three entries end at 420. The fourth entry reaches 540 and is the last to
    // touch the area of 500.
    EXPECT_EQ(list->ShownCount(), 5);
    // Four entries have never been shown. Until then they count with 60 each, the height of the
    // header, and not with their real 120.
    EXPECT_EQ(list->ContentSize(), 60 + 4 * 120 + 4 * 60);
    auto* grid = made->GetComponentInChildren<ProductGrid>();
    grid->Data.Reset({1, 2, 3, 4, 5});
    ASSERT_EQ(grid->VisibleCellsCount(), 5);
    // Measured from the middle of the grid. Two cells and their gap take 580 of 600, which leaves
    // 10 on each side, so the second column begins at -300 + 10 + 280 + 20 = 10. From the top at
    // 250 go the padding, one row with its spacing and the cell's own height.
    EXPECT_EQ(grid->GetRect().FromOther(*grid->GetVisibleCell(3)->root), (Rect{10, 250 - 30 - 210 - 200, 280, 200}));
}
