// What a frame costs while the player scrolls through the products beside the avatar, with few and with very many of
// them. The plain minimum moves and draws the same cells without a list: none of them is ever filled again.
#include <benchmark/benchmark.h>

#include <filesystem>
#include <mutex>

#include "data/Product.h"
#include "engine/file/Content.h"
#include "engine/run/Loop.h"
#include "engine/scene/Template.h"
#include "screens/dressup/DressupElementListAdapter.h"
#include "services/AppDataService.h"
#include "services/ServiceManager.h"
#include "ui/view/UIViewController.h"
#include "view-shot/Room.h"

using namespace engine;

namespace {

// Times one frame of a scrolling two-column grid, once driven by the list adapter and once with
// ten cells moved by hand. A Room opens the surroundings, makes the view models and builds the
// panel; its Measure then moves either kind of grid through the callback it is given and steps the
// loop once after each move. The Room has to outlive the measuring, since its destructor closes
// everything and removes the folder.
constexpr float RowHeight = 402, Speed = 60;  // units in a frame, a quick finger

struct Room {
    std::string folder = (std::filesystem::temp_directory_path() / "kovrel-grid-bench").string();
    std::vector<std::shared_ptr<DressupElementViewModel>> cells;
    Ref<RectTransform> panel;

    explicit Room(int products) {
        OpenRoom(folder);
        auto rows = ServiceManager::Instance()->AppDataService->GetProducts(0, 100, {});
        for (int i = 0; i < products; ++i) {
            cells.push_back(std::make_shared<DressupElementViewModel>());
            // The products are repeated in a circle while each cell gets a view model of its own:
            // with a hundred rows, cell 250 shows row 50.
            cells.back()->SetProduct(rows[size_t(i) % rows.size()]);
        }
        Template page = Template::Parse(R"(
            <node name="Panel" anchors="right" size="468 1300">
              <node name="Grid" anchors="fill"> <Image color="#FFFFFF00"/> <Mask/>
                <DressupElementListAdapter spacing="12"> <Parameters itemTemplate="#./DressupElementView" cellsPerRow="2" cellSpacing="12"/> </DressupElementListAdapter>
                <include file="widgets/DressupElementView" anchors="topLeft" active="false"/>
              </node>
            </node>)",
                                        Content::File("views/ProductGrid.xml"));
        panel =
            RectTransform::From(&page.Create(&UIViewController::Instance()->UICamera().GetTransform())->GetTransform());
    }
    ~Room() {
        CloseRoom();
        std::filesystem::remove_all(folder);
    }
    void Measure(benchmark::State& state, const std::function<void(float)>& scrollTo, float end) {
        float at = 0, step = Speed;
        auto frame = [&] {
            // The direction turns before the place would leave 0 to end. With an end of 402 it
            // climbs to 360; 420 would be too far, so 300 comes next.
            if (at + step < 0 || at + step > end) step = -step;
            scrollTo(at += step);
            Loop::Step(1 / 60.0);
        };
        for (int i = 0; i < 300; ++i) frame();  // the pictures of the first hundred have come
        for (auto _ : state) frame();
    }
};

void ScrolledGrid(benchmark::State& state) {
    Room room(int(state.range(0)));
    auto& grid = *room.panel->Owner().GetComponentInChildren<DressupElementListAdapter>();
    Loop::Step(1 / 60.0);
    grid.SetItems(room.cells);
    // A place is split into a row and the rest within it: 1000 gives row 2 and 196 units. For 100
    // products the way ends at 50 * 402 - 1300 = 18800.
    room.Measure(
        state, [&](float at) { grid.ScrollTo(int(at / RowHeight), 0, 0, std::fmod(at, RowHeight)); },
        float(state.range(0)) / 2 * RowHeight - 1300);
}
BENCHMARK(ScrolledGrid)->ArgName("products")->Arg(100)->Arg(10000)->Unit(benchmark::kMillisecond);

void SameCellsWithoutAList(benchmark::State& state) {
    Room room(10);
    RectTransform& grid = *RectTransform::From(room.panel->Child(0));
    Destroy(grid.GetComponent<DressupElementListAdapter>());
    const SceneObject& cell = grid.Child(0)->Owner();
    std::vector<RectTransform*> shown;
    for (int i = 0; i < 10; ++i) {
        SceneObject& made = Instantiate(cell, &grid);
        // The template's cell is inactive, so each copy must be switched on to be drawn.
        made.SetActive(true);
        made.GetComponent<DressupElementView>()->SetItemData(room.cells[size_t(i)], i);
        shown.push_back(RectTransform::From(made));
    }
    room.Measure(
        state,
        [&](float at) {
            // Five rows are 2010 units high, so even moved by 402 they still cover the panel's
            // 1300.
            for (int i = 0; i < 10; ++i)
                shown[size_t(i)]->SetAnchoredPosition({float(i % 2) * 240, at - float(i / 2) * RowHeight});
        },
        RowHeight);
}
BENCHMARK(SameCellsWithoutAList)->Unit(benchmark::kMillisecond);

}  // namespace
