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

// After a long frame, further physics steps are skipped. Otherwise the next frame would be too long as well.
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

const std::vector<const FrameStep*>& Steps() {
    static const auto& steps = *[] {
        auto* sorted = new std::vector(Registered<FrameStep>());
        std::ranges::stable_sort(*sorted, {},
                                 [](const FrameStep* step) { return std::pair(step->Point, step->Order); });
        return sorted;
    }();
    return steps;
}

void Run(FramePoint first, FramePoint last) {
    for (const auto* step : Steps())
        if (step->Point >= first && step->Point <= last) Guarded(EngineLog, "Frame", step->Run);
}

void BeginFrame() {
    const double now = System::Clock().Elapsed().TotalSeconds();
    if (!state.hasBegun) {
        state.hasBegun = true;
        state.start = now - state.unscaledTime;
        ReceiveDeviceMessages();
    }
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

void Engine::Frame() {
    BeginFrame();
    const int steps = static_cast<int>(std::min((state.time - state.physicsTime) / FixedStep, 1e6));
    for (int i = 0; i < std::min(steps, MaxPhysicsSteps); ++i) Run(FramePoint::Physics, FramePoint::Physics);
    state.physicsTime += steps * double{FixedStep};
    Run(FramePoint::PointerEvents, FramePoint::Freeing);
}

float Engine::TimeScale() noexcept { return state.timeScale; }
void Engine::SetTimeScale(float scale) noexcept { state.timeScale = std::max(scale, 0.0f); }

void Engine::Reset() {
    Run(FramePoint::Reset, FramePoint::Reset);
    state = State();
    EngineFrame::Begin({});
    TimeCore::Reset();
}

}
