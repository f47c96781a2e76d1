#include "engine/application/EngineApplication.h"

#include <algorithm>
#include <atomic>

#include "engine/Engine.h"
#include "engine/FrameStep.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

namespace {

constexpr int32_t UnseenFrameRate = 5;
/// After this time without input, the frame rate is halved. Movements that the player has caused, such as scrolling,
/// have stopped by then.
constexpr TimeSpan LookOnAfter = TimeSpan(3 * TimeSpan::TicksPerSecond);

struct State {
    int32_t frameRate = 60;
    TimeSpan nextFrame;  // `nextFrame` and `lastUse` are times of `System::Clock().Elapsed()`
    TimeSpan lastUse;
    bool isSeen = true;
};
constinit State state;

/// Signal handlers write this variable, so it must be lock-free.
constinit std::atomic<bool> isQuitting = false;
static_assert(std::atomic<bool>::is_always_lock_free);

}

VANTREL_FRAME_STEP(Reset, [] {
    state = State();
    isQuitting = false;
})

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
void EngineApplication::Quit() noexcept { isQuitting = true; }
bool EngineApplication::IsQuitting() noexcept { return isQuitting; }

void EngineApplication::NoteUse() { state.lastUse = System::Clock().Elapsed(); }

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
    // After a frame that took too long, don't hurry with the next ones.
    const auto now = clock.Elapsed();
    const int32_t rate = !state.isSeen                           ? std::min(state.frameRate, UnseenFrameRate)
                         : now - state.lastUse > LookOnAfter ? std::max(state.frameRate / 2, 1)
                                                             : state.frameRate;
    const auto length = TimeSpan(TimeSpan::TicksPerSecond / rate);
    state.nextFrame = (now - state.nextFrame < length ? state.nextFrame : now) + length;
}

void EngineApplication::Run() {
    while (!isQuitting) {
        WaitForFrame();
        Engine::Frame();
    }
    Quitting().Dispatch();
}

}
