// Handing work to the main thread, beside the least that it can cost: a queue of functions behind a lock.
#include <benchmark/benchmark.h>

#include <deque>
#include <functional>
#include <mutex>

#include "core/UIThreadDispatcher.h"
#include "engine/run/Threads.h"

namespace {

constexpr int Tasks = 1000;

void Dispatcher(benchmark::State& state) {
    // Set before the dispatcher is used, because this thread both hands over the tasks and calls
    // Run.
    engine::SetMainThread();
    auto dispatcher = UIThreadDispatcher::Instance();
    dispatcher->YieldSliceCount = 5;
    dispatcher->DispatchThreshold = 10;
    int64_t sum = 0;
    for (auto _ : state) {
        for (int i = 0; i < Tasks; ++i) UIThreadDispatcher::EnqueueOnMainThread([&sum, i] { sum += i; });
        dispatcher->Run();
    }
    benchmark::DoNotOptimize(sum);
    state.SetItemsProcessed(state.iterations() * Tasks);
}

void LockedQueue(benchmark::State& state) {
    std::mutex lock;
    std::deque<std::function<void()>> queue;
    int64_t sum = 0;
    for (auto _ : state) {
        // One round adds 0 + 1 + ... + 999 = 499,500 to the sum. The lock is taken 2,001 times:
        // 1,000 to push, 1,000 to pop and once more to find the queue empty.
        for (int i = 0; i < Tasks; ++i) {
            std::lock_guard hold(lock);
            queue.push_back([&sum, i] { sum += i; });
        }
        while (true) {
            // Declared outside the locked block, so the function is moved out under the lock but
            // called after its release. A task that queued another one under the lock would block
            // on it, as std::mutex can't be taken twice by one thread.
            std::function<void()> next;
            {
                std::lock_guard hold(lock);
                if (queue.empty()) break;
                next = std::move(queue.front());
                queue.pop_front();
            }
            next();
        }
    }
    benchmark::DoNotOptimize(sum);
    state.SetItemsProcessed(state.iterations() * Tasks);
}

BENCHMARK(Dispatcher);
BENCHMARK(LockedQueue);

}  // namespace
