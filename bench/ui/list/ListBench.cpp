// What a product grid costs while the player scrolls: each cell that comes into sight lets go of one product and is
// bound to the next. The ten-thousandth time has to cost what the tenth did.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include "core/binding/BindingManager.h"
#include "engine/base/Common.h"
#include "engine/file/Content.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Style.h"
#include "engine/ui/Text.h"
#include "services/TimeManager.h"
#include "ui/ViewTypes.h"
#include "ui/list/GridListViewHandler.h"

using namespace engine;

namespace {

struct ProductModel : UICollectionViewModel {
    PROPERTY(Name, std::string)
    PROPERTY(Price, std::string)
    PROPERTY(Owned, bool)
};
struct ProductView : UICollectionView<ProductModel> {
    DESCRIBED(ProductView)
    Ref<Text> Name, Price;
    Ref<Button> Buy;
    int64_t taps = 0;
};
void ProductView::Describe(TypeBuilder<ProductView>& type) {
    type.Base<UICollectionView<ProductModel>>();
    FIELDS(Name, Price, Buy);
}
// As every cell of the game does it.
struct BoundView : ProductView {
    void SetItemData(std::shared_ptr<ProductModel> itemData, int itemIndex) override {
        UICollectionView::SetItemData(itemData, itemIndex);
        RegisterBind(itemData->Bind(this, MEMBER(*itemData, Name), MEMBER(*this, Name)), true);
        RegisterBind(itemData->Bind(this, MEMBER(*itemData, Price), MEMBER(*this, Price)), true);
        RegisterBind(Bind(this, MEMBER(*this, Buy), [this] { ++taps; }), false);
    }
};
// The least that shows the same.
struct PlainView : ProductView {
    void SetItemData(std::shared_ptr<ProductModel> itemData, int) override {
        Name->SetText(itemData->Name);
        Price->SetText(itemData->Price);
        Buy->onClick.Clear();
        Buy->onClick += [this] { ++taps; };
    }
};

template <class TView>
void RecycledCells(benchmark::State& state) {
    Loop::Reset();
    RegisterViewTypes();
    RegisterTypes<BoundView, PlainView>();
    Style::Load(Content::File("style/style.xml"));
    BindingManager::Instance().Init();
    RectTransform& canvas = SceneObject::CreateWith<RectTransform>("Canvas").AddComponent<Canvas>().GetRect();
    SceneObject::Create("Time").AddComponent<TimeManager>();
    SceneObject::Create("Game").AddComponent<GameManager>();
    std::string view = TypeOf<TView>().name;
    Template page = Template::Parse(R"(
        <node name="List" anchors="fill"> <ListView templates="#./Row"/>
          <node name="Row" anchors="fillTop" height="300" active="false"> <ElementGroup mItemList="#./Cell"/>
            <node name="Cell" anchors="topLeft" size="250 280"> <Image/> <Button/>
              <)" + view + R"( Name="#./Name" Price="#./Price" Buy="#."/>
              <node name="Name" anchors="fillTop" height="50"> <Text/> </node>
              <node name="Price" anchors="fillBottom" height="50"> <Text/> </node>
            </node>
          </node>
        </node>)",
                                    "page");
    std::vector<std::shared_ptr<ProductModel>> products;
    for (int i = 0; i < 10000; ++i) {
        products.push_back(std::make_shared<ProductModel>());
        products.back()->Name = "Product " + std::to_string(i % 100);
        products.back()->Price = std::to_string(i % 50 * 10);
    }
    ListView& list = *page.Create(&canvas)->GetComponent<ListView>();
    GridListViewHandler<TView, ProductModel> handler;
    handler.InitListView(list, "Row", products);
    Loop::Step(0.02);
    int rows = list.ItemCount(), perRow = int(products.size()) / rows, row = 0, way = 1;
    // One row on; at the end back again.
    auto next = [&] {
        if (row + way < 0 || row + way > rows - 10) way = -way;
        list.MoveToIndex(row += way);
        benchmark::DoNotOptimize(list.ShownCount());
    };
    for (int64_t cells = 0; cells < state.range(0); cells += perRow) next();
    auto memory = mallinfo2().uordblks;
    int64_t cells = 0;
    for (auto _ : state) {
        next();
        cells += perRow;
    }
    state.SetItemsProcessed(cells);
    state.counters["kept bytes/cell"] = double(int64_t(mallinfo2().uordblks - memory)) / double(cells);
    state.counters["alive"] = double(list.Owner().template GetComponentsInChildren<TView>(true).size());
    Loop::Reset();
}
BENCHMARK(RecycledCells<BoundView>)->ArgName("after")->Arg(10)->Arg(10000)->Unit(benchmark::kMicrosecond);
BENCHMARK(RecycledCells<PlainView>)->ArgName("after")->Arg(10)->Unit(benchmark::kMicrosecond);

}  // namespace
