#include "engine/Engine.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "core/Guarded.h"
#include "core/TimeCore.h"
#include "engine/EngineLog.h"
#include "engine/FrameStep.h"
#include "engine/device/PluginsHelper.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

namespace {

// The maximum number of physics steps in one frame. After a long frame, many steps are due. Running all of them would
// make the next frame long as well, so the rest is skipped.
constexpr int MaxPhysicsSteps = 10;

struct State {
    bool hasBegun = false;
    double start = 0;  // the time of the clock, in seconds
    double time = 0;
    double unscaledTime = 0;
    double physicsTime = 0;
    float timeScale = 1;
};
constinit State state;

/// Returns the steps of a frame in the order in which they run.
const std::vector<const FrameStep*>& Steps() {
    // The list is never freed, so that it can still be used while the program destroys its static objects.
    static const auto& steps = *[] {
        auto* sorted = new std::vector(Registered<FrameStep>());
        std::ranges::stable_sort(*sorted, {},
                                 [](const FrameStep* step) { return std::pair(step->Point, step->Order); });
        return sorted;
    }();
    return steps;
}

/// Runs the steps of all frame points from `first` to `last`, including these two.
void Run(FramePoint first, FramePoint last) {
    for (const auto* step : Steps())
        if (step->Point >= first && step->Point <= last) Guarded(EngineLog, "Frame", step->Run);
}

/// Runs the steps of one frame point.
void Run(FramePoint point) { Run(point, point); }

/// Begins a frame: advances the game time and the frame number. Game time runs faster or slower than real time if the
/// time scale isn't 1. In the first frame, the game also starts to receive messages from the device, for example from
/// Android.
void BeginFrame() {
    const double now = System::Clock().Elapsed().TotalSeconds();
    // The game's time is 0 in the first frame, however long the program has already been running.
    if (!state.hasBegun) {
        state.hasBegun = true;
        state.start = now;
        ReceiveDeviceMessages();
    }
    // The game's time never goes back, even if a test replaces the clock by one with an earlier time.
    const double unscaled = std::max(now - state.start, state.unscaledTime);
    const double delta = unscaled - state.unscaledTime;
    state.unscaledTime = unscaled;
    state.time += delta * state.timeScale;
    EngineFrame::Begin({.Number = EngineFrame::Current().Number + 1,
                        .Time = static_cast<float>(state.time),
                        .UnscaledTime = static_cast<float>(unscaled),
                        .DeltaTime = static_cast<float>(delta * state.timeScale),
                        .UnscaledDeltaTime = static_cast<float>(delta)});
}

}

/// Runs one frame: advances the time, runs the physics steps that are due, and then all other steps.
void Engine::Frame() {
    BeginFrame();
    // Each physics step covers 0.02 seconds of game time. So a short frame may need no step, and a long frame several.
    // After a very long pause, the number of steps could be too large for an `int`, so limit it.
    constexpr double MaxDueSteps = 1e6;
    const int dueSteps = static_cast<int>(std::min((state.time - state.physicsTime) / FixedStep, MaxDueSteps));
    for (int i = 0; i < std::min(dueSteps, MaxPhysicsSteps); ++i) Run(FramePoint::Physics);
    // Only `MaxPhysicsSteps` steps have run. Count the other due steps as well, so that the next frames don't run them.
    state.physicsTime += dueSteps * double{FixedStep};
    // Run all other steps of the frame. `PointerEvents` is the first frame point after the physics, and `Freeing` is
    // the last.
    Run(FramePoint::PointerEvents, FramePoint::Freeing);
}

void Engine::SetTimeScale(float scale) noexcept { state.timeScale = std::max(scale, 0.0f); }

void Engine::Reset() {
    Run(FramePoint::Reset);
    state = State();
    EngineFrame::Begin({});
    TimeCore::Reset();
}

}
