// Work whose result comes later.
//
//   Task<Picture> task = Run([path] { return Decode(path); });         // on the pool
//   auto picture = co_await task;                                      // inside a Routine: result or exception here
//   task.ThenOnMain([](const Task<Picture>& done) { ... });            // later, on the main thread
//   task.Then(...)                                                     // on whichever thread ended it, or on the pool
//
// Start the task before it is awaited, as above: GCC 12 destroys what a lambda inside co_await has captured twice.
// A task that failed and that nobody looked at reaches the log, or the listener of Tasks::SetUnobservedFailure.
#pragma once

#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "engine/base/Action.h"
#include "engine/base/Errors.h"
#include "engine/run/Routine.h"
#include "engine/run/Threads.h"

namespace engine {

enum class TaskState { Running, Completed, Faulted, Cancelled };

struct CancelledError : Error {
    CancelledError() : Error("A task was canceled.") {}
};

class Tasks {
public:
    // The exception of a failed task that nobody looked at; raised on the main thread. A listener that returns true has
    // observed it, and the log is spared.
    static void SetUnobservedFailure(std::function<bool(std::exception_ptr)> listener);
    static void ReportUnobserved(std::exception_ptr error);
};

namespace detail {
struct Nothing {};
template <class T>
using Stored = std::conditional_t<std::is_void_v<T>, Nothing, T>;

template <class T>
struct TaskData : Instruction {
    mutable std::mutex lock;
    std::condition_variable ended;
    TaskState state = TaskState::Running;
    std::optional<Stored<T>> value;
    std::exception_ptr error;
    bool observed = false;
    std::vector<std::function<void()>> next;

    ~TaskData() override {
        if (state == TaskState::Faulted && !observed) Tasks::ReportUnobserved(error);
    }
    bool IsDone() const override {
        std::lock_guard hold(lock);
        return state != TaskState::Running;
    }
    bool End(TaskState how, std::optional<Stored<T>> result, std::exception_ptr failure) {
        std::vector<std::function<void()>> now;
        {
            std::lock_guard hold(lock);
            if (state != TaskState::Running) return false;
            value = std::move(result);
            error = std::move(failure);
            state = how;
            now.swap(next);
        }
        ended.notify_all();
        for (auto& call : now) call();
        return true;
    }
    void WhenEnded(std::function<void()> call) {
        {
            std::lock_guard hold(lock);
            if (state == TaskState::Running) {
                next.push_back(std::move(call));
                return;
            }
        }
        call();
    }
};
}  // namespace detail

template <class T = void>
class Task {
public:
    Task() = default;
    explicit Task(std::shared_ptr<detail::TaskData<T>> data) : data_(std::move(data)) {}

    TaskState State() const {
        std::lock_guard hold(data_->lock);
        return data_->state;
    }
    bool IsDone() const { return data_->IsDone(); }
    bool Succeeded() const { return State() == TaskState::Completed; }
    bool Failed() const { return State() == TaskState::Faulted; }
    explicit operator bool() const { return data_ != nullptr; }

    // The result of an ended task, or its exception; CancelledError for a cancelled one.
    decltype(auto) Result() const {
        std::lock_guard hold(data_->lock);
        data_->observed = true;
        if (data_->state == TaskState::Running) throw InvalidOperationError("The task is still running.");
        if (data_->state == TaskState::Cancelled) throw CancelledError();
        if (data_->error) std::rethrow_exception(data_->error);
        if constexpr (!std::is_void_v<T>) return static_cast<const T&>(*data_->value);
    }
    std::exception_ptr Failure() const {
        std::lock_guard hold(data_->lock);
        data_->observed = true;
        return data_->error;
    }
    // For tools and tests; the main thread of the game never waits.
    const Task& Wait() const {
        std::unique_lock hold(data_->lock);
        data_->ended.wait(hold, [this] { return data_->state != TaskState::Running; });
        return *this;
    }

    void Then(std::function<void(const Task&)> call) const {
        data_->WhenEnded([task = *this, call = std::move(call)] { RunOnPool([task, call] { call(task); }); });
    }
    void ThenOnMain(std::function<void(const Task&)> call) const {
        data_->WhenEnded([task = *this, call = std::move(call)] { PostToMain([task, call] { call(task); }); });
    }
    std::shared_ptr<Instruction> AsInstruction() const { return data_; }

private:
    std::shared_ptr<detail::TaskData<T>> data_;
};

// The other end of a task, for whoever completes it from outside.
template <class T = void>
class TaskSource {
public:
    TaskSource() : data_(std::make_shared<detail::TaskData<T>>()) {}
    engine::Task<T> Task() const { return engine::Task<T>(data_); }
    // Each returns false when the task has ended already.
    bool Complete(detail::Stored<T> value = {}) const {
        return data_->End(TaskState::Completed, std::move(value), nullptr);
    }
    bool Fail(std::exception_ptr error) const { return data_->End(TaskState::Faulted, std::nullopt, std::move(error)); }
    template <class E>
    bool Fail(const E& error) const {
        return Fail(std::make_exception_ptr(error));
    }
    bool Cancel() const { return data_->End(TaskState::Cancelled, std::nullopt, nullptr); }

private:
    std::shared_ptr<detail::TaskData<T>> data_;
};

template <class F, class T = std::invoke_result_t<F>>
Task<T> Run(F work) {
    TaskSource<T> source;
    RunOnPool([source, work = std::move(work)]() mutable {
        try {
            if constexpr (std::is_void_v<T>) {
                work();
                source.Complete();
            } else {
                source.Complete(work());
            }
        } catch (const CancelledError&) {
            source.Cancel();
        } catch (...) {
            source.Fail(std::current_exception());
        }
    });
    return source.Task();
}

// co_await of a task inside a routine.
template <class T>
struct Awaited<Task<T>> {
    Awaited(Task<T> awaited, Routine::promise_type& routine) : task(std::move(awaited)), promise(routine) {}
    Task<T> task;
    Routine::promise_type& promise;
    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<>) { promise.current = Until(task.AsInstruction()); }
    T await_resume() const { return task.Result(); }
};

}  // namespace engine
