/*
 * Feeds artificial frames to the statistics module and checks how the interpreter rates the last
 * one. Each frame must begin before `OnUpdate`, which picks up its number and duration.
 */
#include "extras/core/FrameStatistics.h"

#include "core/TimeCore.h"
#include "gtest/gtest.h"

namespace vantrel {
namespace {

TEST(FrameStatistics, TellsOverloadedFrames) {
    const auto feed = [](int32_t number, float duration) {
        EngineFrame::Begin({.Number = number, .UnscaledDeltaTime = duration});
        FrameStatisticsModule::OnUpdate();
    };
    FrameStatisticsModule::Reset();
    TimeCore::Reset();
    EXPECT_EQ(FrameStatisticsInterpreter::GetLastFrameOverload(), FrameOverload::None);
    for (int32_t i = 1; i < 1000; ++i) feed(i, 0.02f);
    EXPECT_EQ(FrameStatisticsInterpreter::GetLastFrameOverload(), FrameOverload::None);
    // After 999 frames of 0.02 seconds, one of 0.5 is 25 times as long.
    feed(1000, 0.5f);
    EXPECT_EQ(FrameStatisticsInterpreter::GetLastFrameOverload(), FrameOverload::High);
    feed(1001, 0.02f);
    EXPECT_EQ(FrameStatisticsInterpreter::GetLastFrameOverload(), FrameOverload::None);
    // Frame, statistics and time are global, so they are put back for later tests.
    EngineFrame::Begin({});
    FrameStatisticsModule::Reset();
    TimeCore::Reset();
}

}
}
