/*
 * Tests coroutines that the launcher continues frame by frame. `Start` runs a routine up to its
 * first `co_yield`, and each later step happens in `Frame`, which dispatches the queues of the
 * main thread. So the main thread must be set before a routine starts.
 */
#include "base/Exception.h"
#include "base/TimeSpan.h"
#include "core/MainThread.h"
#include "core/routines/RoutineLauncher.h"

namespace vantrel {
namespace {

class RoutineTest : public testing::Test {
protected:
    RoutineTest() { MainThread::InitOnMainThread(); }
    ~RoutineTest() override { MainThread::Reset(); }
    static void Frame() { MainThread::TryDispatchEventQueuesOnMainThread(TimeSpan()); }

    std::string happened;
};

// Takes a pointer because a coroutine copies its parameters into its own frame, and the text must
// reach the test.
Routine Count(std::string* happened, int32_t frames) {
    for (int i = 0;; ++i) {
        *happened += std::to_string(i);
        co_yield New<WaitForFrames>(frames);
    }
}

TEST_F(RoutineTest, StepsOverFramesUntilStopped) {
    const auto routine = Count(&happened, 3);
    RoutineLauncher::Start(routine);
    EXPECT_EQ(happened, "0");
    // Two frames aren't enough for `WaitForFrames(3)`. The third one continues the routine.
    Frame();
    Frame();
    EXPECT_EQ(happened, "0");
    Frame();
    EXPECT_EQ(happened, "01");
    RoutineLauncher::Stop(routine);
    for (int i = 0; i < 4; ++i) Frame();
    EXPECT_EQ(happened, "01");
}

// Gives up the caller's handle while its own body runs. Stopping takes effect at the next
// `co_yield`, so "last" is still added.
Routine StopItself(std::string* happened, Routine* self) {
    co_yield nullptr;
    RoutineLauncher::Stop(*self);
    *self = Routine();
    *happened += "last";  // The frame of this coroutine still exists.
    co_yield nullptr;
    *happened += "never";
}
Routine Fail() {
    co_yield nullptr;
    throw FormatException("of the routine");
}

TEST_F(RoutineTest, MayStopItselfOrFail) {
    Routine self = StopItself(&happened, &self);
    RoutineLauncher::Start(self);
    // The launcher alone holds this routine. Its exception must not leave `Frame`.
    RoutineLauncher::Start(Fail());
    for (int i = 0; i < 4; ++i) Frame();
    EXPECT_EQ(happened, "last");
}

}
}
