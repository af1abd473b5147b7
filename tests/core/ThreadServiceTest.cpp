/*
 * Checks the work item pool, its groups, the main thread check and the read-write lock with real
 * threads. Items are held back by a flag or by a group that has not been started, so the results
 * don't depend on how quickly threads run. Atomics and mutexes guard what the tests record, except
 * in the lock test, where plain variables are used on purpose so that only the lock under test
 * protects them.
 */
#include "core/ReadWriteLock.h"
#include "core/ThreadService.h"
#include "engine/base/Errors.h"
#include "support/Testing.h"

using namespace Kovrel::Threading;
using CoreExtensions::ReadWriteLockSlimExtensions;

namespace {

TEST(ThreadService, RunsUrgentItemsFirstAndReportsWhatTheyThrow) {
    WorkItemPool pool({0, 1, std::chrono::milliseconds(20)});
    std::atomic<int> reported = 0;
    pool.OnWorkItemException = [&](std::exception_ptr) { ++reported; };
    std::atomic<bool> open = false;
    std::mutex lock;
    std::string order;
    // Keeps the worker busy until all the others are queued; otherwise the low item could run
    // before the high one is there. The wait returns at once if the flag is already set, so a
    // notification that comes early is not missed.
    pool.QueueWorkItem([&] { open.wait(false); });
    auto note = [&](char c) {
        std::lock_guard hold(lock);
        order += c;
    };
    auto low = pool.QueueWorkItem([&] { note('l'); }, WorkItemPriority::Lowest);
    // The comma notes the letter first and then gives 42 as the result.
    auto high = pool.QueueWorkItem([&] { return note('h'), 42; }, WorkItemPriority::Highest);
    auto bad = pool.QueueWorkItem([&]() -> int { throw engine::Error("broken archive"); });
    open = true;
    open.notify_all();
    EXPECT_EQ(high.Wait().Result(), 42);
    low.Wait();
    EXPECT_EQ(order, "hl");
    EXPECT_TRUE(bad.Wait().Failed());
    // Read straight after Wait, so the handler must have run before the failed task counts as
    // finished.
    EXPECT_EQ(reported, 1);
}

TEST(ThreadService, AGroupIsHeldBackLimitedWaitedForAndCancelled) {
    WorkItemPool& pool = ThreadService::Pool();
    // At most two items run at once, and none before Start.
    auto group = pool.CreateWorkItemsGroup(2, true, WorkItemPriority::Lowest);
    std::atomic<int> running = 0, most = 0, done = 0, idle = 0;
    group->SetOnIdle([&] { ++idle; });
    for (int i = 0; i < 20; ++i) {
        group->QueueWorkItem([&, i] {
            int now = ++running;
            // Raises the highest count seen. A failed exchange loads the current value into seen,
            // so the loop ends when the exchange succeeds or another thread has noted as much or
            // more.
            for (int seen = most; now > seen && !most.compare_exchange_weak(seen, now);) {
            }
            std::this_thread::yield();
            --running;
            ++done;
            // Thrown after done was raised, so all 20 still count; one failure must not stop the
            // group or keep it from becoming idle.
            if (i == 3) throw engine::Error("one that fails");
        });
    }
    EXPECT_EQ(done, 0);
    EXPECT_FALSE(group->IsIdle());
    group->Start();
    group->WaitForIdle();
    EXPECT_EQ(done, 20);
    EXPECT_LE(most, 2);
    while (idle == 0) std::this_thread::yield();
    // The callback may come slightly after WaitForIdle returns, hence the loop. The 20 items
    // together make up one idle moment and not one each.
    EXPECT_EQ(idle, 1);

    auto dropped = pool.CreateWorkItemsGroup(1, true);
    auto task = dropped->QueueWorkItem([] { return 1; });
    // The group was never started, so the task is still waiting and can be cancelled without
    // having run.
    dropped->Cancel();
    EXPECT_EQ(task.State(), engine::TaskState::Cancelled);
}

TEST(ThreadService, KnowsTheMainThreadOnlyOnceItWasTold) {
    // Holds only as long as nothing has called SetMainThread earlier in the same process.
    EXPECT_THROW(ThreadService::IsMainThread(), engine::Error);
    ThreadService::SetMainThread();
    EXPECT_TRUE(ThreadService::IsMainThread());
    EXPECT_FALSE(ThreadService::StartThread("ask", [] { return ThreadService::IsMainThread(); }).Wait().Result());
}

TEST(ReadWriteLock, AWriterIsAloneAndAnUpgradeableReaderMayBecomeOne) {
    CoreExtensions::ReadWriteLock lock;
    int value = 0;
    bool torn = false;
    // Reads, gives way and writes back, so that two writers at once would lose a step and the
    // total would fall short.
    auto write = [&] {
        int seen = value;
        std::this_thread::yield();
        value = seen + 1;
    };
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; ++t) {
        threads.emplace_back([&, t] {
            for (int i = 0; i < 300; ++i) {
                // Thread 0 reads, thread 1 writes from within an upgradeable read, and threads 2
                // and 3 write directly. Three writers with 300 rounds each make 900.
                if (t == 0) {
                    ReadWriteLockSlimExtensions::PerformUsingReadLock(lock, [&] {
                        int seen = value;
                        std::this_thread::yield();
                        if (seen != value) torn = true;
                    });
                } else if (t == 1) {
                    ReadWriteLockSlimExtensions::PerformUsingUpgradeableReadLock(
                        lock, [&] { ReadWriteLockSlimExtensions::PerformUsingWriteLock(lock, write); });
                } else {
                    ReadWriteLockSlimExtensions::PerformUsingWriteLock(lock, write);
                }
            }
        });
    }
    for (auto& thread : threads) thread.join();
    EXPECT_EQ(value, 900);
    EXPECT_FALSE(torn);

    // An upgradeable reader reads on while a writer waits for it.
    lock.EnterUpgradeableRead();
    std::thread writer([&] { ReadWriteLockSlimExtensions::PerformUsingWriteLock(lock, write); });
    while (!lock.WriterWaits()) std::this_thread::yield();
    // This thread still holds the upgradeable lock the writer waits for. If the waiting writer
    // held up this read, neither could go on.
    EXPECT_EQ(ReadWriteLockSlimExtensions::PerformUsingReadLock(lock, [&] { return value; }), 900);
    lock.ExitUpgradeableRead();
    writer.join();
    // Checks that the writer had its turn and puts the value back to 900 for the last check.
    EXPECT_EQ(value--, 901);

    auto fails = [] { throw engine::Error("inside"); };
    // The lock has to be given back when the callback throws, or the read that follows would wait
    // forever.
    EXPECT_THROW(ReadWriteLockSlimExtensions::PerformUsingWriteLock(lock, fails), engine::Error);
    EXPECT_EQ(ReadWriteLockSlimExtensions::PerformUsingReadLock(lock, [&] { return value; }), 900);
}

}  // namespace
