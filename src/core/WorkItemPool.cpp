/*
 * Runs queued functions on detached low-priority threads that start on demand and leave when idle
 * too long. One lock guards the pool's queues and counts, and Work lets it go while an item runs.
 * A group keeps its own waiting list: Feed passes items to the pool, and each that finishes calls
 * End, which frees its place and feeds the next. Feed takes the pool's lock while holding the
 * group's, so nothing may take them in reverse.
 */
#include "core/WorkItemPool.h"

#include <sys/resource.h>
#include <sys/syscall.h>
#include <unistd.h>

#include "engine/base/Log.h"

namespace Kovrel::Threading {

WorkItemPool::WorkItemPool(Settings settings) : settings_(settings) {}

WorkItemPool::~WorkItemPool() {
    std::unique_lock hold(lock_);
    ending_ = true;
    wake_.notify_all();
    // The threads are detached, so the count reaching zero is what tells that none uses the pool
    // any more. Queued items still run before that.
    gone_.wait(hold, [this] { return threads_ == 0; });
}

void WorkItemPool::Add(std::function<void()> run, WorkItemPriority priority) {
    std::lock_guard hold(lock_);
    // The first one goes last: what the work holds is still to be freed.
    queues_[size_t(priority)].push_back([awaited = engine::BackgroundWork(), run = std::move(run)] { run(); });
    ++queued_;
    // A thread counts as idle until it has really woken, so idle_ is compared with all unclaimed
    // items: with 2 idle threads, a third item starts a new one.
    if (idle_ >= int(queued_)) {
        wake_.notify_one();
    } else if (threads_ < settings_.maxThreads) {
        ++threads_;
        std::thread([this] { Work(); }).detach();
    }
}

void WorkItemPool::Work() {
    // Far below the threads that draw and play sound, but never starved by other programs.
    setpriority(PRIO_PROCESS, id_t(syscall(SYS_gettid)), 10);
    std::unique_lock hold(lock_);
    while (true) {
        ++idle_;
        bool called = wake_.wait_for(hold, settings_.idleTimeout,
                                     [this] { return ending_ || queued_ > 0 || threads_ > settings_.maxThreads; });
        --idle_;
        if (queued_ == 0 || threads_ > settings_.maxThreads) {
            // With minThreads 1, three idle threads shrink to one: each that times out leaves
            // while more than one is left, and the last waits again.
            if (ending_ || threads_ > settings_.maxThreads || (!called && threads_ > settings_.minThreads)) break;
            continue;
        }
        // Priorities index the queues, so searching from the back finds Highest (4) before Lowest
        // (0). queued_ above zero guarantees a hit.
        auto queue = std::find_if(queues_.rbegin(), queues_.rend(), [](auto& one) { return !one.empty(); });
        auto run = std::move(queue->front());
        queue->pop_front();
        --queued_;
        hold.unlock();
        run();
        // Freed before locking again: what the item captured may call into the pool as it is
        // destroyed, and would deadlock.
        run = nullptr;
        hold.lock();
    }
    --threads_;
    // Called under the lock, so the destructor can't free gone_ before this returns.
    gone_.notify_all();
}

int WorkItemPool::MinThreads() const {
    std::lock_guard hold(lock_);
    return settings_.minThreads;
}
int WorkItemPool::MaxThreads() const {
    std::lock_guard hold(lock_);
    return settings_.maxThreads;
}
void WorkItemPool::SetThreads(int min, int max) {
    std::lock_guard hold(lock_);
    settings_.maxThreads = std::max(max, 1);
    settings_.minThreads = std::clamp(min, 0, settings_.maxThreads);
    for (; threads_ < settings_.maxThreads && threads_ - idle_ < int(queued_); ++threads_) {
        std::thread([this] { Work(); }).detach();
    }
    wake_.notify_all();
}
int WorkItemPool::InUseThreads() const {
    std::lock_guard hold(lock_);
    return threads_ - idle_;
}

std::shared_ptr<WorkItemsGroup> WorkItemPool::CreateWorkItemsGroup(int concurrency, bool startSuspended,
                                                                   WorkItemPriority priority) {
    return std::make_shared<WorkItemsGroup>(*this, concurrency, startSuspended, priority);
}

void WorkItemsGroup::Add(WorkItemPool::Item item) {
    std::lock_guard hold(lock_);
    waiting_.push_back(std::move(item));
    Feed();
}

// Hands waiting items to the pool as far as the group allows.
void WorkItemsGroup::Feed() {
    while (!suspended_ && !waiting_.empty() && running_ < concurrency_) {
        ++running_;
        // The captured self keeps the group alive until End has run.
        pool_.Add(
            [self = shared_from_this(), run = std::move(waiting_.front().run)] {
                run();
                self->End();
            },
            priority_);
        waiting_.pop_front();
    }
}

void WorkItemsGroup::End() {
    std::function<void()> listener;
    {
        std::lock_guard hold(lock_);
        --running_;
        Feed();
        if (running_ > 0 || !waiting_.empty()) return;
        // Copied here and called without the lock, so the listener may queue items or replace
        // itself.
        listener = onIdle_;
    }
    idle_.notify_all();
    if (listener) engine::Guarded(listener);
}

void WorkItemsGroup::Start() {
    std::lock_guard hold(lock_);
    suspended_ = false;
    Feed();
}
void WorkItemsGroup::Cancel() {
    std::deque<WorkItemPool::Item> dropped;
    {
        std::lock_guard hold(lock_);
        // Swapped out so that the cancel functions run without the lock.
        dropped.swap(waiting_);
    }
    idle_.notify_all();
    for (auto& item : dropped) item.cancel();
}
bool WorkItemsGroup::IsIdle() const {
    std::lock_guard hold(lock_);
    return running_ == 0 && waiting_.empty();
}
void WorkItemsGroup::WaitForIdle() const {
    std::unique_lock hold(lock_);
    idle_.wait(hold, [this] { return running_ == 0 && waiting_.empty(); });
}
void WorkItemsGroup::SetOnIdle(std::function<void()> listener) {
    std::lock_guard hold(lock_);
    onIdle_ = std::move(listener);
}

}  // namespace Kovrel::Threading
