/*
 * Runs the list, grid, tree and scroll area handlers on small layouts written as markup and checks
 * which element each visible row or cell shows. The fixture registers the types that the markup
 * names, opens a page on a canvas and moves lists by finger or by index. Models carry prices that
 * count upwards, so a price tells the index of the element behind a view. Lists rearrange
 * themselves when the loop steps, so most checks follow a step.
 */
#include "core/binding/BindingManager.h"
#include "engine/file/Content.h"
#include "engine/gpu/Graphics.h"
#include "engine/run/Loop.h"
#include "engine/ui/Image.h"
#include "engine/ui/Style.h"
#include "game/GameManager.h"
#include "services/TimeManager.h"
#include "support/Testing.h"
#include "ui/ViewTypes.h"
#include "ui/list/DynamicScrollActivator.h"
#include "ui/list/ElementListAdapter.h"
#include "ui/list/GridListViewHandler.h"
#include "ui/list/ListViewHandler.h"
#include "ui/list/PagedGridAdapter.h"
#include "ui/list/SimpleListViewHandler.h"
#include "ui/list/TreeListViewHandler.h"

using namespace engine;

namespace {

// PROPERTY supplies the price together with SetPrice and the member that the view binds to, so a
// change made through SetPrice reaches the bound view.
struct ShoeModel : UICollectionViewModel {
    explicit ShoeModel(int price = 0) : Price(price) {}
    PROPERTY(Price, int)
};
struct ShoeView : UICollectionView<ShoeModel> {
    // No shoe made here costs -1, so this value means that the view hasn't been told a price yet.
    int Price = -1;
    int shows = 0, inits = 0;  // how often it was told
    void Init() override { ++inits; }
    void SetItemData(std::shared_ptr<ShoeModel> itemData, int itemIndex) override {
        // The base call comes before the null check because a view given null must still take the
        // new index and let go of its old model. Price keeps its last value in that case.
        UICollectionView::SetItemData(itemData, itemIndex);
        if (!itemData) return;
        RegisterBind(itemData->Bind(this, MEMBER(*itemData, Price),
                                    [this](int price) {
                                        Price = price;
                                        ++shows;
                                    }),
                     true);
    }
};
// Empty types of their own give the templates plain names that can be registered and written in
// markup, as in <ShoeGrid>.
struct ShoeList : ElementListAdapter<ShoeView, ShoeModel> {};
struct ShoeGrid : PagedGridAdapter<ShoeView, ShoeModel> {};

struct FilterView : TreeElementView<TreeElementViewModel> {};
struct FilterHeaderView : TreeHeaderElementView<TreeHeaderViewModel> {};

using Shoes = std::vector<std::shared_ptr<ShoeModel>>;
// Prices run on from firstPrice: MakeShoes(9, 50) gives 50 to 58. With the default start the price
// equals the index.
Shoes MakeShoes(int count, int firstPrice = 0) {
    Shoes shoes;
    for (int i = 0; i < count; ++i) shoes.push_back(std::make_shared<ShoeModel>(firstPrice + i));
    return shoes;
}

struct CollectionTest : testing::Test {
    CollectionTest() {
        RegisterViewTypes();
        // The markup names these types, so they have to be registered before a test opens its
        // page.
        RegisterTypes<ShoeView, ShoeList, ShoeGrid, FilterView, FilterHeaderView>();
        Style::Load(Content::File("style/style.xml"));
        BindingManager::Instance().Init();
        Graphics::Resize(108, 192);  // nobody looks at it
        canvas = &SceneObject::CreateWith<RectTransform>("Canvas").AddComponent<Canvas>();
        SceneObject::Create("Time").AddComponent<TimeManager>();
        SceneObject::Create("Game").AddComponent<GameManager>();
    }
    ~CollectionTest() override {
        Loop::Reset();
        Pointers::Reset();
    }
    // Wraps the nodes in a page that fills the canvas and returns the T found in it. The result is
    // dereferenced unchecked, so the nodes must contain a T.
    template <class T>
    T& Open(const std::string& nodes) {
        Template page = Template::Parse("<node name=\"Page\" anchors=\"fill\">" + nodes + "</node>", "page");
        return *page.Create(&canvas->GetRect())->GetComponentInChildren<T>();
    }
    // Gives null both for an index that isn't on screen and for a row of another type.
    template <class T>
    T* Shown(ListView& list, int index) {
        return dynamic_cast<T*>(list.GetShown(index));
    }
    // From the middle of the screen, where the lists are.
    void Drag(float by) {
        // Positions are in canvas units, with 540, 960 as the middle; the scale turns them into
        // the pixels of the small screen.
        auto at = [&](float way) { return Vec2(540, 960 + way) * canvas->Scale(); };
        Pointers::Down(1, at(0));
        // The finger moves in two parts with a frame after each, so Drag(200) passes 100 before it
        // reaches 200. A last frame follows the release.
        for (float part : {0.5f, 1.f}) {
            Pointers::Move(1, at(by * part));
            Loop::Step(0.02);
        }
        Pointers::Up(1, at(by));
        Loop::Step(0.02);
    }
    Ref<Canvas> canvas;
};

// Rows of 200 in a list of 1000, so five fill it. The row itself is an inactive template.
const char* Rows = R"(
    <node name="List" size="600 1000"> <Image/> <ListView templates="#./Shoe"/>
      <node name="Shoe" anchors="fillTop" height="200" active="false"> <Image/> <ShoeView/> </node>
    </node>)";
