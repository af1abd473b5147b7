/*
 * Drives the main-thread dispatcher, the coroutine scheduler and the timeout detector, and checks
 * what runs in which frame. Most tests queue work that writes words into a shared log, advance the
 * loop by one frame at a time, and compare the words said since the last look. The order of the
 * words is therefore the order of execution. The fixture puts a runner into the scene for the
 * dispatcher and resets the loop afterwards.
 */
#include "core/CoroutineScheduler.h"
#include "core/TimeoutDetector.h"
#include "core/UIThreadDispatcher.h"
#include "core/UIThreadDispatcherRunner.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/run/Loop.h"
#include "engine/run/Threads.h"
#include "engine/scene/SceneObject.h"
#include "support/Testing.h"

using namespace engine;

namespace {

struct Dispatcher : testing::Test {
    UIThreadDispatcherRunner& runner = SceneObject::Create("Dispatcher").AddComponent<UIThreadDispatcherRunner>();
    std::vector<std::string> log;
    std::string Said() {
        std::string all;
        // Empties the log as it reads, so that each expectation sees only what was said since the
        // one before.
        for (auto& line : std::exchange(log, {})) all += line + " ";
        return all;
    }
    void TearDown() override { Loop::Reset(); }
};

// The name is taken by value because the routine runs on after the call has returned; a reference
// to a temporary string would dangle. The log is a reference and must outlive the routine.
Routine Steps(std::vector<std::string>& log, std::string name, int count) {
    for (int i = 1; i <= count; ++i) {
        log.push_back(name + std::to_string(i));
        co_await NextFrame();
    }
}

TEST_F(Dispatcher, RunsWorkOfOtherThreadsOnTheMainThreadUrgentWorkFirst) {
    std::thread([&] {
        UIThreadDispatcher::EnqueueOnMainThread([&] { log.push_back(IsMainThread() ? "main" : "wrong thread"); });
        // Queued second, but said first in the next frame.
        UIThreadDispatcher::ExecuteOnMainThread([&] { log.push_back("super"); });
    }).join();
    // Already on the main thread, so it runs at once, before any frame.
    UIThreadDispatcher::InvokeOrEnqueueOnMainThread([&] { log.push_back("now"); });
    EXPECT_EQ(Said(), "now ");
    Loop::Step(0.016);
    EXPECT_EQ(Said(), "super main ");
    EXPECT_EQ(UIThreadDispatcher::Instance()->GetActiveCount(), 0);
}

TEST_F(Dispatcher, TasksTakeTurnsOfFiveSteps) {
    Loop::Step(0.016);
    UIThreadDispatcher::EnqueueOnMainThread(Steps(log, "a", 6));
    UIThreadDispatcher::EnqueueOnMainThread(Steps(log, "b", 1));
    Loop::Step(0.016);
    // After five steps a has to let b have its turn, then goes on with a6. All of it fits in one
    // frame, so waiting for the next frame ends only a step here, not the frame.
    EXPECT_EQ(Said(), "a1 a2 a3 a4 a5 b1 a6 ");

    runner.UseDispatchThreshold = false;  // then each runs once in a frame
    UIThreadDispatcher::EnqueueOnMainThread(Steps(log, "c", 6));
    Loop::Step(0.016);
    // The one turn in a frame still holds five steps, which leaves c6 for the next.
    EXPECT_EQ(Said(), "c1 c2 c3 c4 c5 ");
    Loop::Step(0.016);
    EXPECT_EQ(Said(), "c6 ");
}

TEST_F(Dispatcher, WaitsEndInTheirFrame) {
    struct Flag : Instruction {
        bool done = false;
        bool IsDone() const override { return done; }
    };
    auto flag = std::make_shared<Flag>();
    auto wait = [](std::vector<std::string>& log, std::string name, Step step) -> Routine {
        co_await step;
        log.push_back(name);
    };
    Loop::Step(0.1);
    UIThreadDispatcher::EnqueueOnMainThread(wait(log, "end-of-frame", EndOfFrame()));
    UIThreadDispatcher::EnqueueOnMainThread(wait(log, "3-seconds", Seconds(3)));  // a later frame, not a time
    UIThreadDispatcher::EnqueueOnMainThread(wait(log, "flag", Until(flag)));
    // The log comes in as a parameter, not as a capture. Captures live in the lambda object, which
    // is gone after this statement, while the routine resumes frames later; parameters are kept
    // with the routine.
    UIThreadDispatcher::EnqueueOnMainThread([](std::vector<std::string>& log) -> Routine {
        co_await ContinueAfterSeconds(0);
        log.push_back("0-seconds");
        co_await ContinueAfterSeconds(0.25f);
        log.push_back("timed");
    }(log));
    std::vector<std::string> frames;
    for (int i = 0; i < 6; ++i) {
        if (i == 4) flag->done = true;
        Loop::Step(0.1);
        frames.push_back(Said());
    }
    // The waits of end-of-frame and 3-seconds both end in the third frame. The timed one starts to
    // wait in the second frame, and 0.25 seconds need three more steps of 0.1, so it ends in the
    // fifth. The flag is set before the fifth and noticed in the sixth.
    EXPECT_EQ(frames, (std::vector<std::string>{"", "0-seconds ", "end-of-frame 3-seconds ", "", "timed ", "flag "}));
}

TEST_F(Dispatcher, AFailingTaskIsToldAndStopsNoOther) {
    int told = 0;
    UIThreadDispatcher::Instance()->ExceptionCatchedWhileRun.Add([&](std::exception_ptr) { ++told; });
    // Made first and queued later, so that the handlers are in place before it can run.
    auto bad = UIThreadDispatcher::CreateFromAction([] { throw Error("no luck"); });
    bad->Failed.Add([&](auto&, std::exception_ptr) { log.push_back("failed"); });
    bad->Completed.Add([&](auto&) { log.push_back("completed"); });
    UIThreadDispatcher::EnqueueOnMainThread(bad);
    UIThreadDispatcher::EnqueueOnMainThread([&] { log.push_back("next"); });
    Loop::Step(0.016);
    // A failed task doesn't count as completed, and the one behind it still runs in the same
    // frame.
    EXPECT_EQ(Said(), "failed next ");
    EXPECT_EQ(told, 1);
}

TEST_F(Dispatcher, TasksCanBeTakenBack) {
    Loop::Step(0.016);
    auto waiting = UIThreadDispatcher::EnqueueOnMainThread([&] { log.push_back("never"); });
    // Declared before the task is made, since the routine takes it by reference. When the routine
    // first runs in a frame, the assignment is done and it finds its own node here.
    UIThreadDispatcher::TaskNode running;
    running = UIThreadDispatcher::EnqueueOnMainThread(
        [](std::vector<std::string>& log, UIThreadDispatcher::TaskNode& self) -> Routine {
            log.push_back(UIThreadDispatcher::RemoveTaskFromMainThread(self) ? "removed" : "not found");
            co_await NextFrame();
            log.push_back("never");
        }(log, running));
    // The empty node in the list does no harm to the result, though asking for an empty node alone
    // gives false.
    EXPECT_TRUE(UIThreadDispatcher::RemoveTasksFromMainThread({waiting, {}}));
    Loop::Step(0.016);
    Loop::Step(0.016);
    EXPECT_EQ(Said(), "removed ");
    EXPECT_FALSE(UIThreadDispatcher::RemoveTaskFromMainThread({}));
}

TEST_F(Dispatcher, SlowWorkIsSpreadOverFrames) {
    // Each task sleeps at least 3 milliseconds and so uses up the 2 that a frame may spend. One
    // task runs in each frame, and two are still waiting at the end.
    runner.DispatchThreshold = 0.002f;
    for (int i = 0; i < 4; ++i) {
        UIThreadDispatcher::EnqueueOnMainThread([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(3));
            log.push_back("x");
        });
    }
    Loop::Step(0.016);
    EXPECT_EQ(Said(), "x ");
    Loop::Step(0.016);
    EXPECT_EQ(Said(), "x ");
}

