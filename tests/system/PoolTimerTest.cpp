/*
 * Runs timers against a stepped clock, where each callback appends its letter and the elapsed
 * milliseconds to one string, so a single comparison covers order, times and calls that must not
 * happen. The last test installs no stepped clock and waits for two real expiries.
 */
#include "system/PoolTimer.h"

#include "base/Exception.h"
#include "support/SteppedClock.h"
#include "system/Stopwatch.h"
#include "system/System.h"
#include "system/WaitEvent.h"

namespace vantrel {
namespace {

class PoolTimerTest : public testing::Test {
protected:
    Action<> Note(char name) {
        return [this, name] { calls += name + std::to_string(watch.ElapsedMilliseconds()) + ' '; };
    }

    // The order of these members matters: the clock has to exist before it is installed, and the
    // stopwatch starts after that, so it reads stepped time.
    const Ref<SteppedClock> clock = New<SteppedClock>();
    const Using<SteppedClock> usingClock{clock};
    const Stopwatch watch;
    std::string calls;
};

TEST_F(PoolTimerTest, CallsWhenDueAndThenPeriodically) {
    const auto once = New<PoolTimer>(Note('a'), 20);
    const auto again = New<PoolTimer>(Note('b'), 10, 10);
    const auto never = New<PoolTimer>(Note('c'));
    // A period of 0 means no repetition, so d0 appears once.
    const auto atOnce = New<PoolTimer>(Note('d'), 0, 0);
    clock->AdvanceMilliseconds(35);
    EXPECT_EQ(calls, "d0 b10 a20 b20 b30 ");
}

TEST_F(PoolTimerTest, CountsAnewWhenChangedAndStopsWhenDisposedOrDropped) {
    const auto changed = New<PoolTimer>(Note('a'), 10, 10);
    auto dropped = New<PoolTimer>(Note('b'), 10, 10);
    clock->AdvanceMilliseconds(10);
    // The new delay counts from now, at 10 ms, hence a40. No period is given, so the old one ends
    // too.
    EXPECT_TRUE(changed->Change(30));
    dropped = nullptr;
    clock->AdvanceMilliseconds(100);
    EXPECT_EQ(calls, "a10 b10 a40 ");
    EXPECT_TRUE(changed->Change(10));
    changed->Dispose();
    EXPECT_FALSE(changed->Change(10));
    clock->AdvanceMilliseconds(100);
    EXPECT_EQ(calls, "a10 b10 a40 ");
    EXPECT_THROW(changed->Change(-2), ArgumentOutOfRangeException);
    EXPECT_THROW(changed->Change(0, 4'294'967'295), ArgumentOutOfRangeException);
}

TEST(PoolTimer, RunsOnTheMachinesClock) {
    WaitEvent later, soon;
    const auto first = New<PoolTimer>(Action<>([&] { later.Set(); }), 20);
    // The second timer expires before the one that the clock is waiting for.
    const auto second = New<PoolTimer>(Action<>([&] { soon.Set(); }), 1);
    soon.Wait();
    later.Wait();
}

}
}