// Each row is a group that starts with a single cell; the handler makes as many of it as fit the
// width. Four rows of 250 fill the list.
const char* Grid = R"(
    <node name="List" size="700 1000"> <Image/> <ListView templates="#./Row"/>
      <node name="Row" anchors="fillTop" height="250" active="false"> <ElementGroup mItemList="#./Shoe"/>
        <node name="Shoe" anchors="topLeft" size="200 240"> <Image/> <ShoeView/> </node>
      </node>
    </node>)";

}  // namespace

TEST_F(CollectionTest, AUsedRowListensToTheElementItShowsAndToNoOther) {
    auto& list = Open<ListView>(Rows);
    ListViewHandler<ShoeView, ShoeModel> handler;
    Shoes shoes = MakeShoes(100);
    // A null element has no row to show, so asking for index 2 gives null while its neighbours are
    // shown.
    shoes[2] = nullptr;
    handler.InitListView(list, "Shoe", shoes);
    Loop::Step(0.02);
    EXPECT_EQ(Shown<ShoeView>(list, 2), nullptr);
    ShoeView* view = Shown<ShoeView>(list, 1);
    EXPECT_EQ(view->Price, 1);
    EXPECT_EQ(view->VMIndex, 1);
    EXPECT_EQ(shoes[1]->ItemIndex(), 1);
    EXPECT_EQ(shoes[1]->View, view);
    // Init belongs to the view and not to the element, so it must not run for every element that
    // passes through.
    EXPECT_LE(view->inits, 3);

    handler.JumpTo(50);
    Loop::Step(0.02);
    // The view that showed element 1 has been reused for one from 50 onwards. The index is used
    // below to pick its shoe, so the test can't go on without it.
    ASSERT_GE(view->VMIndex, 50);
    EXPECT_FALSE(shoes[1]->View);
    int shows = view->shows;
    // The old shoe must no longer reach the view, which the unchanged count of shows proves; the
    // shoe shown now must.
    shoes[1]->SetPrice(900);
    EXPECT_EQ(view->shows, shows);
    shoes[size_t(view->VMIndex)]->SetPrice(800);
    EXPECT_EQ(view->Price, 800);

    // Null takes the binding away but not the last price, so 800 stays.
    view->SetItemData(nullptr, 7);
    shoes[50]->SetPrice(700);
    EXPECT_EQ(view->Price, 800);
    EXPECT_EQ(view->ViewModel(), nullptr);
    EXPECT_EQ(view->VMIndex, 7);
    // An element can close its view: the list goes on without it.
    handler.RefreshAllShownItem();
    Loop::Step(0.02);
    shoes[51]->Close();
    handler.SetNewItemList(shoes, true);
    handler.RefreshAllShownItem();
    Loop::Step(0.02);
    EXPECT_EQ(Shown<ShoeView>(list, 0)->Price, 0);
}

