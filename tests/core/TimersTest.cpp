#include "core/CoreFixture.h"
#include "core/DateTimeExtensions.h"
#include "core/TimeCore.h"
#include "core/timers/RoutineIntervalTimer.h"
#include "core/timers/TimerQueue.h"
#include "support/SteppedClock.h"
#include "system/System.h"
#include "system/WaitEvent.h"

namespace vantrel {
namespace {

class TimersTest : public CoreFixture {
protected:
    const Ref<SteppedClock> clock = New<SteppedClock>();
    const Using<SteppedClock> usingClock{clock};
};

TEST_F(TimersTest, AnIntervalTimerCallsAtOnceAndSoLongAfterEachCall) {
    std::atomic<int> calls = 0;
    const auto timer = IntervalTimerCreator::Create([&] {
        ++calls;
        throw Exception("logged, and the timer goes on");
    }, 1000);
    clock->AdvanceMilliseconds(5000);
    EXPECT_EQ(calls, 0);
    timer->Start();
    timer->Start();
    clock->AwaitWaiting(1);
    EXPECT_EQ(calls, 1);
    clock->AdvanceMilliseconds(999);
    EXPECT_EQ(calls, 1);
    clock->AdvanceMilliseconds(1);
    vantrel::Await([&] { return calls == 2; });
    timer->Dispose();
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(errors.size(), 2u);
}

TEST_F(TimersTest, StartedAgainDuringACallItNeverRunsTwoAtATime) {
    std::atomic<int> running = 0, calls = 0;
    WaitEvent entered, go;
    const auto timer = IntervalTimerCreator::Create([&] {
        EXPECT_EQ(++running, 1);
        ++calls;
        entered.Set();
        go.Wait();
        --running;
    }, 1000);
    timer->Start();
    entered.Wait();
    timer->Stop();
    timer->Start();
    go.Set();
    vantrel::Await([&] { return calls == 2; });
    timer->Dispose();
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(running, 0);
}

TEST_F(TimersTest, TheTimerQueueRunsWhatIsDueInItsOrder) {
    std::string calls;
    const auto repeated = New<RoutineTimer>([&] { calls += 'r'; }, 10, 20);
    const auto broken = New<RoutineTimer>([&] { throw Exception("no"); }, 10, 20);
    New<RoutineTimer>([&] { calls += 'o'; }, 10);  // the queue holds it
    New<RoutineTimer>([&] { calls += 'n'; });
    for (int i = 0; i < 6; ++i) {
        Frame();
        clock->AdvanceMilliseconds(10);
    }
    EXPECT_EQ(calls, "rorr");
    EXPECT_THAT(errors, testing::ElementsAre("Execute"));
    repeated->Dispose();
    clock->AdvanceMilliseconds(100);
    Frame();
    EXPECT_EQ(calls, "rorr");
    EXPECT_THROW(repeated->Change(4294967295, 0), ArgumentOutOfRangeException);
}

TEST_F(TimersTest, TheRoutineIntervalTimerGoesByTheGamesTime) {
    int calls = 0;
    const auto timer = New<RoutineIntervalTimer>();
    timer->SetIntervalMs(2999);
    timer->SetCallback([&] { ++calls; });
    timer->Start();
    for (const float time : {0, 1, 2, 3, 4, 4, 4}) {
        EngineFrame::Begin({.Time = time});
        Frame();
    }
    EXPECT_EQ(calls, 3);
    timer->Stop();
    EngineFrame::Begin({.Time = 9});
    Frame();
    Frame();
    EXPECT_EQ(calls, 3);
    EngineFrame::Begin({});
}

TEST(TimeCore, TimeNeitherRunsBackNorJumps) {
    TimeCore::Reset();
    EngineFrame::Begin({.Time = 5, .DeltaTime = 0.02f});
    EXPECT_EQ(TimeCore::Time(), 5);
    EXPECT_EQ(TimeCore::DeltaTime(), 0.02f);
    EngineFrame::Begin({.Time = 4, .DeltaTime = 0.7f});
    EXPECT_EQ(TimeCore::DeltaTime(), 0.02f);
    EXPECT_EQ(TimeCore::Time(), 5.02f);
    EXPECT_EQ(TimeCore::UnscaledDeltaTime(), 0);
    EngineFrame::Begin({.DeltaTime = 0.03f});
    EXPECT_EQ(TimeCore::DeltaTime(), 0.03f);
    EngineFrame::Begin({.DeltaTime = -1});
    EXPECT_EQ(TimeCore::DeltaTime(), 0.03f);
    TimeCore::Reset();
    EngineFrame::Begin({});
}

}
}
