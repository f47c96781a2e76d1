#include "core/TimeCore.h"

namespace vantrel {

constinit EngineFrame EngineFrame::_current;

namespace {

/// The time and the frame duration that `TimeCore` has returned last. They are used if the engine's new values jump.
struct Times {
    float time = 0;
    float delta = 0.005f;

    float Time(float now) noexcept { return now < time ? time + delta : time = now; }
    float Delta(float now) noexcept {
        constexpr float LongestJump = 0.5f;
        return now < 0 || now - delta > LongestJump ? delta : delta = now;
    }
};

constinit Times scaled, unscaled;

}

float TimeCore::Time() noexcept { return scaled.Time(EngineFrame::Current().Time); }
float TimeCore::UnscaledTime() noexcept { return unscaled.Time(EngineFrame::Current().UnscaledTime); }
float TimeCore::DeltaTime() noexcept { return scaled.Delta(EngineFrame::Current().DeltaTime); }
float TimeCore::UnscaledDeltaTime() noexcept { return unscaled.Delta(EngineFrame::Current().UnscaledDeltaTime); }
void TimeCore::Reset() noexcept { scaled = unscaled = Times(); }

}
