/*
 * Moves work between threads: RunOnPool hands it to a few workers that share one queue, and
 * PostToMain collects calls for the next RunPosted. Each pool job also carries a BackgroundWork,
 * whose live instances are counted, so WaitForBackground can tell whether something is still
 * pending. The queue and the posted list have a lock each, and neither is held while work runs.
 */
#include "engine/run/Threads.h"

#include <condition_variable>

#include "engine/base/Common.h"
#include "engine/base/Log.h"

namespace engine {

static std::atomic<std::thread::id> mainThread{};

// Asking can also decide: while no id is stored, the caller's own is put in and the answer is
// true. A failed exchange loads the stored id into `none` for the second test.
bool IsMainThread() {
    std::thread::id none{}, self = std::this_thread::get_id();
    return mainThread.compare_exchange_strong(none, self) || none == self;
}
void SetMainThread() {
    mainThread = std::this_thread::get_id();
}

namespace {

class Pool {
public:
    Pool() {
        // hardware_concurrency may return 0 when it can't tell; the bounds turn 0 into 2 and 16
        // into 8.
        unsigned count = std::clamp(std::thread::hardware_concurrency(), 2u, 8u);
        for (unsigned i = 0; i < count; ++i) threads_.emplace_back([this] { Work(); });
    }
    // Jobs already running are finished and joined, while queued ones are dropped unrun.
    ~Pool() {
        {
            std::lock_guard hold(lock_);
            ending_ = true;
        }
        wake_.notify_all();
        for (auto& thread : threads_) thread.join();
    }
    void Add(std::function<void()> work) {
        {
            std::lock_guard hold(lock_);
            if (ending_) return;
            queue_.push_back(std::move(work));
        }
        wake_.notify_one();
    }
    void WaitIdle() {
        std::unique_lock hold(lock_);
        idle_.wait(hold, [this] { return queue_.empty() && busy_ == 0; });
    }

private:
    void Work() {
        std::unique_lock hold(lock_);
        while (true) {
            wake_.wait(hold, [this] { return ending_ || !queue_.empty(); });
            if (ending_) return;
            auto work = std::move(queue_.front());
            queue_.pop_front();
            // Counted before the lock is let go, so WaitIdle can't take the pool for idle while
            // this job is in hand.
            ++busy_;
            hold.unlock();
            Guarded(work);
            work = nullptr;  // what it held goes before the pool counts as idle
            hold.lock();
            if (--busy_ == 0 && queue_.empty()) idle_.notify_all();
        }
    }

    std::mutex lock_;
    std::condition_variable wake_, idle_;
    std::deque<std::function<void()>> queue_;
    int busy_ = 0;
    bool ending_ = false;
    std::vector<std::thread> threads_;
};

Pool& ThePool() {
    static Pool pool;
    return pool;
}

std::mutex postedLock;
// Never freed: what goes with the process may still have something to say.
std::vector<std::function<void()>>& Posted() {
    static auto& posted = *new std::vector<std::function<void()>>;
    return posted;
}

}  // namespace

// The count rises here, in the caller, so a job that is still queued is awaited too.
void RunOnPool(std::function<void()> work) {
    // The first one goes last: what the work holds is still to be freed.
    ThePool().Add([busy = BackgroundWork(), work = std::move(work)] { work(); });
}
void WaitForPool() {
    ThePool().WaitIdle();
}

void PostToMain(std::function<void()> work) {
    std::lock_guard hold(postedLock);
    Posted().push_back(std::move(work));
}
void RunPosted() {
    std::vector<std::function<void()>> now;
    {
        std::lock_guard hold(postedLock);
        // Swapped out so that work may post again without blocking on the lock; such a post runs
        // at the next call.
        now.swap(Posted());
    }
    for (auto& work : now) Guarded(work);
}

static std::atomic<int> awaited = 0;

BackgroundWork::BackgroundWork() {
    ++awaited;
}
BackgroundWork::~BackgroundWork() {
    --awaited;
}
bool BackgroundWork::Any() {
    return awaited > 0;
}
void WaitForBackground(double seconds) {
    auto until = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
    // Polls on a clock that never goes backwards; with zero seconds or less it returns at once.
    while (BackgroundWork::Any() && std::chrono::steady_clock::now() < until) {
        std::this_thread::sleep_for(std::chrono::microseconds(500));
    }
}

}  // namespace engine
