#pragma once

#include <cstdint>

namespace vantrel {

/// The number and times of the current frame. Times are in seconds. The unscaled times also continue while the game's
/// time is slowed down or stopped.
struct EngineFrame {
    int32_t Number = 0;  // starts at 0 when the game starts
    float Time = 0;
    float UnscaledTime = 0;
    float DeltaTime = 0;
    float UnscaledDeltaTime = 0;

    static const EngineFrame& Current() noexcept { return _current; }
    /// Called by the engine when a frame begins.
    static void Begin(const EngineFrame& frame) noexcept { _current = frame; }

private:
    static EngineFrame _current;
};

/// The times of the current frame, for animations, cameras and gestures. Jumps of the engine's clock are hidden: the
/// time never goes back. If a frame takes over half a second longer than the frame before, DeltaTime() returns the
/// duration of the earlier frame instead. Can only be used on the main thread.
class TimeCore {
public:
    static float Time() noexcept;
    static float UnscaledTime() noexcept;
    static float DeltaTime() noexcept;
    static float UnscaledDeltaTime() noexcept;
    /// Forgets all earlier values. Only for tests.
    static void Reset() noexcept;
};

}
