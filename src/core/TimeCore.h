#pragma once

#include <cstdint>

namespace vantrel {

/// What the engine says about the frame that is being made. Times in seconds; the unscaled ones go on while the game's
/// time is slowed or stopped.
struct EngineFrame {
    int32_t Number = 0;  // since the start
    float Time = 0;
    float UnscaledTime = 0;
    float DeltaTime = 0;
    float UnscaledDeltaTime = 0;

    static const EngineFrame& Current() noexcept { return _current; }
    /// The engine calls it when a frame begins.
    static void Begin(const EngineFrame& frame) noexcept { _current = frame; }

private:
    static EngineFrame _current;
};

/// The frame's times for animations, cameras and gestures, without the engine's jumps: time doesn't run back, and a
/// frame that took half a second longer than the one before counts like that one. For the main thread.
class TimeCore {
public:
    static float Time() noexcept;
    static float UnscaledTime() noexcept;
    static float DeltaTime() noexcept;
    static float UnscaledDeltaTime() noexcept;
    /// Forgets the values given so far. For tests.
    static void Reset() noexcept;
};

}
