// A change of one member on its way to its listener, against a plain function call with the new value; and a list's
// cell that is bound to one product after the other.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

#include "core/binding/BindingManager.h"
#include "core/binding/NotifyPropertyBase.h"
#include "core/binding/NotifyPropertyBehaviour.h"
#include "engine/ui/Ui.h"
#include "support/Allocations.h"
#include "ui/binding/ControlBindings.h"

using namespace engine;

namespace {

class Product : public NotifyPropertyBase {
public:
    PROPERTY(Coin, int)
    PROPERTY(ItemName, std::string)
};

class Cell : public NotifyPropertyBehaviour {
public:
    Ref<Text> Title;
    void Show(Product& product, Product& profile) {
        Close();
        RegisterBind(product.Bind(this, MEMBER(product, ItemName), MEMBER(*this, Title)), true);
        RegisterBind(product.Bind(this, MEMBER(product, Coin), [] {}), false);
        RegisterBind(profile.Bind(this, MEMBER(profile, Coin), [] {}), false);
    }
};

void FunctionCall(benchmark::State& state) {
    int heard = 0, coin = 0;
    std::function<void(int)> listener = [&](int now) { heard += now; };
    for (auto _ : state) {
        listener(++coin);
        benchmark::DoNotOptimize(heard);
    }
}
BENCHMARK(FunctionCall);

void Push(benchmark::State& state) {
    auto model = std::make_shared<Product>();
    auto listener = std::make_shared<Product>();
    int heard = 0, coin = 0;
    for (int i = 0; i < state.range(0); ++i) {
        listener->RegisterBind(model->Bind(listener.get(), MEMBER(*model, Coin), [&](int now) { heard += now; }),
                               false);
    }
    int64_t before = allocations;
    for (auto _ : state) {
        model->SetCoin(++coin);
        benchmark::DoNotOptimize(heard);
    }
    state.counters["allocations"] = double(allocations - before) / double(state.iterations());
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(Push)->ArgName("listeners")->Arg(1)->Arg(100);

void Retarget(benchmark::State& state) {
    RegisterUiTypes();
    BindingManager::Instance().Add<Text>(std::make_shared<TextBindAction>());
    auto& object = SceneObject::CreateWith<RectTransform>("Cell");
    auto& cell = object.AddComponent<Cell>();
    cell.Title = &object.AddComponent<Text>();
    auto profile = std::make_shared<Product>();
    std::vector<std::shared_ptr<Product>> products(50);
    for (auto& product : products) product = std::make_shared<Product>();
    size_t next = 0;
    for (int i = 0; i < state.range(0); ++i) cell.Show(*products[++next % products.size()], *profile);
    for (auto _ : state) cell.Show(*products[++next % products.size()], *profile);
    DestroyNow(&object);
}
BENCHMARK(Retarget)->ArgName("before")->Arg(10)->Arg(10'000)->Iterations(2000)->Repetitions(3);

}  // namespace
