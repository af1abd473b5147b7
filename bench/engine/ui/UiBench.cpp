// The interface beside the least that the same work takes: drawing, long lists, opening a screen.
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include <atomic>
#include <filesystem>
#include <pugixml.hpp>

#include "engine/base/Common.h"
#include "engine/file/Content.h"
#include "engine/file/Files.h"
#include "engine/gpu/Graphics.h"
#include "engine/gpu/RenderPipeline.h"
#include "engine/gpu/Renderer.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/DataList.h"
#include "engine/ui/GridAdapter.h"
#include "engine/ui/Image.h"
#include "engine/ui/Style.h"
#include "engine/ui/Text.h"
#include "engine/ui/Ui.h"
#include "support/Allocations.h"
#include "support/PlainQuads.h"

using namespace engine;

namespace {

// Measures the interface in three respects: drawing a thousand labels, scrolling a long grid, and
// opening a screen from XML. MakeCanvas starts each interface benchmark with a reset scene, the
// registered types, the style file and a canvas, and Box hangs rectangles into it. For labels and
// screens a barer version of the work stands beside the engine's: quads written by hand, and
// pugixml reading the file alone. The grid benchmarks instead run until cells are in use and then
// count allocations through a shared counter, so the starting cost stays out of their figures.
RectTransform& MakeCanvas() {
    Loop::Reset();
    Graphics::Resize(540, 960);
    RegisterUiTypes();
    Style::Load(Content::File("style/style.xml"));
    return SceneObject::CreateWith<RectTransform>("Canvas").AddComponent<Canvas>().GetRect();
}
// Places a rectangle by its distance from the parent's top left corner, with y growing downwards.
// Anchors and pivot all lie in that corner and the layout's y grows upwards, so an area at y = 310
// gets the position -310.
RectTransform& Box(const char* name, Rect area, Transform& parent) {
    auto& rect = static_cast<RectTransform&>(SceneObject::CreateWith<RectTransform>(name, &parent).GetTransform());
    rect.SetAnchors({0, 1}, {0, 1});
    rect.SetPivot({0, 1});
    rect.SetSizeDelta(area.Size());
    rect.SetAnchoredPosition({area.x, -area.y});
    return rect;
}

// A thousand labels of four letters, each on a picture: 5,000 quads.
constexpr int Columns = 20, Rows = 50;
// Twenty columns of 54 and fifty rows of 38 take 1080 by 1900 units. The boxes are two units
// smaller each way, which leaves a gap between neighbours.
constexpr Vec2 Label{54, 38};

void LabelsThroughTheInterface(benchmark::State& state) {
    RectTransform& canvas = MakeCanvas();
    std::vector<Image*> pictures;
    for (int i = 0; i < Columns * Rows; ++i) {
        RectTransform& rect = Box(
            "Label", {float(i % Columns) * Label.x, float(i / Columns) * Label.y, Label.x - 2, Label.y - 2}, canvas);
        pictures.push_back(&rect.Owner().AddComponent<Image>());
        Text& text = Box("Text", {0, 0, Label.x - 2, Label.y - 2}, rect).Owner().AddComponent<Text>();
        text.SetStyle("body");
        text.SetFontSize(20);
        text.SetText("Coat");
    }
    Loop::Step(0.02);
    bool changes = state.range(0) != 0;
    int frame = 0;
    for (auto _ : state) {
        // Changes a single picture among a thousand labels, to 0.9 in the first frame and back to
        // 1 in the second. With the argument 0 nothing changes, so the two runs show what one
        // small change costs.
        if (changes) pictures[0]->SetAlpha(++frame & 1 ? 0.9f : 1);
        Canvas::UpdateAll();
        Rendering::DrawFrame();
        glFinish();
    }
    auto& quads = canvas.Owner().GetComponent<QuadRenderer>()->quads;
    state.counters["quads"] = double(quads.QuadCount());
    state.counters["draws"] = double(quads.DrawCount());
    Loop::Reset();
}
BENCHMARK(LabelsThroughTheInterface)->ArgName("changed")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();

void LabelsInOneHandWrittenDraw(benchmark::State& state) {
    MakeCanvas();
    std::vector<uint8_t> white(64 * 64 * 4, 255);
    // Five quads for each label: one for the picture and four for the letters, 5,000 in all.
    PlainQuads quads(Texture2D::FromPixels(64, 64, white), size_t(Columns * Rows) * 5);
    for (auto _ : state) {
        for (int i = 0; i < Columns * Rows; ++i) {
            Vec2 at{float(i % Columns) * Label.x, float(i / Columns) * Label.y};
            quads.Add({at.x, at.y, Label.x - 2, Label.y - 2}, ~0u);
            for (int letter = 0; letter < 4; ++letter) {
                quads.Add({at.x + float(letter) * 11, at.y + 10, 13, 16}, 0xff000000u);
            }
        }
        quads.Draw();
    }
}
BENCHMARK(LabelsInOneHandWrittenDraw)->Unit(benchmark::kMillisecond)->UseRealTime();

// A product: picture, name, price and the button over it.
struct ProductHolder : CellViewsHolder {
    Text *name = nullptr, *price = nullptr;
    // Looks the texts up and keeps the pointers, so that updating a cell only sets strings. The
    // names must match the boxes that MakeGrid puts into the template.
    void CollectViews() override {
        name = root->Find("Name")->Owner().GetComponent<Text>();
        price = root->Find("Price")->Owner().GetComponent<Text>();
    }
};
struct ProductGrid : GridAdapter<GridParams, ProductHolder> {
    DataList<int> Data{*this};
    std::string names[4] = {"Wool coat", "Linen dress", "Silk scarf", "Boots"}, prices[4] = {"120", "85", "40", "210"};
    void UpdateCellViewsHolder(ProductHolder& cell) override {
        // Turns the item's number into one of four products: number 6 gives 6 % 4 = 2, the silk
        // scarf for 40.
        size_t product = size_t(Data[cell.itemIndex]) % 4;
        cell.name->SetText(names[product]);
        cell.price->SetText(prices[product]);
    }
};

ProductGrid& MakeGrid() {
    RectTransform& canvas = MakeCanvas();
    RectTransform& area = Box("Grid", {0, 0, 1080, 1600}, canvas);
    auto& grid = area.Owner().AddComponent<ProductGrid>();
    RectTransform& cell = Box("Cell", {0, 0, 340, 400}, area);
    cell.Owner().AddComponent<Image>();
    cell.Owner().AddComponent<Button>();
    Box("Photo", {10, 10, 320, 300}, cell).Owner().AddComponent<Image>();
    Box("Name", {10, 310, 320, 40}, cell).Owner().AddComponent<Text>().SetStyle("small");
    Box("Price", {10, 350, 320, 40}, cell).Owner().AddComponent<Text>().SetStyle("small");
    // The cell is only the pattern for others, so it is switched off once its parts are complete
    // and doesn't show up as a product itself.
    cell.Owner().SetActive(false);
    grid.Parameters.itemTemplate = &cell.Owner();
    // At three cells to a row this makes a million rows, enough for a benchmark that moves on by
    // one row in each iteration.
    std::vector<int> numbers(3000000);
    for (size_t i = 0; i < numbers.size(); ++i) numbers[i] = int(i);
    grid.Data.Reset(numbers);
    Loop::Step(0.02);
    return grid;
}

// What the next cells cost after a number of them was used again.
void RecycledCells(benchmark::State& state) {
    ProductGrid& grid = MakeGrid();
    int row = 0;
    auto next = [&] {
        grid.ScrollTo(++row);
        grid.VisibleItemsCount();  // brings what has come into sight
    };
    while (row * 3 < state.range(0)) next();
    // Counting starts after the warm-up. It stops at the first row that reaches the argument: row
    // 4 for 10 items, row 3,334 for 10,000.
    int64_t before = allocations, cells = 0;
    for (auto _ : state) {
        next();
        cells += 3;
    }
    state.SetItemsProcessed(cells);
    state.counters["allocations/cell"] = double(allocations - before) / double(cells);
    // The number of buttons tells how many cells exist. If cells are used again, it doesn't grow
    // with the rows that have passed.
    state.counters["alive"] = double(grid.Owner().GetComponentsInChildren<Button>().size());
    Loop::Reset();
}
BENCHMARK(RecycledCells)->ArgName("after")->Arg(10)->Arg(10000)->Unit(benchmark::kMicrosecond);

// Whole frames while a finger pulls the grid, without the device's share.
void FramesOfAScrollingGrid(benchmark::State& state) {
    ProductGrid& grid = MakeGrid();
    // One pull is ten frames: the finger goes down at y = 200 and moves 50 further before each
    // frame, up to 700. Each frame runs the updates, the late updates and the canvas, but draws
    // nothing.
    auto pull = [&] {
        Pointers::Down(1, {270, 200});
        for (int i = 1; i <= 10; ++i) {
            Pointers::Move(1, {270, 200 + float(i) * 50});
            Scene::RunUpdates();
            Scene::RunLateUpdates();
            Canvas::UpdateAll();
        }
        Pointers::Cancel(1);
    };
    for (int i = 0; i < 20; ++i) pull();
    // The 20 pulls before this, 200 frames, are left out of the count, so only the running state
    // is measured.
    int64_t before = allocations, frames = 0;
    for (auto _ : state) {
        pull();
        frames += 10;
    }
    state.SetItemsProcessed(frames);
    state.counters["allocations/frame"] = double(allocations - before) / double(frames);
    // A cell is 400 high, so this is the distance scrolled in rows.
    state.counters["rows"] = grid.ScrollOffset() / 400;
    Loop::Reset();
}
BENCHMARK(FramesOfAScrollingGrid)->Unit(benchmark::kMicrosecond);

// A screen of 200 nodes: 40 rows with a picture, two texts and a button.
std::string WriteScreen() {
    std::string text = "<node name=\"Screen\" anchors=\"fill\">\n";
    for (int i = 0; i < 40; ++i) {
        text += R"(<node name="Row" anchors="fillTop" height="120" inset="48 0" y="-100"> <Image color="surface"/>
  <node name="Icon" anchors="left" size="96" x="12"> <Image color="accent" cornerRadius="24"/> </node>
  <node name="Title" anchors="fillTop" height="60" inset="120 0 0 0"> <Text style="subtitle" text="A row of the list"/> </node>
  <node name="More" anchors="fillBottom" height="60" inset="120 0 0 0"> <Text style="small" text="and what it says"/> </node>
  <node name="Go" anchors="right" size="96"> <Image color="sand"/> <Button/> </node>
</node>
)";
    }
    text += "</node>\n";
    // The name is fixed, so each call overwrites the same file with the same text.
    std::string file = (std::filesystem::temp_directory_path() / "kovrel-bench-screen.xml").string();
    Files::Write(file, text);
    return file;
}
void OpenAScreen(benchmark::State& state) {
    RectTransform& canvas = MakeCanvas();
    std::string file = WriteScreen();
    bool kept = state.range(0) != 0;
    for (auto _ : state) {
        // With the argument 0 the templates are forgotten before each opening, so Open has to
        // start from the file; with 1 they stay from round to round.
        if (!kept) Template::ForgetAll();
        SceneObject* screen = Template::Open(file).Create(&canvas);
        // Destroying the screen and stepping the loop stay out of the time but happen in each
        // round, so that screens don't pile up under the canvas.
        state.PauseTiming();
        DestroyNow(screen);
        Loop::Step(0.02);
        state.ResumeTiming();
    }
    Loop::Reset();
}
BENCHMARK(OpenAScreen)->ArgName("again")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void ReadTheScreensFileWithPugixml(benchmark::State& state) {
    std::string file = WriteScreen();
    for (auto _ : state) {
        pugi::xml_document document;
        // Reads and parses the file but builds no objects, so it is a floor for opening a screen
        // from its file.
        document.load_file(file.c_str());
        benchmark::DoNotOptimize(document.first_child());
    }
}
BENCHMARK(ReadTheScreensFileWithPugixml)->Unit(benchmark::kMicrosecond);

}  // namespace
