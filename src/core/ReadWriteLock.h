// Many may read, or one may write. Between the two stands the upgradeable reader: one at a time, beside plain readers,
// and it may turn into the writer without letting go.
//
//   ReadWriteLockSlimExtensions::PerformUsingReadLock(lock, [&] { return table.size(); });
#pragma once

#include <condition_variable>
#include <mutex>
#include <thread>

#include "engine/base/Errors.h"

namespace Kovrel {

struct LockTimeoutException : engine::Error {
    LockTimeoutException() : Error("Timeout waiting for lock") {}
    using Error::Error;
};

}  // namespace Kovrel

namespace CoreExtensions {

class ReadWriteLock {
public:
    void EnterRead() {
        std::unique_lock hold(lock_);
        // A waiting writer waits for the upgradeable reader, who therefore must not wait for it.
        changed_.wait(
            hold, [this] { return !writing_ && (writersWaiting_ == 0 || upgradeable_ == std::this_thread::get_id()); });
        ++readers_;
    }
    void ExitRead() {
        Change([this] { --readers_; });
    }
    void EnterUpgradeableRead() {
        std::unique_lock hold(lock_);
        changed_.wait(hold, [this] { return !writing_ && upgradeable_ == std::thread::id(); });
        upgradeable_ = std::this_thread::get_id();
    }
    void ExitUpgradeableRead() {
        Change([this] { upgradeable_ = {}; });
    }
    void EnterWrite() {
        std::unique_lock hold(lock_);
        ++writersWaiting_;
        changed_.wait(hold, [this] {
            return !writing_ && readers_ == 0 &&
                   (upgradeable_ == std::thread::id() || upgradeable_ == std::this_thread::get_id());
        });
        --writersWaiting_;
        writing_ = true;
    }
    void ExitWrite() {
        Change([this] { writing_ = false; });
    }
    bool WriterWaits() {
        std::lock_guard hold(lock_);
        return writersWaiting_ > 0;
    }

private:
    template <class F>
    void Change(F&& change) {
        {
            std::lock_guard hold(lock_);
            change();
        }
        changed_.notify_all();
    }
    std::mutex lock_;
    std::condition_variable changed_;
    int readers_ = 0, writersWaiting_ = 0;
    bool writing_ = false;
    std::thread::id upgradeable_;
};

// Each holds the lock while `work` runs, also when it throws, and returns its result.
struct ReadWriteLockSlimExtensions {
    template <class F>
    static decltype(auto) PerformUsingReadLock(ReadWriteLock& lock, F&& work) {
        return Perform<&ReadWriteLock::EnterRead, &ReadWriteLock::ExitRead>(lock, work);
    }
    template <class F>
    static decltype(auto) PerformUsingUpgradeableReadLock(ReadWriteLock& lock, F&& work) {
        return Perform<&ReadWriteLock::EnterUpgradeableRead, &ReadWriteLock::ExitUpgradeableRead>(lock, work);
    }
    template <class F>
    static decltype(auto) PerformUsingWriteLock(ReadWriteLock& lock, F&& work) {
        return Perform<&ReadWriteLock::EnterWrite, &ReadWriteLock::ExitWrite>(lock, work);
    }

private:
    template <auto Enter, auto Exit, class F>
    static decltype(auto) Perform(ReadWriteLock& lock, F&& work) {
        (lock.*Enter)();
        struct Leave {
            ReadWriteLock& lock;
            ~Leave() { (lock.*Exit)(); }
        } leave{lock};
        return work();
    }
};

}  // namespace CoreExtensions
