/*
 * Runs a thread per active detector that sleeps until the time is over, then logs the context and
 * calls the handler. Start makes that thread only when forceEnable is set; otherwise the detector
 * is empty, its calls do nothing and Counter gives 0. Reset and Stop talk to the thread through
 * flags under one lock.
 */
#include "core/TimeoutDetector.h"

#include <condition_variable>

#include "engine/base/Common.h"
#include "engine/base/DateTime.h"
#include "engine/base/Log.h"

namespace Kovrel::Diagnostics {

struct TimeoutDetector::Timer {
    std::string name;
    Text context;
    std::chrono::milliseconds timeout;
    bool repeat;
    std::function<void()> handler;

    std::mutex lock;
    std::condition_variable changed;
    bool running = true, ending = false;
    int restarts = 0;
    std::atomic<int> counter = 0;
    // Must stay the last member: the thread starts during construction, and Watch uses the members
    // above, which have to be ready by then.
    std::thread thread{[this] { Watch(); }};

    ~Timer() {
        {
            std::lock_guard hold(lock);
            ending = true;
        }
        changed.notify_all();
        thread.join();
    }
    void Set(bool run) {
        {
            std::lock_guard hold(lock);
            running = run;
            // A changed count cuts the current wait short, so a Reset while running starts the
            // full time again.
            ++restarts;
        }
        changed.notify_all();
    }
    void Watch() {
        std::unique_lock hold(lock);
        while (!ending) {
            if (!running) {
                changed.wait(hold, [this] { return ending || running; });
                continue;
            }
            int now = restarts;
            // True means stopped, reset or ending, not expired: look at the flags again.
            if (changed.wait_for(hold, timeout, [&] { return ending || restarts != now; })) continue;
            // Without repeat the thread now sleeps until the next Reset.
            running = repeat;
            // The context and the handler run unlocked, so the handler may call Stop or Reset.
            hold.unlock();
            std::string mark = name + "[" + std::to_string(++counter) + "]";
            engine::Log::Line(mark + ":The Elapsed event was raised at " +
                              engine::DateTime::Now().Format("HH:mm:ss.fff"));
            engine::Log::Line(mark + ":Context:" + (context ? context() : ""));
            if (handler) engine::Guarded(handler);
            hold.lock();
        }
    }
};

TimeoutDetector TimeoutDetector::Start(const char* eventName, Text context, int timeoutMs, bool repeat,
                                       std::function<void()> handler, bool forceEnable) {
    TimeoutDetector detector;
    if (forceEnable) {
        detector.timer_.reset(
            new Timer{eventName, std::move(context), std::chrono::milliseconds(timeoutMs), repeat, std::move(handler)});
    }
    return detector;
}
// Defined here, where Timer is complete, as unique_ptr needs it to delete one.
TimeoutDetector::TimeoutDetector(TimeoutDetector&&) noexcept = default;
TimeoutDetector::~TimeoutDetector() = default;

void TimeoutDetector::Reset() {
    if (!timer_) return;
    timer_->counter = 0;
    timer_->Set(true);
}
void TimeoutDetector::Stop() {
    if (timer_) timer_->Set(false);
}
int TimeoutDetector::Counter() const {
    return timer_ ? timer_->counter.load() : 0;
}

}  // namespace Kovrel::Diagnostics
