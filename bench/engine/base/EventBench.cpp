// An event with ten listeners beside a list of standard functions.
#include <benchmark/benchmark.h>

#include <functional>

#include "engine/base/Action.h"

using namespace engine;

static constexpr int Listeners = 10;

struct Counter : Object {
    int sum = 0;
    void Add(int number) { sum += number; }
};

static void RaiseToLambdas(benchmark::State& state) {
    Event<int> event;
    int sum = 0;
    // All the listeners add to the same sum, so one raise with 1 adds 10.
    for (int i = 0; i < Listeners; ++i) event.Add([&sum](int number) { sum += number; });
    for (auto _ : state) event(1);
    benchmark::DoNotOptimize(sum);
    state.SetItemsProcessed(state.iterations() * Listeners);
}
BENCHMARK(RaiseToLambdas);

static void RaiseToMethods(benchmark::State& state) {
    Event<int> event;
    // The event is given the bare address of each counter. Held by pointer, the counters stay in
    // place when the vector grows; stored by value, they would move and leave the listeners with
    // stale addresses.
    std::vector<std::unique_ptr<Counter>> counters;
    for (int i = 0; i < Listeners; ++i) {
        counters.push_back(std::make_unique<Counter>());
        event.Add({counters.back().get(), &Counter::Add});
    }
    for (auto _ : state) event(1);
    benchmark::DoNotOptimize(counters[0]->sum);
    state.SetItemsProcessed(state.iterations() * Listeners);
}
BENCHMARK(RaiseToMethods);

static void CallStandardFunctions(benchmark::State& state) {
    std::vector<std::function<void(int)>> calls;
    int sum = 0;
    for (int i = 0; i < Listeners; ++i) calls.push_back([&sum](int number) { sum += number; });
    for (auto _ : state) {
        // Taken by reference, as a copy of the function in each call would be measured too.
        for (auto& call : calls) call(1);
    }
    benchmark::DoNotOptimize(sum);
    // Counted by calls and not by rounds, as in the two benchmarks above, so the three rates
    // compare directly.
    state.SetItemsProcessed(state.iterations() * Listeners);
}
BENCHMARK(CallStandardFunctions);
