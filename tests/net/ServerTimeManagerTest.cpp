/*
 * Checks a clock that starts from a time told by the server and moves on with the local clock,
 * here one that is advanced by hand. Asking before any time was told throws.
 */
#include "net/ServerTimeManager.h"

#include <gtest/gtest.h>

#include "base/Exception.h"
#include "support/SteppedClock.h"
#include "system/System.h"

namespace vantrel {
namespace {

TEST(ServerTimeManager, GoesOnFromTheLastTimeTheServerTold) {
    const auto clock = New<SteppedClock>();
    const Using usingClock(clock);
    const auto time = New<ServerTimeManager>();
    EXPECT_THROW(time->UtcNow(), InvalidOperationException);

    const DateTime told(2030, 1, 2, 3, 4, 5);
    time->SetUtcNow(told);
    EXPECT_EQ(time->UtcNow(), told);
    clock->AdvanceMilliseconds(1500);
    EXPECT_EQ(time->UtcNow(), told.AddMilliseconds(1500));
    clock->AdvanceMilliseconds(40LL * 86'400'000);  // 32 bits can't hold so many milliseconds.
    EXPECT_EQ(time->UtcNow(), told.AddMilliseconds(1500).AddDays(40));
    // Telling the same time again drops the 40 days and 1.5 seconds that have passed since.
    time->SetUtcNow(told);
    EXPECT_EQ(time->UtcNow(), told);
}

}
}