TEST_F(CollectionTest, AListFetchesMoreNearItsEndAndStopsWhenNothingNewComes) {
    auto& list = Open<ListView>(Rows);
    ListViewHandler<ShoeView, ShoeModel> handler;
    int fetches = 0;
    std::function<void(Shoes)> complete;
    // The completion is only stored, so the test decides when a fetch ends and can drag while it
    // is under way.
    handler.InitListView(list, "Shoe", MakeShoes(20), [&](auto completion) {
        ++fetches;
        complete = completion;
    });
    // The start of a list of 20 is too far from its end to fetch.
    Drag(200);
    EXPECT_EQ(fetches, 0);
    handler.JumpTo(19);
    Drag(50);
    Drag(50);
    EXPECT_EQ(fetches, 1);  // the first is under way
    float place = list.ScrollOffset();
    // The completion takes the whole list and not just the addition: 20 items become 30, not 50.
    complete(MakeShoes(30));
    // Without this, leftover speed could move the list and spoil the comparison of places.
    list.StopMovement();
    Loop::Step(0.02);
    EXPECT_NEAR(list.ScrollOffset(), place, 60);  // but for the way back from beyond the old end
    EXPECT_EQ(list.ItemCount(), 30);
    handler.JumpTo(29);
    Drag(50);
    EXPECT_EQ(fetches, 2);
    // The same count again means that nothing new came, so the next drag at the end must not
    // fetch.
    complete(MakeShoes(30));
    Drag(50);
    EXPECT_EQ(fetches, 2);
    // A new list allows fetching again. Four rows are 800 high and don't fill the list, so its end
    // is already in sight.
    handler.SetNewItemList(MakeShoes(4), false);
    Drag(50);
    EXPECT_EQ(fetches, 3);
}

TEST_F(CollectionTest, RowsOfAGridHoldAsManyCellsAsFit) {
    // The width left over is split evenly into one gap more than there are cells. At 700 three
    // cells leave 100, so four gaps of 25 give 25, 250 and 475; at 450 two cells leave 50, so
    // three gaps of 50 / 3. A cell wider than the list still gets a row of its own at 0. The
    // fractional sizes check that rounding doesn't cost the third cell.
    struct {
        float width, cell;
        std::vector<float> places;
    } cases[] = {
        {600, 200, {0, 200, 400}},
        {700, 200, {25, 250, 475}},  // an eighth of a cell between them
        {150, 200, {0}},
        {1000.2f, 333.4f, {0, 333.4f, 666.8f}},
        {450, 200, {50 / 3.f, 200 + 100 / 3.f}},
    };
    auto& list = Open<ListView>(Grid);
    GridListViewHandler<ShoeView, ShoeModel> handler;
    Shoes shoes = MakeShoes(7);
    // A null shoe leaves its cell empty but keeps its place, so the shoes behind it don't move up.
    shoes[1] = nullptr;
    for (auto& c : cases) {
        list.GetRect().SetSizeDelta({c.width, 1000});
        // The cell in the row's template is resized, so the rows made by the next InitListView
        // have the new width.
        list.FindTemplate("Row")->GetComponent<ElementGroup>()->mItemList[0]->RectTransform().SetSizeDelta(
            {c.cell, 240});
        handler.InitListView(list, "Row", shoes);
        Loop::Step(0.02);
        size_t perRow = c.places.size();
        // Rounds up: 7 shoes at 3 to a row need (7 + 2) / 3 = 3 rows, at 2 to a row 4.
        ASSERT_EQ(list.ItemCount(), int((7 + perRow - 1) / perRow)) << c.width;
        for (int row = 0; row < list.ShownCount(); ++row) {
            auto* group = Shown<ElementGroup>(list, row);
            ASSERT_EQ(group->mItemList.size(), perRow) << c.width;
            for (size_t i = 0; i < perRow; ++i) {
                auto* cell = dynamic_cast<ShoeView*>(group->mItemList[i].Get());
                size_t index = size_t(row) * perRow + i;
                // In the third row of three only index 6 has a shoe, so the cells for 7 and 8 must
                // be off, as must the null one at index 1.
                ASSERT_EQ(cell->Owner().Active(), index < 7 && index != 1) << c.width << " " << index;
                if (!cell->Owner().Active()) continue;
                EXPECT_EQ(cell->Price, int(index));
                // The place is measured from the middle of the list, while the table counts from
                // its left edge: 25 in a list of 700 is -325.
                EXPECT_NEAR(list.GetRect().FromOther(cell->RectTransform()).x, c.places[i] - c.width / 2, 0.01);
            }
        }
    }
}

