/*
 * Checks two timers that run on the main thread during frames. The queue's timers follow a clock
 * that the test advances by hand, while the interval timer follows the time of the engine's frame.
 */
#include "core/CoreFixture.h"
#include "core/TimeCore.h"
#include "extras/core/RoutineIntervalTimer.h"
#include "extras/core/TimerQueue.h"
#include "support/SteppedClock.h"
#include "system/System.h"

namespace vantrel {
namespace {

class MainThreadTimersTest : public CoreFixture {
protected:
    const Ref<SteppedClock> clock = New<SteppedClock>();
    // Declared after `clock`, because members are initialized in this order and this one needs the
    // clock.
    const Using<SteppedClock> usingClock{clock};
};

TEST_F(MainThreadTimersTest, TheTimerQueueRunsWhatIsDueInItsOrder) {
    std::string calls;
    const auto repeated = New<RoutineTimer>([&] { calls += 'r'; }, 10, 20);
    const auto broken = New<RoutineTimer>([&] { throw Exception("no"); }, 10, 20);
    New<RoutineTimer>([&] { calls += 'o'; }, 10);  // The queue keeps this timer alive.
    New<RoutineTimer>([&] { calls += 'n'; });
    // The frames run at 0, 10, 20, 30, 40 and 50 ms. `repeated` is due at 10, 30 and 50, and the
    // single timer at 10, which gives "rorr". The throwing timer is reported once and not run
    // again.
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

TEST_F(MainThreadTimersTest, TheRoutineIntervalTimerGoesByTheGamesTime) {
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
    // The frame's time is global, so it is reset for later tests.
    EngineFrame::Begin({});
}

}
}
