#include "session/login/StepLoop.h"

#include <functional>

#include <gtest/gtest.h>

namespace vantrel {
namespace {

TEST(StepLoop, StartsNoStepBeforeTheRunningStepHasReturned) {
    StepLoop loop;
    bool isRunning = false;
    int started = 0;
    const std::function<void()> step = [&] {
        EXPECT_FALSE(isRunning);
        isRunning = true;
        if (++started < 5) {
            loop.Next(step);
            loop.Next(step);  // a step may report its end twice
        }
        isRunning = false;
    };
    loop.Next(step);
    EXPECT_EQ(started, 5);
}

}
}