// Ten thousand products, from the first to the last.
TEST_F(CollectionTest, AGridOfTenThousandCellsKeepsOnlyThoseInSight) {
    auto& list = Open<ListView>(Grid);
    GridListViewHandler<ShoeView, ShoeModel> handler;
    Shoes shoes = MakeShoes(10000);
    handler.InitListView(list, "Row", shoes);
    Loop::Step(0.02);
    size_t most = 0;
    int drags = 0;
    // Three to a row make 3334 rows, so 3333 is the last. They are 833500 high, which takes about
    // 595 drags of 1400; the limit of 2000 only ends a list that is stuck.
    for (; drags < 2000 && !list.GetShown(3333); ++drags) {
        Drag(1400);
        // Inactive views are counted too, so cells that were hidden but kept would show up here.
        // At most six rows of three and the template's row may exist.
        most = std::max(most, list.Owner().GetComponentsInChildren<ShoeView>(true).size());
        for (int i = 0; i < list.ShownCount(); ++i) {
            auto* row = dynamic_cast<ElementGroup*>(list.GetShownByOrder(i));
            auto* cell = dynamic_cast<ShoeView*>(row->mItemList[0].Get());
            // The first cell of row 10 must show shoe 30; a reused row with stale content fails
            // here.
            ASSERT_EQ(cell->Price, row->itemIndex * 3);
        }
    }
    EXPECT_LT(drags, 2000);
    EXPECT_LE(most, 3 * (6 + 1));  // and the template
    // The last row holds shoe 9999 alone, so its second cell is off.
    EXPECT_EQ(Shown<ElementGroup>(list, 3333)->mItemList[1]->Owner().ActiveSelf(), false);

    // A new list of the same width fills the same rows.
    ElementGroup* row = Shown<ElementGroup>(list, 3333);
    // Nine shoes make three rows of 250, hence 750. The first cell of row 2 shows index 6, with
    // price 56.
    handler.SetNewItemList(MakeShoes(9, 50));
    Loop::Step(0.02);
    EXPECT_TRUE(row->Alive());
    EXPECT_EQ(handler.ContentSize(), 750);
    EXPECT_EQ(dynamic_cast<ShoeView&>(*Shown<ElementGroup>(list, 2)->mItemList[0]).Price, 56);
}

