/*
 * Checks that the routine pool spreads work items over a fixed number of queues and runs one item
 * per queue in each frame. `Init` must come first and needs at least one queue.
 */
#include "extras/core/RoutinePool.h"

#include "core/CoreFixture.h"

namespace vantrel {
namespace {

class RoutinePoolTest : public CoreFixture {
protected:
    std::string happened;
};

TEST_F(RoutinePoolTest, TakesOneStepAFrameInEachQueue) {
    EXPECT_THROW(RoutinePool::EnqueueUserWorkItem(Action<>([] {})), InvalidOperationException);
    EXPECT_THROW(RoutinePool::Init(0), ArgumentException);
    RoutinePool::Init(2);
    for (const char* name : {"a", "b", "c", "d"})
        RoutinePool::EnqueueUserWorkItem(Action<>([this, name] {
            happened += name;
            // The failing item must not stop its queue: "c" and "d" still run later.
            if (*name == 'a') throw FormatException("of the item");
        }));
    Frame();
    EXPECT_EQ(happened, "ab");
    for (int i = 0; i < 4; ++i) Frame();
    EXPECT_EQ(happened, "abcd");
    RoutinePool::Dispose();
    // Enqueuing after `Dispose` doesn't throw, but the item never runs.
    RoutinePool::EnqueueUserWorkItem(Action<>([this] { happened += "late"; }));
    Frame();
    EXPECT_EQ(happened, "abcd");
}

}
}
