#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/// How much longer than usual a frame took. The numbers are the frames that a routine worker waits then.
VANTREL_ENUM(FrameOverload, int32_t, None = 1, Low = 2, Medium = 3, High = 4)

/// Running statistics of the frames' durations, in seconds. For the main thread.
class FrameStatisticsModule {
public:
    /// Once a frame.
    static void OnUpdate() noexcept;

    static double AverageFrameTime() noexcept;
    static double AverageDeviation() noexcept;
    static double MaxFrameTime() noexcept;
    static double LastFrameDeviation() noexcept;
    /// Of the longest of the last frames, up to ten.
    static double MaxFrameDeviationLastNFrames() noexcept;
    /// For tests.
    static void Reset() noexcept;
};

class FrameStatisticsInterpreter {
public:
    static FrameOverload GetLastFrameOverload() noexcept;
};

}