TEST_F(CollectionTest, AGridAsksForPagesNearItsEnd) {
    auto& grid = Open<ShoeGrid>(R"(
        <node name="Grid" size="600 1000"> <Image/>
          <ShoeGrid> <Parameters itemTemplate="#./Shoe" preFetchedItemsCount="12" totalCapacity="-1"/> </ShoeGrid>
          <node name="Shoe" size="200 250" active="false"> <Image/> <ShoeView/> </node>
        </node>)");
    int asked = 0, ready = 0;
    // One of them can't be read at first.
    grid.FetchMore = [&] { return MakeShoes(++asked <= 4 && asked != 3 ? 12 : 0, grid.Data().Count()); };
    grid.InitAdapter([&] {
        ++ready;
        grid.SetItems(MakeShoes(12));
    });
    // This second call comes before the grid is ready and its callback must not run, or ready
    // would exceed 100.
    grid.InitAdapter([&] { ready += 100; });
    for (int i = 0; i < 10; ++i) Loop::Step(0.02);
    EXPECT_EQ(ready, 1);
    EXPECT_EQ(asked, 1);  // a page lies behind what is in sight
    // Index 100 lies beyond all the data, so each call goes to the present end and brings on the
    // next page. 12 shoes at the start and three pages of 12 make 48, which also shows that one
    // empty page doesn't stop the requests.
    grid.ScrollTo(100);
    for (int i = 0; i < 10; ++i) {
        Loop::Step(0.02);
        grid.ScrollTo(100);
    }
    EXPECT_EQ(grid.Data().Count(), 48);
    EXPECT_EQ(grid.GetVisibleCell(grid.VisibleCellsCount() - 1)->View->Price, 47);
    // The capacity is reached, so the grid must not ask again although its end is in sight.
    grid.Parameters.totalCapacity = 48;
    asked = 0;
    Loop::Step(0.02);
    EXPECT_EQ(asked, 0);

    auto& list = Open<ShoeList>(R"(
        <node name="List" size="600 1000"> <Image/>
          <ShoeList> <Parameters itemTemplate="#./Shoe"/> </ShoeList>
          <node name="Shoe" size="600 250" active="false"> <Image/> <ShoeView/> </node>
        </node>)");
    Loop::Step(0.02);
    // The added shoe has to stand at index 3, behind the three from the callback, so SetItems must
    // have run before it is added.
    list.InitAdapter([&] { list.SetItems(MakeShoes(3)); });
    list.AddOneItemAtEnd(std::make_shared<ShoeModel>(70));
    Loop::Step(0.02);
    EXPECT_EQ(list.GetVisible(3)->View->Price, 70);
}

TEST_F(CollectionTest, ATreeKnowsWhatStandsAtEachPlace) {
    auto header = [](int children) {
        auto made = std::make_shared<TreeHeaderViewModel>();
        for (int i = 0; i < children; ++i) made->AddChild(std::make_shared<TreeElementViewModel>());
        return made;
    };
    TreeListDataHandler tree;
    // An empty tree counts 0 and answers null instead of failing.
    EXPECT_EQ(tree.GetTotalItemAndChildCount(), 0);
    EXPECT_EQ(tree.QueryTreeItemByTotalIndex(0), nullptr);
    tree.Init({header(2), header(0), header(3)}, true);
    // "0" is the header of the first group, "0.1" its second child.
    auto places = [&] {
        std::string all;
        // Goes through the places until the tree answers null, so the text also shows where the
        // tree ends.
        for (int i = 0; auto* record = tree.QueryTreeItemByTotalIndex(i); ++i) {
            all += std::to_string(record->mTreeItemIndex);
            if (record->IsChild(i)) all += "." + std::to_string(record->GetChildIndex(i));
            all += " ";
        }
        return all;
    };
    // Three headers and 2 + 0 + 3 children make eight places.
    EXPECT_EQ(places(), "0 0.0 0.1 1 2 2.0 2.1 2.2 ");
    tree.ToggleItemExpand(0);
    EXPECT_EQ(places(), "0 1 2 2.0 2.1 2.2 ");
    EXPECT_EQ(tree.GetTotalItemAndChildCount(), 6);
    // There is no group 3 yet, so these two calls must change nothing.
    tree.ToggleItemExpand(3);
    tree.SetItemChildCount(3, 5);
    // Removing the child leaves the count at 6 until SetItemChildCount is told the new number.
    // Code that removes a child has to make both calls.
    tree.RemoveTreeItem(2, 0);
    EXPECT_EQ(tree.GetTotalItemAndChildCount(), 6);
    tree.SetItemChildCount(2, tree.GetItemDataByIndex(2)->ChildCount());
    tree.Addheader(header(1), true);
    EXPECT_EQ(places(), "0 1 2 2.0 2.1 3 3.0 ");
    // The seven places run from 0 to 6, so 7 is the first beyond the end.
    EXPECT_EQ(tree.QueryTreeItemByTotalIndex(7), nullptr);
    EXPECT_EQ(tree.QueryTreeItemByTotalIndex(-1), nullptr);
}

