/*
 * Keeps two queues of tasks that any thread may fill and that the main thread works off in turns,
 * the super queue before the main one. A task moves between three lists of its queue: ready,
 * running and waiting. Each turn takes tasks from the front, runs some steps and puts them at the
 * back, among the waiting or out. At the end of a turn the waits that are over go back to the
 * ready list. Each queue guards its lists with its own lock; another lock guards the current
 * dispatcher.
 */
#include "core/UIThreadDispatcher.h"

#include <algorithm>
#include <chrono>

#include "core/TimeoutDetector.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/run/Threads.h"

using namespace engine;

namespace Kovrel::Threading {

namespace {
std::mutex instanceLock;
std::shared_ptr<UIThreadDispatcher> instance;

// Indexes into queues_.
enum { Main, Super };
}  // namespace

UIThreadDispatcher::TaskItem::TaskItem(Routine steps, CallSite from) : steps_(std::move(steps)), from_(from) {}
UIThreadDispatcher::TaskItem::TaskItem(std::function<void()> action, CallSite from)
    : action_(std::move(action)), from_(from) {}

// Runs one step; false when the task has ended.
bool UIThreadDispatcher::TaskItem::Advance() {
    auto watch = Diagnostics::TimeoutDetector::Start(
        "UIDispatcher", [this] { return CallStack(); }, 2500, false);
    // The action is moved out first, so it runs once and what it captured is freed when this step
    // ends, even by an exception.
    if (auto action = std::exchange(action_, nullptr)) {
        action();
        return false;
    }
    return steps_.Advance();
}

bool UIThreadDispatcher::TaskItem::Ready(int currentFrame, float elapsedSeconds) {
    const Step& step = steps_.Current();
    // Waits without an instruction last until the frame number changes. A task that stops in frame
    // 10 is still held at the end of that turn, is released at the end of turn 11 and can run in
    // 12.
    if (step.kind != Step::Kind::Instruction) return frame_ != currentFrame;
    if (dynamic_cast<const ContinueAfterSeconds*>(step.instruction.get())) {
        // Each turn takes off one frame's time, the turn in which the wait began included: 2
        // seconds at 0.5 a frame are over at the fourth check.
        waitSeconds_ -= elapsedSeconds;
        return waitSeconds_ <= 0;
    }
    return step.instruction->IsDone();
}

void UIThreadDispatcher::DispatchQueue::Move(TaskItem& task, List& from, List& to, TaskItem::Place place) {
    // Splicing moves the node itself, so node_ stays valid in the new list. The caller holds the
    // lock, and `from` must be the list that has the task now.
    to.splice(to.end(), from, task.node_);
    task.place_ = place;
}

UIThreadDispatcher::TaskNode UIThreadDispatcher::DispatchQueue::Enqueue(std::shared_ptr<TaskItem> task) {
    std::lock_guard hold(lock_);
    // A task that already has a place isn't added twice. A finished one has none, so it can be
    // handed over again with its flags cleared.
    if (task->place_ == TaskItem::Place::None) {
        task->started_ = task->finished_ = task->removed_ = false;
        task->node_ = taskQueue_.insert(taskQueue_.end(), task);
        task->place_ = TaskItem::Place::Tasks;
    }
    return {shared_from_this(), std::move(task)};
}

bool UIThreadDispatcher::DispatchQueue::Remove(TaskItem& task) {
    List dropped;  // what the task held goes after the lock
    std::lock_guard hold(lock_);
    task.removed_ = true;
    // A running task is only flagged: Run sees the flag before the next step and takes it out
    // itself. A finished task gives true as well.
    if (task.place_ == TaskItem::Place::Running || task.finished_) return true;
    if (task.place_ == TaskItem::Place::None) return false;
    Move(task, task.place_ == TaskItem::Place::Tasks ? taskQueue_ : waitQueue_, dropped, TaskItem::Place::None);
    task.finished_ = true;
    return true;
}

bool UIThreadDispatcher::DispatchQueue::Run() {
    std::shared_ptr<TaskItem> task;
    {
        std::lock_guard hold(lock_);
        if (taskQueue_.empty()) return false;
        task = taskQueue_.front();
        // Without a time limit this check is what ends the frame's loop: a task that went to the
        // back comes round again in the same frame and stops it.
        if (!owner_->UseDispatchThreshold && task->frame_ == owner_->CurrentFrame) return false;
        Move(*task, taskQueue_, running_, TaskItem::Place::Running);
        task->frame_ = owner_->CurrentFrame;
    }
    task->started_ = true;

    // With 5, a task gets up to five steps before the next one has its turn; 0 and 1 both give one
    // step.
    int steps = task->YieldSliceCount;
    bool ended = false, waits = false, ranStep = false;
    std::exception_ptr error;
    try {
        while (!task->removed_ && !waits && !ended) {
            if (!task->Advance()) {
                ended = true;
                break;
            }
            ranStep = true;
            const Step& step = task->steps_.Current();
            waits = step.kind == Step::Kind::EndOfFrame || step.kind == Step::Kind::Seconds ||
                    step.kind == Step::Kind::Instruction;
            // The instruction may be null for other kinds of step; the cast then gives null too.
            if (auto* timed = dynamic_cast<const ContinueAfterSeconds*>(step.instruction.get())) {
                task->waitSeconds_ = timed->Seconds;
            }
            if (!waits && --steps < 1) break;
        }
    } catch (...) {
        error = std::current_exception();
    }

    bool dropped = false;
    {
        // Declared before the lock, so it is emptied after the unlock: destroying a task can run
        // code that uses this queue.
        List gone;
        std::lock_guard hold(lock_);
        // An error counts even if the task was removed meanwhile, so it is still reported.
        dropped = !error && task->removed_;
        if (error || dropped || ended) {
            task->finished_ = true;
            Move(*task, running_, gone, TaskItem::Place::None);
        } else if (waits) {
            Move(*task, running_, waitQueue_, TaskItem::Place::Waiting);
        } else {
            // To the back, so that long routines take turns with the others.
            Move(*task, running_, taskQueue_, TaskItem::Place::Tasks);
        }
    }
    // Listeners are called after the unlock and may hand over or remove tasks. A dropped task
    // raises neither event.
    if (error) {
        owner_->OnDispatchFailed(error);
        task->Failed(*task, error);
    } else if (ended && !dropped) {
        task->Completed(*task);
    }
    return !dropped || ranStep;
}

void UIThreadDispatcher::DispatchQueue::ResetWaitStatus() {
    std::lock_guard hold(lock_);
    for (auto next = waitQueue_.begin(); next != waitQueue_.end();) {
        // Steps on before the move, since the spliced node would lead the loop into the other
        // list. Ready is asked under the lock, so an instruction's IsDone must not call into this
        // queue.
        TaskItem& task = **next++;
        if (task.Ready(owner_->CurrentFrame, owner_->ElapsedSecondsSinceLastFrame)) {
            Move(task, waitQueue_, taskQueue_, TaskItem::Place::Tasks);
        }
    }
}

int UIThreadDispatcher::DispatchQueue::ActiveCount() const {
    std::lock_guard hold(lock_);
    // The running task isn't counted, so a task that asks doesn't see itself.
    return int(taskQueue_.size() + waitQueue_.size());
}

// `text` is called under the lock and must not use the queue.
std::string UIThreadDispatcher::DispatchQueue::Dump(std::string (*text)(const TaskItem&)) const {
    std::lock_guard hold(lock_);
    std::string all;
    int index = 0;
    for (auto& task : taskQueue_) all += Format("TaskQueue[{0}]: {1}\n", index++, text(*task));
    index = 0;
    for (auto& task : waitQueue_) all += Format("WaitQueue[{0}]: {1}\n", index++, text(*task));
    return all;
}
std::string UIThreadDispatcher::DispatchQueue::DumpTaskStacks() const {
    return Dump([](const TaskItem& task) { return task.CallStack(); });
}
std::string UIThreadDispatcher::DispatchQueue::DumpTaskNodes() const {
    return Dump([](const TaskItem& task) {
        // Room for the 16 hex digits of a 64-bit address and the closing zero.
        char text[20];
        snprintf(text, sizeof text, "%zX", reinterpret_cast<size_t>(&task));
        return std::string(text);
    });
}

UIThreadDispatcher::UIThreadDispatcher() {
    for (auto& queue : queues_) queue = std::make_shared<DispatchQueue>(*this);
}

bool UIThreadDispatcher::Run() {
    auto start = std::chrono::steady_clock::now();
    auto overTime = [&] {
        return UseDispatchThreshold &&
               std::chrono::duration<float>(std::chrono::steady_clock::now() - start).count() > DispatchThreshold;
    };
    bool ran = false, stop = false;
    for (int queue : {Super, Main}) {
        do {
            ran = queues_[queue]->Run();
            // The time is checked between tasks, never inside one. With a limit of 0.05 and tasks
            // of 0.02 seconds, the third ends the turn at 0.06. If the super queue uses up the
            // time, the main queue isn't visited.
            stop = overTime();
        } while (ran && !stop);
        if (stop) break;
    }
    // Done even when the time is over, or the waits in seconds would miss this frame's share.
    for (int queue : {Super, Main}) queues_[queue]->ResetWaitStatus();
    return ran;
}

bool UIThreadDispatcher::RunOnce() {
    queues_[Super]->Run();
    bool ran = queues_[Main]->Run();
    for (int queue : {Super, Main}) queues_[queue]->ResetWaitStatus();
    return ran;
}

void UIThreadDispatcher::OnDispatchFailed(std::exception_ptr error) {
    Log::Exception(error);
    ExceptionCatchedWhileRun(error);
}

int UIThreadDispatcher::GetMainQueueActiveCount() const {
    return queues_[Main]->ActiveCount();
}
int UIThreadDispatcher::GetSuperQueueActiveCount() const {
    return queues_[Super]->ActiveCount();
}
std::string UIThreadDispatcher::DumpTaskStacks() const {
    return queues_[Super]->DumpTaskStacks() + queues_[Main]->DumpTaskStacks();
}

std::string UIThreadDispatcher::DumpTaskNodes() const {
    return queues_[Super]->DumpTaskNodes() + queues_[Main]->DumpTaskNodes();
}

std::shared_ptr<UIThreadDispatcher> UIThreadDispatcher::Instance() {
    std::lock_guard hold(instanceLock);
    if (!instance) instance = std::make_shared<UIThreadDispatcher>();
    return instance;
}
bool UIThreadDispatcher::Instantiated() {
    std::lock_guard hold(instanceLock);
    return instance != nullptr;
}
void UIThreadDispatcher::Instantiate() {
    auto made = std::make_shared<UIThreadDispatcher>();
    std::lock_guard hold(instanceLock);
    // The old dispatcher goes with `made`, after the unlock: its tasks may hold objects whose
    // destructors call Instance, which takes the same lock. Reset relies on this order too.
    instance.swap(made);
}
void UIThreadDispatcher::Reset() {
    std::shared_ptr<UIThreadDispatcher> gone;
    std::lock_guard hold(instanceLock);
    instance.swap(gone);
}

std::shared_ptr<UIThreadDispatcher::TaskItem> UIThreadDispatcher::CreateFromAction(std::function<void()> action,
                                                                                   CallSite from) {
    auto task = std::make_shared<TaskItem>(std::move(action), from);
    task->YieldSliceCount = Instance()->YieldSliceCount;
    return task;
}

// Hands the task to one of the queues, with the steps per turn that hold now.
UIThreadDispatcher::TaskNode UIThreadDispatcher::Give(std::shared_ptr<TaskItem> task, int queue, bool fresh) {
    auto dispatcher = Instance();
    // A task made beforehand keeps its own count, which the caller may have set.
    if (fresh) task->YieldSliceCount = dispatcher->YieldSliceCount;
    return dispatcher->queues_[queue]->Enqueue(std::move(task));
}

UIThreadDispatcher::TaskNode UIThreadDispatcher::EnqueueOnMainThread(std::function<void()> action, CallSite from) {
    return Give(std::make_shared<TaskItem>(std::move(action), from), Main, true);
}
UIThreadDispatcher::TaskNode UIThreadDispatcher::EnqueueOnMainThread(Routine steps, CallSite from) {
    return Give(std::make_shared<TaskItem>(std::move(steps), from), Main, true);
}
UIThreadDispatcher::TaskNode UIThreadDispatcher::EnqueueOnMainThread(std::shared_ptr<TaskItem> task) {
    return Give(std::move(task), Main, false);
}
UIThreadDispatcher::TaskNode UIThreadDispatcher::ExecuteOnMainThread(std::function<void()> action, CallSite from) {
    return Give(std::make_shared<TaskItem>(std::move(action), from), Super, true);
}
UIThreadDispatcher::TaskNode UIThreadDispatcher::ExecuteOnMainThread(Routine steps, CallSite from) {
    return Give(std::make_shared<TaskItem>(std::move(steps), from), Super, true);
}
UIThreadDispatcher::TaskNode UIThreadDispatcher::ExecuteOnMainThread(std::shared_ptr<TaskItem> task) {
    return Give(std::move(task), Super, false);
}
void UIThreadDispatcher::InvokeOrEnqueueOnMainThread(std::function<void()> action, CallSite from) {
    if (IsMainThread()) {
        // Runs ahead of all queued tasks, and an exception reaches the caller instead of the
        // Failed event.
        action();
    } else {
        EnqueueOnMainThread(std::move(action), from);
    }
}

bool UIThreadDispatcher::RemoveTaskFromMainThread(const TaskNode& node) {
    // Works through the node's own queue, so it also reaches tasks of a dispatcher that has been
    // replaced.
    return node.Queue && node.Task && node.Queue->Remove(*node.Task);
}
bool UIThreadDispatcher::RemoveTasksFromMainThread(const std::vector<TaskNode>& nodes) {
    auto dispatcher = Instance();
    bool any = false;
    for (int queue : {Super, Main}) {
        for (const TaskNode& node : nodes) {
            // Nodes from an earlier dispatcher are passed over.
            if (node.Queue == dispatcher->queues_[queue] && RemoveTaskFromMainThread(node)) any = true;
        }
    }
    return any;
}
bool UIThreadDispatcher::IsMainThread() {
    // Asks the engine, not ThreadService, which keeps a main thread of its own.
    return engine::IsMainThread();
}

}  // namespace Kovrel::Threading
