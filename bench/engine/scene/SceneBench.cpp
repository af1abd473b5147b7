// Objects that come and go, and the frame hooks of many components, beside plain C++ that does as much.
#include <benchmark/benchmark.h>

#include "engine/base/Common.h"
#include "engine/run/Loop.h"
#include "engine/scene/Scene.h"

using namespace engine;

namespace {

constexpr int Many = 10'000;

struct Walker : Component {
    void OnUpdate() override { place += Time::Delta() * speed; }
    float place = 0, speed = 1;
};

// The least that such a frame needs.
struct PlainWalker {
    virtual ~PlainWalker() = default;
    virtual void OnUpdate() { place += Time::Delta() * speed; }
    float place = 0, speed = 1;
};

}  // namespace

static void CreateAndDestroyObjects(benchmark::State& state) {
    for (auto _ : state) {
        SceneObject& group = SceneObject::Create("Group");
        for (int i = 0; i < Many; ++i) SceneObject::Create("Card", &group.GetTransform()).AddComponent<Walker>();
        DestroyNow(&group);
        Scene::RunDestruction();
    }
    state.SetItemsProcessed(state.iterations() * Many);
}
BENCHMARK(CreateAndDestroyObjects)->Unit(benchmark::kMillisecond);

// A transform and a component each, on the heap and in a list, and nothing that finds them again.
static void CreateAndDestroyPlainObjects(benchmark::State& state) {
    struct Plain {
        std::string name;
        float place[24] = {};
        std::vector<std::unique_ptr<PlainWalker>> components;
    };
    for (auto _ : state) {
        std::vector<std::unique_ptr<Plain>> group;
        for (int i = 0; i < Many; ++i) {
            group.push_back(std::make_unique<Plain>());
            group.back()->name = "Card";
            group.back()->components.push_back(std::make_unique<PlainWalker>());
        }
        benchmark::DoNotOptimize(group.data());
    }
    state.SetItemsProcessed(state.iterations() * Many);
}
BENCHMARK(CreateAndDestroyPlainObjects)->Unit(benchmark::kMillisecond);

static void UpdateComponents(benchmark::State& state) {
    for (int i = 0; i < Many; ++i) SceneObject::Create("Card").AddComponent<Walker>();
    Loop::Step(0.01);
    for (auto _ : state) Scene::RunUpdates();
    state.SetItemsProcessed(state.iterations() * Many);
    Loop::Reset();
}
BENCHMARK(UpdateComponents)->Unit(benchmark::kMicrosecond);

static void UpdateThroughPlainVirtualCalls(benchmark::State& state) {
    std::vector<std::unique_ptr<PlainWalker>> walkers;
    std::vector<std::unique_ptr<std::array<char, 400>>> between;  // memory as scattered as that of real objects
    for (int i = 0; i < Many; ++i) {
        walkers.push_back(std::make_unique<PlainWalker>());
        between.push_back(std::make_unique<std::array<char, 400>>());
    }
    for (auto _ : state) {
        for (auto& walker : walkers) walker->OnUpdate();
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * Many);
}
BENCHMARK(UpdateThroughPlainVirtualCalls)->Unit(benchmark::kMicrosecond);