TEST_F(CollectionTest, TheHeaderOfTheGroupInSightIsPinnedUntilTheNextOnePushesIt) {
    auto& list = Open<ListView>(R"(
        <node name="Tree" size="600 1000"> <Image/> <ListView templates="#./Header #./Filter"/>
          <node name="Filter" anchors="fillTop" height="100" active="false"> <FilterView/> </node>
          <node name="Header" anchors="fillTop" height="80" active="false">
            <Image/> <Toggle/> <FilterHeaderView ExpandToggle="#." Title="#./Title" mArrow="#./Arrow"/>
            <node name="Title"> <Text/> </node> <node name="Arrow"/>
          </node>
          <node name="Pinned" anchors="fillTop" height="0">
            <node name="Header" anchors="fillTop" height="80">
              <Image/> <Toggle/> <FilterHeaderView ExpandToggle="#." Title="#./Title" mArrow="#./Arrow"/>
              <node name="Title"> <Text/> </node> <node name="Arrow"/>
            </node>
          </node>
        </node>)");
    // Makes one expanded group for each letter. With 4 children a group takes five places: A
    // stands at 0, B at 5, C at 10.
    auto groups = [](std::string names, int children) {
        TreeListDataHandler::Headers headers;
        for (char name : names) {
            headers.push_back(std::make_shared<TreeHeaderViewModel>());
            headers.back()->DisplayName = name;
            for (int i = 0; i < children; ++i) headers.back()->AddChild(std::make_shared<TreeElementViewModel>());
        }
        auto tree = std::make_shared<TreeListDataHandler>();
        tree->Init(headers, true);
        return tree;
    };
    auto tree = groups("ABCDEF", 4);
    TreeListViewHandler<FilterHeaderView, TreeHeaderViewModel, FilterView, TreeElementViewModel> handler;
    handler.InitListView(list, tree, "Header", "Filter");
    auto& pinned = *canvas->GetRect().FindDeep("Pinned")->Child(0)->GetComponent<FilterHeaderView>();
    handler.AddStickeyHeadHandler(pinned);
    // What the player sees pinned: the group and how far it was pushed up.
    auto seen = [&](int place, float offset) {
        // The negative offset puts the top of that place above the list's top by the given amount,
        // as if the player had scrolled on.
        list.MoveToIndex(place, -offset);
        Loop::Step(0.02);
        if (!pinned.Owner().Active()) return std::string("none");
        return pinned.Title->GetText() + " " +
               std::to_string(int(std::lround(pinned.RectTransform().LocalPosition().y)));
    };
    // At the very start the first header stands in its own place, so none is pinned.
    EXPECT_EQ(seen(0, 0), "none");
    EXPECT_EQ(seen(0, 10), "A 0");
    EXPECT_EQ(seen(4, 10), "A 0");  // its last element, lower than the header is high from here on
    // Half of the last element, 50, is left above the next header. The pinned one is 80 high and
    // has to give way by 30.
    EXPECT_EQ(seen(4, 50), "A 30");
    EXPECT_EQ(seen(5, 0), "B 0");
    EXPECT_EQ(seen(7, 0), "B 0");
    EXPECT_EQ(pinned.mArrow->GetTransform().LocalEuler().z, 90);

    // A tap on the pinned header closes its group.
    Vec2 finger = pinned.RectTransform().ScreenRect().Center();
    Pointers::Down(1, finger);
    Pointers::Up(1, finger);
    EXPECT_FALSE(tree->IsTreeItemExpand(1));
    EXPECT_EQ(list.ItemCount(), 26);
    EXPECT_EQ(seen(5, 10), "none");
    EXPECT_EQ(Shown<FilterHeaderView>(list, 5)->mArrow->GetTransform().LocalEuler().z, 180);
    Shown<FilterHeaderView>(list, 5)->ExpandToggle->SetIsOn(true);
    EXPECT_EQ(list.ItemCount(), 30);
    EXPECT_EQ(seen(6, 0), "B 0");
    // With B at place 5 its children begin at 6, so place 7 is child 1 of group 1.
    EXPECT_EQ(Shown<FilterView>(list, 7)->HeaderIndex(), 1);
    EXPECT_EQ(Shown<FilterView>(list, 7)->ItemIndex(), 1);

    // The filters were built anew.
    handler.SetTreeListDataHandler(groups("XYZ", 9), false);
    EXPECT_EQ(seen(5, 10), "X 0");
    handler.SetTreeListDataHandler(groups("", 0), true);
    EXPECT_EQ(seen(0, 0), "none");
}

