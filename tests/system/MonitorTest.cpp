/*
 * Checks the locks `Monitor` and `WaitEvent` with real threads. The tests avoid guessing at
 * delays: they wait until another thread is known to sleep or to wait for the clock, and only then
 * take the next step. Results that start at -1 tell a thread that never stored one from a wait
 * that returned false.
 */
#include "system/Monitor.h"

#include <unistd.h>

#include <fstream>

#include "base/Exception.h"
#include "support/Await.h"
#include "support/SteppedClock.h"
#include "system/System.h"
#include "system/Thread.h"
#include "system/WaitEvent.h"

namespace vantrel {
namespace {

TEST(Monitor, IsHeldUntilLeftAsOftenAsEntered) {
    Monitor monitor;
    // Tries from another thread, because the thread that holds the monitor can enter it again. It
    // leaves at once, so the check changes nothing.
    const auto freeForOthers = [&] {
        bool entered = false;
        New<Thread>("other", [&] {
            entered = monitor.TryEnter();
            if (entered) monitor.Exit();
        })->Join();
        return entered;
    };
    EXPECT_THROW(monitor.Exit(), InvalidOperationException);
    {
        const MonitorLock lock(monitor);
        // The second entry raises the depth to 2, and `Exit` lowers it to 1, so the monitor is
        // still held until the block ends.
        EXPECT_TRUE(monitor.TryEnter(1000));
        monitor.Exit();
        EXPECT_TRUE(monitor.IsEntered());
        EXPECT_FALSE(freeForOthers());
    }
    EXPECT_FALSE(monitor.IsEntered());
    EXPECT_TRUE(freeForOthers());
}

TEST(Monitor, KeepsThreadsApart) {
    Monitor monitor;
    // A plain number, so that lost additions would show. Four threads with 5000 turns each give
    // 20,000.
    int64_t sum = 0;
    std::vector<Ref<Thread>> threads;
    for (int i = 0; i < 4; ++i)
        threads.push_back(New<Thread>("adds", [&] {
            for (int n = 0; n < 5000; ++n) {
                if (n % 2) {
                    monitor.Enter();
                } else {
                    ASSERT_TRUE(monitor.TryEnter(60'000));
                }
                ++sum;
                monitor.Exit();
            }
        }));
    for (const auto& thread : threads) thread->Join();
    EXPECT_EQ(sum, 20'000);
}

TEST(Monitor, WaitsOnlyForSoLong) {
    const auto clock = New<SteppedClock>();
    const Using usingClock(clock);
    Monitor monitor;
    monitor.Enter();
    std::atomic<int> entered = -1;
    // Nobody advances the clock, so `Join` returns only if `TryEnter` measures its 10 milliseconds
    // without it.
    New<Thread>("other", [&] { entered = monitor.TryEnter(10); })->Join();
    EXPECT_EQ(entered, 0);
    monitor.Exit();
}

/// Returns true if the given thread sleeps, for example because it waits for a lock.
bool IsAsleep(pid_t thread) {
    std::ifstream file("/proc/self/task/" + std::to_string(thread) + "/stat");
    std::string state;
    // The state follows the thread's name in parentheses, as in "12 (other) S 1".
    return std::getline(file, state) && state.find(") S ") != std::string::npos;
}

/// Otherwise, a thread that locks the monitor again at once could keep it forever.
TEST(Monitor, WhoeverWaitsHasHisTurn) {
    Monitor monitor;
    monitor.Enter();
    std::atomic<pid_t> id = 0;
    std::atomic<bool> goes = false;
    const auto other = New<Thread>("other", [&] {
        id = gettid();
        ASSERT_TRUE(monitor.TryEnter(60'000));
        while (!goes) std::this_thread::yield();
        monitor.Exit();
    });
    // Once the ID is set, the thread sleeps only inside `TryEnter`, so it's now in the queue.
    Await([&] { return id && IsAsleep(id); });
    monitor.Exit();
    // `Exit` has already handed the monitor over, even if the other thread hasn't woken yet.
    // `goes` keeps it from leaving before this check.
    EXPECT_FALSE(monitor.TryEnter());
    goes = true;
    // Waits until the other thread has left, so the join can't block on this lock.
    const MonitorLock lock(monitor);
    other->Join();
}

TEST(WaitEvent, LetsThreadsThroughWhileSet) {
    const auto clock = New<SteppedClock>();
    const Using usingClock(clock);
    WaitEvent event;
    EXPECT_FALSE(event.Wait(0));
    int result = -1;
    auto waiting = New<Thread>("waits", [&] { result = event.Wait(1000); });
    // Without this, `Set` could come before the wait, and waking a thread wouldn't be tested.
    clock->AwaitWaiting(1);
    event.Set();
    waiting->Join();
    EXPECT_EQ(result, 1);
    // The event stays set after it has let a thread through, until `Reset`.
    EXPECT_TRUE(event.Wait(0));
    event.Reset();
    waiting = New<Thread>("waits", [&] { result = event.Wait(1000); });
    clock->AwaitWaiting(1);
    // Reaching exactly 1000 milliseconds is enough for the wait to expire.
    clock->AdvanceMilliseconds(1000);
    waiting->Join();
    EXPECT_EQ(result, 0);
}

}
}