// Both sides used to wait for each other: the worker for the queue, the task for the log.
TEST_F(Dispatcher, ATaskMayLogWhileAWorkerLogsThroughTheDispatcher) {
    std::atomic<int> moved = 0;
    Log::Listener listener = [&](const std::string&, const std::string&, LogType) {
        // Only lines from the worker queue a task. The lines that the main thread logs are not
        // counted, so the sum must be exactly the worker's 2000.
        if (!IsMainThread()) UIThreadDispatcher::EnqueueOnMainThread([&] { ++moved; });
    };
    Log::SetPrinted(false, false);
    Log::AddThreadedListener(listener);
    std::thread worker([] {
        for (int i = 0; i < 2000; ++i) Log::Line("from the worker");
    });
    for (int i = 0; i < 200; ++i) {
        UIThreadDispatcher::EnqueueOnMainThread([] { Log::Line("from a task"); });
        Loop::Step(0.016);
    }
    // The worker has to finish before the listener goes, or its last lines would not be counted.
    worker.join();
    Log::RemoveThreadedListener(listener);
    Log::SetPrinted(false, true);
    while (UIThreadDispatcher::Instance()->GetActiveCount() > 0) Loop::Step(0.016);
    EXPECT_EQ(moved, 2000);
}

TEST_F(Dispatcher, ATaskTellsWhoAskedForIt) {
    UIThreadDispatcher::EnqueueOnMainThread([] {});
    std::string text = UIThreadDispatcher::Instance()->DumpTaskStacks();
    EXPECT_TRUE(text.starts_with("TaskQueue[0]: Generated from: ")) << text;
    // The text must name the function that queued the task, here the test body, and not one inside
    // the dispatcher.
    EXPECT_NE(text.find("::TestBody() at line "), text.npos) << text;
}

TEST_F(Dispatcher, TheSchedulerAdvancesEachRoutineOneStepAFrameAndSurvivesABadOne) {
    CoroutineRunner::Run(Steps(log, "a", 3));
    CoroutineRunner::Run([]() -> Routine {
        throw Error("bad routine");
        // Never reached, but it makes the lambda a coroutine. Without it the error would leave the
        // call right here instead of arising inside the scheduler.
        co_await NextFrame();
    }());
    CoroutineRunner::Run([](std::vector<std::string>& log) -> Routine {
        co_await Seconds(100);
        log.push_back("b");
    }(log));
    Loop::Step(0.016);
    EXPECT_EQ(Said(), "a1 ");
    Loop::Step(0.016);
    // The scheduler takes even a wait of 100 seconds as one frame, so b comes in the second.
    EXPECT_EQ(Said(), "a2 b ");
    Loop::Step(0.016);
    EXPECT_EQ(Said(), "a3 ");
}

TEST(TimeoutDetector, WatchesOnlyWhenForced) {
    using Kovrel::Diagnostics::TimeoutDetector;
    std::atomic<int> told = 0;
    // Not forced, so it must stay quiet. One call would add 100 and break the last expectation,
    // while the forced one adds 1 each time. The count is atomic because it may change while this
    // thread waits.
    auto idle = TimeoutDetector::Start("idle", nullptr, 1, true, [&] { told += 100; });
    auto watch = TimeoutDetector::Start(
        "work", [] { return "here"; }, 1, true, [&] { ++told; }, true);
    while (told < 3) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    watch.Stop();
    EXPECT_GE(watch.Counter(), 3);
    EXPECT_LT(told, 100);
}

}  // namespace
