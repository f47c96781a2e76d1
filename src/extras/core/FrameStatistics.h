#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/// A scale for frames that took longer than usual. The value is the number of frames for which a routine should then
/// wait.
VANTREL_ENUM(FrameOverload, int32_t, None = 1, Low = 2, Medium = 3, High = 4)

/// Statistics about the durations of frames, in seconds. Can only be used on the main thread.
class FrameStatisticsModule {
public:
    /// Adds the duration of the last frame. Call this once in each frame.
    static void OnUpdate() noexcept;

    static double AverageFrameTime() noexcept;
    /// Returns the average of all values that AverageFrameTime() has returned until now. So it changes more slowly.
    static double SmoothedAverageFrameTime() noexcept;
    static double MaxFrameTime() noexcept;
    static double LastFrameDeviation() noexcept;
    /// Returns how much longer than average the longest of the last frames was. Considers up to ten frames.
    static double MaxFrameDeviationLastNFrames() noexcept;
    /// Only for tests.
    static void Reset() noexcept;
};

class FrameStatisticsInterpreter {
public:
    static FrameOverload GetLastFrameOverload() noexcept;
};

}
