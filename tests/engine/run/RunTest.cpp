/*
 * Checks routines, pool tasks, tweens and sequences by stepping the main loop by hand and
 * comparing what they write into a trace. The fixture adds a bar before each step, so the text
 * shows in which frame something happened. Tests with pool work call WaitForPool before they step,
 * since results are handed over on the main thread. The loop is reset after each test, so that
 * nothing still running reaches the next.
 */
#include "engine/run/Loop.h"
#include "engine/run/Task.h"
#include "engine/run/Tween.h"
#include "engine/scene/Scene.h"
#include "support/Testing.h"

using namespace engine;

namespace {
struct RunTest : testing::Test {
    std::string trace;
    void TearDown() override { Loop::Reset(); }
    void Frames(int count, double seconds = 0.1) {
        for (int i = 0; i < count; ++i) {
            trace += "|";
            Loop::Step(seconds);
        }
    }
};

Routine Steps(std::string& trace) {
    trace += "first ";
    co_await NextFrame();
    trace += "second ";
    co_await Seconds(0.25);
    trace += "later ";
    co_await EndOfFrame();
    trace += "drawn ";
}
Routine Work(std::string& trace) {
    int result = co_await Run([] { return 42; });
    trace += std::to_string(result) + " ";
    try {
        co_await Run([] { throw std::runtime_error("no file"); });
    } catch (const std::exception& e) {
        trace += e.what();
    }
}
}  // namespace

TEST_F(RunTest, ARoutineGoesStepByStepAndEndsWithItsComponent) {
    struct Host : Component {};
    Host& host = SceneObject::Create("host").AddComponent<Host>();
    host.StartRoutine(Steps(trace));
    EXPECT_EQ(trace, "first ");
    Frames(5);
    // Frame 1 resumes after NextFrame. The quarter second then takes three steps, as two give only
    // 0.2, and the end of that same frame still comes before the fifth bar.
    EXPECT_EQ(trace, "first |second |||later drawn |");
    trace.clear();
    host.StartRoutine(Steps(trace));
    host.Owner().SetActive(false);
    Frames(5);
    EXPECT_EQ(trace, "first |||||");
}

TEST_F(RunTest, ATaskGivesItsResultOrItsExceptionToTheMainThread) {
    Routines::Start(Work(trace), nullptr);
    // One round can't finish Work: its second task is started only after a step has brought back
    // the first result.
    for (int i = 0; i < 20; ++i) {
        WaitForPool();
        Loop::Step(0.01);
    }
    EXPECT_EQ(trace, "42 no file");
}

TEST_F(RunTest, WorkIsAwaitedUntilWhatItHeldIsFreed) {
    struct Held {
        std::atomic<int>& awaited;
        ~Held() { awaited = BackgroundWork::Any(); }
    };
    // -1 means that the destructor has not run, 0 that it ran when the work was no longer counted.
    std::atomic<int> awaited = -1;
    RunOnPool([held = std::make_shared<Held>(awaited)] {});
    WaitForPool();
    EXPECT_EQ(awaited, 1);
}

TEST_F(RunTest, AFailureThatNobodyLookedAtIsReported) {
    int reported = 0;
    Tasks::SetUnobservedFailure([&](std::exception_ptr) { return ++reported; });
    // The qualifier is needed: inside a test, plain Run finds the member of testing::Test first.
    engine::Run([] { throw std::runtime_error("lost"); });
    Task<> seen = engine::Run([] { throw std::runtime_error("seen"); });
    WaitForPool();
    EXPECT_TRUE(seen.Failure());
    seen = {};
    Frames(1);
    EXPECT_EQ(reported, 1);
    // The handler holds a reference to a local of this test, so it must be gone before the test
    // returns.
    Tasks::SetUnobservedFailure(nullptr);
}

TEST_F(RunTest, TheLastStartedTweenWinsAndEndsRunInOrder) {
    float value = 1;
    auto get = [&] { return value; };
    auto set = [&](float v) { value = v; };
    Tween::To(get, set, 10.f, 0.2f).OnComplete([&] { trace += "a" + std::to_string(int(value)); });
    Tween::To(get, set, 5.f, 0.2f).Ease(Ease::Linear).OnComplete([&] { trace += "b" + std::to_string(int(value)); });
    // After half its time the first tween stands at 1 + 9 * 0.75 = 7.75. The second starts from
    // there: 7.75 + (5 - 7.75) / 2 = 6.375.
    Frames(1);
    EXPECT_FLOAT_EQ(value, 6.375f);  // half of the way from where the first one had brought it
    Frames(1);
    // Both end in this frame, yet "a" still reads 10: its callback runs before the second tween
    // writes 5.
    EXPECT_EQ(trace, "||a10b5");
    Object target;
    {
        Object gone;
        Tween::To(get, set, 99.f, 0.1f).Target(&gone).OnComplete([&] { trace += "never"; });
    }
    Tween::To(get, set, 7.f, 0.f)
        .Id("bar")
        .OnStart([&] { trace += "s"; })
        .OnUpdate([&] { trace += "u"; })
        .OnComplete([&] { trace += "c"; });
    trace.clear();
    Frames(2);
    EXPECT_EQ(trace, "|suc|");
    Tween killed = Tween::To(get, set, 70.f, 1.f);
    Tween::To(get, set, 8.f, 1.f).Id("bar").OnComplete([&] { trace += "done"; });
    killed.Kill();
    EXPECT_EQ(Tween::CompleteAll("bar"), 1);
    EXPECT_FLOAT_EQ(value, 8);
    EXPECT_EQ(trace, "|suc|done");
}

TEST_F(RunTest, ASequencePlaysItsPartsAtTheirTimes) {
    float x = 0, y = 0;
    Sequence sequence;
    // The joined tween starts together with the appended one. The interval follows the longer of
    // the two, so the callback is due at 0.2 + 0.1 = 0.3, in the third frame.
    sequence.Append(Tween::To([&] { return x; }, [&](float v) { x = v; }, 1.f, 0.2f).Ease(Ease::Linear))
        .Join(Tween::To([&] { return y; }, [&](float v) { y = v; }, 2.f, 0.1f))
        .AppendInterval(0.1f)
        .AppendCallback([&] { trace += "call"; })
        .OnComplete([&] { trace += "end"; });
    Frames(1);
    EXPECT_FLOAT_EQ(x, 0.5f);
    EXPECT_FLOAT_EQ(y, 2);
    Frames(3);
    EXPECT_EQ(trace, "|||callend|");
}