TEST_F(CollectionTest, AnAreaIsAsHighAsItsContentBetweenItsLimits) {
    auto& area = Open<DynamicScrollActivator>(R"(
        <node name="Area" size="500 77"> <ScrollRect content="#./Content"/>
          <DynamicScrollActivator MinHeight="100" MaxHeight="400" Content="#./Content"/>
          <node name="Content" anchors="top" size="500 0"/>
        </node>)");
    auto& scroll = *area.GetComponent<ScrollRect>();
    Loop::Step(0.02);
    EXPECT_EQ(scroll.GetRect().Height(), 77);  // nothing to show yet
    // The height follows the content between 100 and 400, and scrolling starts only above the
    // upper limit: 400 doesn't scroll, 401 does. The last case checks that the area shrinks and
    // stops scrolling again.
    struct {
        float content, height;
        bool scrolls;
    } cases[] = {{50, 100, false}, {250, 250, false}, {400, 400, false}, {401, 400, true}, {90, 100, false}};
    for (auto& c : cases) {
        area.Content->SetSizeDelta({500, c.content});
        Loop::Step(0.02);
        EXPECT_EQ(scroll.GetRect().Size(), Vec2(500, c.height)) << c.content;
        EXPECT_EQ(scroll.vertical, c.scrolls) << c.content;
    }
}

TEST_F(CollectionTest, AShortListReplacesItsItemsAndKeepsItsTemplate) {
    auto& list = Open<SimpleListView>(R"(
        <node name="List"> <SimpleListView Template="#./Shoe" Content="#."/>
          <node name="Shoe"> <ShoeView/> </node>
        </node>)");
    SimpleListViewHandler<ShoeView, ShoeModel> handler;
    list.Owner().SetActive(false);  // the screen fills a page that isn't open
    handler.InitListView(list, MakeShoes(3, 10));
    list.Owner().SetActive(true);
    // The template lives in the content too, so three shoes make four children, the last with
    // price 12.
    ASSERT_EQ(list.Content->ChildCount(), 4);
    auto* last = list.Content->Child(3)->GetComponent<ShoeView>();
    EXPECT_EQ(last->ViewModel()->Price, 12);
    handler.SetNewItemList({});
    EXPECT_EQ(list.Content->ChildCount(), 1);
    // The markup leaves the template active, so the handler has to switch it off, and an empty
    // list must not remove it.
    EXPECT_FALSE(list.Template->ActiveSelf());
}
