/*
 * Tests the interval timer on a clock that moves only when a test advances it, and the time values
 * that `TimeCore` derives from engine frames. The timer calls its action on another thread, so the
 * tests wait for a state before they compare counts or move the clock.
 */
#include "core/CoreFixture.h"
#include "core/DateTimeExtensions.h"
#include "core/TimeCore.h"
#include "core/timers/ThreadingIntervalTimer.h"
#include "support/SteppedClock.h"
#include "system/System.h"
#include "system/WaitEvent.h"

namespace vantrel {
namespace {

class TimersTest : public CoreFixture {
protected:
    // Must stay above `usingClock`, which is initialized from it.
    const Ref<SteppedClock> clock = New<SteppedClock>();
    const Using<SteppedClock> usingClock{clock};
};

TEST_F(TimersTest, AnIntervalTimerCallsAtOnceAndSoLongAfterEachCall) {
    std::atomic<int> calls = 0;
    const auto timer = IntervalTimerCreator::Create([&] {
        ++calls;
        // Both calls throw, so the two errors at the end show that the timer went on after the
        // first.
        throw Exception("logged, and the timer goes on");
    }, 1000);
    clock->AdvanceMilliseconds(5000);
    EXPECT_EQ(calls, 0);
    timer->Start();
    timer->Start();
    // Waits until the timer's thread sleeps on the clock. If time moved earlier, the 1000 ms would
    // begin at a later moment and the second call wouldn't come after 999 + 1.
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
    // `entered` tells that the first call is running, and `go` holds it there while the timer is
    // stopped and started. An overlapping call would raise `running` to 2.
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

TEST(TimeCore, TimeNeitherRunsBackNorJumps) {
    TimeCore::Reset();
    EngineFrame::Begin({.Time = 5, .DeltaTime = 0.02f});
    EXPECT_EQ(TimeCore::Time(), 5);
    EXPECT_EQ(TimeCore::DeltaTime(), 0.02f);
    // The time goes back from 5 to 4 and the step of 0.7 is too long. So the last step of 0.02 is
    // used again, and the time becomes 5.02.
    EngineFrame::Begin({.Time = 4, .DeltaTime = 0.7f});
    EXPECT_EQ(TimeCore::DeltaTime(), 0.02f);
    EXPECT_EQ(TimeCore::Time(), 5.02f);
    EXPECT_EQ(TimeCore::UnscaledDeltaTime(), 0);
    EngineFrame::Begin({.DeltaTime = 0.03f});
    EXPECT_EQ(TimeCore::DeltaTime(), 0.03f);
    // A negative step is ignored too, and 0.03 stays.
    EngineFrame::Begin({.DeltaTime = -1});
    EXPECT_EQ(TimeCore::DeltaTime(), 0.03f);
    TimeCore::Reset();
    EngineFrame::Begin({});
}

}
}
