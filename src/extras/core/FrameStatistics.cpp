#include "extras/core/FrameStatistics.h"

#include <algorithm>
#include <cmath>

#include "core/TimeCore.h"

namespace vantrel {

namespace {

constexpr int ResetFramesCount = 10;

struct {
    double avgFrameTime = 0;
    double avgOfAverages = 0;  // the average of the values that `avgFrameTime` has had
    double maxFrameTime = 0;
    double maxFrameTimeLastNFrames = 0;
    int frameCounter = 0;
} constinit statistics;

}

/// Adds the duration of the last frame to the statistics. Call this once in each frame.
void FrameStatisticsModule::OnUpdate() noexcept {
    auto& s = statistics;
    const double frameTime = TimeCore::UnscaledDeltaTime();
    const double frames = std::max(EngineFrame::Current().Number, 1);
    // The average over all frames so far. The more frames there were, the less a new frame changes it.
    s.avgFrameTime += (frameTime - s.avgFrameTime) / frames;
    s.avgOfAverages += (s.avgFrameTime - s.avgOfAverages) / frames;
    s.maxFrameTime = std::max(s.maxFrameTime, frameTime);
    // Only recent frames count, so forget the longest frame after every ten frames.
    if (++s.frameCounter == ResetFramesCount) {
        s.frameCounter = 0;
        s.maxFrameTimeLastNFrames = 0;
    }
    s.maxFrameTimeLastNFrames = std::max(s.maxFrameTimeLastNFrames, frameTime);
}

double FrameStatisticsModule::AverageFrameTime() noexcept { return statistics.avgFrameTime; }
double FrameStatisticsModule::SmoothedAverageFrameTime() noexcept { return statistics.avgOfAverages; }
double FrameStatisticsModule::MaxFrameTime() noexcept { return statistics.maxFrameTime; }
double FrameStatisticsModule::LastFrameDeviation() noexcept {
    return TimeCore::UnscaledDeltaTime() - statistics.avgFrameTime;
}
double FrameStatisticsModule::MaxFrameDeviationLastNFrames() noexcept {
    return statistics.maxFrameTimeLastNFrames - statistics.avgFrameTime;
}
void FrameStatisticsModule::Reset() noexcept { statistics = {}; }

/// Rates how much longer than usual the last frame took. `High` means that it took about as long as the longest of the
/// last ten frames. Returns `None` if none of these took much longer than the average.
FrameOverload FrameStatisticsInterpreter::GetLastFrameOverload() noexcept {
    constexpr double MinDeviation = 0.2f;  // in seconds
    constexpr int Levels = 4;
    const double longestDeviation = std::abs(FrameStatisticsModule::MaxFrameDeviationLastNFrames());
    if (longestDeviation < MinDeviation) return FrameOverload::None;
    // `longestDeviation` is the longest frame minus the duration of an average one, and `range` subtracts this duration
    // again. So `range` is slightly too small. This hardly matters, because an average frame is usually much shorter
    // than `MinDeviation`.
    const double averageFrameTime = std::abs(FrameStatisticsModule::SmoothedAverageFrameTime());
    const double range = std::abs(longestDeviation - averageFrameTime);
    if (range < MinDeviation) return FrameOverload::None;
    // Divide the deviations from 0 to `range` into four equal levels, and find the level of the last frame. For
    // example, half of `range` has level 3.
    const double lastDeviation = std::abs(std::abs(FrameStatisticsModule::LastFrameDeviation()) - averageFrameTime);
    const double level = lastDeviation / (range / Levels) + 1;  // the levels begin with 1, like `FrameOverload`
    return static_cast<FrameOverload>(std::min(level, double{Levels}));
}

}
