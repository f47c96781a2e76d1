#include "core/routines/FrameStatistics.h"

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
    // An average over all frames. Each new frame changes it by its share.
    s.avgFrameTime += (frameTime - s.avgFrameTime) / frames;
    s.avgOfAverages += (s.avgFrameTime - s.avgOfAverages) / frames;
    s.maxFrameTime = std::max(s.maxFrameTime, frameTime);
    // Every ten frames, forget the longest of them.
    if (++s.frameCounter == ResetFramesCount) {
        s.frameCounter = 0;
        s.maxFrameTimeLastNFrames = 0;
    }
    s.maxFrameTimeLastNFrames = std::max(s.maxFrameTimeLastNFrames, frameTime);
}

double FrameStatisticsModule::AverageFrameTime() noexcept { return statistics.avgFrameTime; }
double FrameStatisticsModule::AverageDeviation() noexcept { return statistics.avgOfAverages; }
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
    constexpr double minDeviation = 0.2f;  // in seconds
    constexpr int levels = 4;
    const double longestDeviation = std::abs(FrameStatisticsModule::MaxFrameDeviationLastNFrames());
    if (longestDeviation < minDeviation) return FrameOverload::None;
    // Despite its name, AverageDeviation() returns an average frame time. It is subtracted below from deviations, which
    // are already differences to the average. This hardly matters, because it is usually much shorter than
    // `minDeviation`.
    const double averageFrameTime = std::abs(FrameStatisticsModule::AverageDeviation());
    const double range = std::abs(longestDeviation - averageFrameTime);
    if (range < minDeviation) return FrameOverload::None;
    // Divide the range between an average frame and the longest one into equal levels.
    const double lastDeviation = std::abs(std::abs(FrameStatisticsModule::LastFrameDeviation()) - averageFrameTime);
    const double level = lastDeviation / (range / levels) + 1;
    return static_cast<FrameOverload>(std::min(level, double{levels}));
}

}
