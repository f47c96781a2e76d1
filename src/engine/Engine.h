#pragma once

#include <cstdint>

namespace vantrel {

/// Runs the frames of the game and controls its time. Tests advance the clock and run frames themselves:
///
///     clock->AdvanceMilliseconds(20);
///     Engine::Frame();
class Engine {
public:
    /// Runs all steps of one frame, see `FramePoint`. `EngineFrame::Current()` contains the number and the times of the
    /// frame.
    static void Frame();

    /// Sets the speed of the game's time. 1 is normal and 0 stops it. A change applies from the next frame on.
    static void SetTimeScale(float scale) noexcept;
    /// The game time between two physics steps, in seconds.
    static constexpr float FixedStep = 0.02f;

    /// Destroys all nodes and resets all state. Only for tests.
    static void Reset();
};

}
