// Work for the main thread, from any thread: what touches scene objects, screens or the profile goes through here.
//
//   UIThreadDispatcher::EnqueueOnMainThread([id] { ... });       in a later turn, in the order of asking
//   UIThreadDispatcher::ExecuteOnMainThread(FillList(model));    before all of the others; a routine in steps
//
// Once a frame the tasks run until the frame's time is used up, so that long work is spread over frames. A task may
// also wait: for the end of a frame, a download, another task or some seconds (ContinueAfterSeconds).
#pragma once

#include <array>
#include <atomic>
#include <functional>
#include <list>
#include <memory>
#include <mutex>
#include <vector>

#include "core/CallSite.h"
#include "engine/base/Action.h"
#include "engine/run/Routine.h"

namespace Kovrel::Threading {

// co_await ContinueAfterSeconds(2) inside a dispatcher task: the one wait that goes by the clock.
struct ContinueAfterSeconds : engine::Instruction {
    explicit ContinueAfterSeconds(float seconds) : Seconds(seconds) {}
    float Seconds;
};

class UIThreadDispatcher {
public:
    class DispatchQueue;

    class TaskItem {
    public:
        explicit TaskItem(engine::Routine steps, CallSite from = {});
        explicit TaskItem(std::function<void()> action, CallSite from = {});

        engine::Event<TaskItem&> Completed;
        engine::Event<TaskItem&, std::exception_ptr> Failed;  // a step threw; the task is over
        int YieldSliceCount = 0;                              // steps in one turn

        bool IsStarted() const { return started_; }
        bool IsFinished() const { return finished_; }
        std::string CallStack() const { return from_.Text(); }

    private:
        friend class DispatchQueue;
        enum class Place { None, Tasks, Waiting, Running };
        bool Advance();
        bool Ready(int currentFrame, float elapsedSeconds);

        std::function<void()> action_;
        engine::Routine steps_;
        CallSite from_;
        int frame_ = 0;
        float waitSeconds_ = 0;
        std::atomic<bool> started_ = false, finished_ = false, removed_ = false;
        Place place_ = Place::None;
        std::list<std::shared_ptr<TaskItem>>::iterator node_;
    };

    // Names a task that was handed over, to take it back.
    struct TaskNode {
        std::shared_ptr<DispatchQueue> Queue;
        std::shared_ptr<TaskItem> Task;
    };

    // To the main queue.
    static TaskNode EnqueueOnMainThread(std::function<void()> action, CallSite from = {});
    static TaskNode EnqueueOnMainThread(engine::Routine steps, CallSite from = {});
    static TaskNode EnqueueOnMainThread(std::shared_ptr<TaskItem> task);
    // To the super queue, which goes first.
    static TaskNode ExecuteOnMainThread(std::function<void()> action, CallSite from = {});
    static TaskNode ExecuteOnMainThread(engine::Routine steps, CallSite from = {});
    static TaskNode ExecuteOnMainThread(std::shared_ptr<TaskItem> task);
    // Inside the call when it comes from the main thread.
    static void InvokeOrEnqueueOnMainThread(std::function<void()> action, CallSite from = {});
    // A running task ends after its current step. False when the task is in no list any more.
    static bool RemoveTaskFromMainThread(const TaskNode& node);
    static bool RemoveTasksFromMainThread(const std::vector<TaskNode>& nodes);
    static std::shared_ptr<TaskItem> CreateFromAction(std::function<void()> action, CallSite from = {});
    static bool IsMainThread();

    // Work that arrives before there is a dispatcher makes one; the scene's runner then takes it over.
    static std::shared_ptr<UIThreadDispatcher> Instance();
    static bool Instantiated();
    static void Instantiate();
    static void Reset();

    UIThreadDispatcher();

    bool UseDispatchThreshold = true;
    float DispatchThreshold = 0.05f;  // seconds of a frame
    int CurrentFrame = 0;
    float ElapsedSecondsSinceLastFrame = 0;
    std::atomic<int> YieldSliceCount = 0;  // for new tasks
    engine::Event<std::exception_ptr> ExceptionCatchedWhileRun;

    // One frame's turn; returns whether the last visit of a queue ran a task.
    bool Run();
    // One task of each queue at most.
    bool RunOnce();

    int GetActiveCount() const { return GetMainQueueActiveCount() + GetSuperQueueActiveCount(); }
    int GetMainQueueActiveCount() const;
    int GetSuperQueueActiveCount() const;
    std::string DumpTaskStacks() const;  // whose tasks wait
    std::string DumpTaskNodes() const;   // which ones, to tell them apart

    // Tasks in their order, ready ones and waiting ones. The lock is never held while a task runs: a task may log or
    // wait for a thread that is handing over work itself.
    class DispatchQueue : public std::enable_shared_from_this<DispatchQueue> {
    public:
        explicit DispatchQueue(UIThreadDispatcher& owner) : owner_(&owner) {}
        TaskNode Enqueue(std::shared_ptr<TaskItem> task);
        bool Remove(TaskItem& task);
        bool Run();
        void ResetWaitStatus();
        int ActiveCount() const;
        std::string DumpTaskStacks() const;
        std::string DumpTaskNodes() const;

    private:
        std::string Dump(std::string (*text)(const TaskItem&)) const;
        using List = std::list<std::shared_ptr<TaskItem>>;
        void Move(TaskItem& task, List& from, List& to, TaskItem::Place place);

        UIThreadDispatcher* owner_;  // outlives its turns, the only users
        mutable std::mutex lock_;
        List taskQueue_, waitQueue_, running_;
    };

private:
    static TaskNode Give(std::shared_ptr<TaskItem> task, int queue, bool fresh);
    void OnDispatchFailed(std::exception_ptr error);

    std::array<std::shared_ptr<DispatchQueue>, 2> queues_;  // main, super
};

}  // namespace Kovrel::Threading

template <>
struct engine::Awaited<Kovrel::Threading::ContinueAfterSeconds> {
    Awaited(Kovrel::Threading::ContinueAfterSeconds wait, engine::Routine::promise_type& routine)
        : seconds(wait.Seconds), promise(routine) {}
    float seconds;
    engine::Routine::promise_type& promise;
    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<>) {
        promise.current = Until(std::make_shared<Kovrel::Threading::ContinueAfterSeconds>(seconds));
    }
    void await_resume() const {}
};

using Kovrel::Threading::ContinueAfterSeconds;
using Kovrel::Threading::UIThreadDispatcher;
