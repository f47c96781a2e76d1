#include "engine/application/EngineApplication.h"

#include <algorithm>

#include "engine/Engine.h"
#include "engine/FrameStep.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

namespace {

constexpr int32_t UnseenFrameRate = 5;

struct State {
    int32_t frameRate = 60;
    TimeSpan nextFrame;  // by the clock's `Elapsed`
    bool isSeen = true;
    bool isQuitting = false;
};
constinit State state;

}

VANTREL_FRAME_STEP(Reset, [] { state = State(); })

const EventNoExcept<bool>& EngineApplication::Paused() {
    static const auto& paused = *new EventNoExcept<bool>("EngineApplication.Paused");
    return paused;
}
const EventNoExcept<bool>& EngineApplication::Focused() {
    static const auto& focused = *new EventNoExcept<bool>("EngineApplication.Focused");
    return focused;
}
const EventNoExcept<>& EngineApplication::MemoryLow() {
    static const auto& low = *new EventNoExcept<>("EngineApplication.MemoryLow");
    return low;
}
const EventNoExcept<>& EngineApplication::Quitting() {
    static const auto& quitting = *new EventNoExcept<>("EngineApplication.Quitting");
    return quitting;
}

int32_t EngineApplication::FrameRate() noexcept { return state.frameRate; }
void EngineApplication::SetFrameRate(int32_t rate) noexcept { state.frameRate = std::max(rate, 1); }
void EngineApplication::Quit() noexcept { state.isQuitting = true; }
bool EngineApplication::IsQuitting() noexcept { return state.isQuitting; }

bool EngineApplication::IsSeen() noexcept { return state.isSeen; }
void EngineApplication::SetSeen(bool isSeen) {
    if (std::exchange(state.isSeen, isSeen) != isSeen) Paused().Dispatch(!isSeen);
}

void EngineApplication::WaitForFrame() {
    auto& clock = System::Clock();
    std::mutex mutex;
    std::condition_variable never;
    std::unique_lock lock(mutex);
    while (clock.Elapsed() < state.nextFrame) clock.Wait(never, lock, state.nextFrame);
    // One that took too long isn't made up for by hasty ones.
    const int32_t rate = state.isSeen ? state.frameRate : std::min(state.frameRate, UnseenFrameRate);
    const auto length = TimeSpan(TimeSpan::TicksPerSecond / rate);
    const auto now = clock.Elapsed();
    state.nextFrame = (now - state.nextFrame < length ? state.nextFrame : now) + length;
}

void EngineApplication::Run() {
    while (!state.isQuitting) {
        WaitForFrame();
        Engine::Frame();
    }
    Quitting().Dispatch();
}

}
