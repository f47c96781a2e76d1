#pragma once

#include <cstdint>

namespace vantrel {

/// The loop's frame, and the engine's time. A test steps the clock and makes frames itself:
///
///     clock->AdvanceMilliseconds(20);
///     Engine::Frame();
class Engine {
public:
    /// One frame with all its steps, see `FramePoint`. `EngineFrame::Current()` has its number and times.
    static void Frame();

    /// How fast the game's time goes: 0 stops it. From the next frame on.
    static float TimeScale() noexcept;
    static void SetTimeScale(float scale) noexcept;
    /// Seconds of game time between physics steps.
    static constexpr float FixedStep = 0.02f;

    /// Destroys all nodes and forgets everything. For tests.
    static void Reset();
};

}
