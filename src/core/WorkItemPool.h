// Threads for work that takes long and is in no hurry: opening archives, preparing clothes and animations. They run
// below everything that the player sees move. Urgent items go first, equal ones in the order of asking.
#pragma once

#include <array>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>

#include "engine/base/Action.h"
#include "engine/run/Task.h"

namespace Kovrel::Threading {

enum class WorkItemPriority { Lowest = 0, BelowNormal = 1, Normal = 2, AboveNormal = 3, Highest = 4 };

class WorkItemsGroup;

class WorkItemPool {
public:
    struct Settings {
        int minThreads, maxThreads;
        std::chrono::milliseconds idleTimeout;
    };
    explicit WorkItemPool(Settings settings);
    ~WorkItemPool();

    // The task ends with the item's result. An item that throws is reported through `OnWorkItemException`.
    template <class F, class T = std::invoke_result_t<F>>
    engine::Task<T> QueueWorkItem(F work, WorkItemPriority priority = WorkItemPriority::Normal) {
        auto [item, task] = Wrap(std::move(work));
        Add(std::move(item.run), priority);
        return task;
    }
    // `concurrency`: how many items of the group run side by side at most.
    std::shared_ptr<WorkItemsGroup> CreateWorkItemsGroup(int concurrency, bool startSuspended = false,
                                                         WorkItemPriority priority = WorkItemPriority::Normal);

    int MinThreads() const;
    int MaxThreads() const;
    void SetThreads(int min, int max);
    int InUseThreads() const;

    std::function<void(std::exception_ptr)> OnWorkItemException;  // on the item's thread; set before the first item

private:
    friend class WorkItemsGroup;
    struct Item {
        std::function<void()> run, cancel;
    };
    template <class F, class T = std::invoke_result_t<F>>
    std::pair<Item, engine::Task<T>> Wrap(F work) {
        engine::TaskSource<T> source;
        auto run = [this, source, work = std::move(work)]() mutable {
            try {
                if constexpr (std::is_void_v<T>) {
                    work();
                    source.Complete();
                } else {
                    source.Complete(work());
                }
            } catch (...) {
                if (OnWorkItemException) OnWorkItemException(std::current_exception());
                source.Fail(std::current_exception());
                source.Task().Failure();  // it has been reported
            }
        };
        return {{std::move(run), [source] { source.Cancel(); }}, source.Task()};
    }
    void Add(std::function<void()> run, WorkItemPriority priority);
    void Work();

    mutable std::mutex lock_;
    std::condition_variable wake_, gone_;
    std::array<std::deque<std::function<void()>>, 5> queues_;
    size_t queued_ = 0;
    Settings settings_;
    int threads_ = 0, idle_ = 0;
    bool ending_ = false;
};

// Items that belong together and are waited for, held back or dropped together.
class WorkItemsGroup : public std::enable_shared_from_this<WorkItemsGroup> {
public:
    template <class F, class T = std::invoke_result_t<F>>
    engine::Task<T> QueueWorkItem(F work) {
        auto [item, task] = pool_.Wrap(std::move(work));
        Add(std::move(item));
        return task;
    }
    void Start();   // a suspended group
    void Cancel();  // items that have not begun are dropped; their tasks read as cancelled
    bool IsIdle() const;
    void WaitForIdle() const;

    // Called on the thread that ended the last item, also when items failed. None takes the listener away.
    void SetOnIdle(std::function<void()> listener);

    WorkItemsGroup(WorkItemPool& pool, int concurrency, bool suspended, WorkItemPriority priority)
        : pool_(pool), concurrency_(concurrency), suspended_(suspended), priority_(priority) {}

private:
    void Add(WorkItemPool::Item item);
    void Feed();
    void End();

    WorkItemPool& pool_;
    mutable std::mutex lock_;
    mutable std::condition_variable idle_;
    std::deque<WorkItemPool::Item> waiting_;
    std::function<void()> onIdle_;
    int concurrency_, running_ = 0;
    bool suspended_;
    WorkItemPriority priority_;
};

}  // namespace Kovrel::Threading
