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
/// After this time without input, the frame rate is halved. The time is long enough for movements that the player has
/// caused, such as scrolling, to end at the full frame rate.
constexpr TimeSpan IdleAfter = TimeSpan(3 * TimeSpan::TicksPerSecond);

struct State {
    int32_t frameRate = 60;
    TimeSpan nextFrame;  // `nextFrame` and `lastInput` are times of `System::Clock().Elapsed()`
    TimeSpan lastInput;
    bool isSeen = true;
};
constinit State state;

/// True after `Quit`. A signal handler can call `Quit` while the interrupted code holds a lock, and would then wait for
/// this lock forever. So this variable must work without a lock.
constinit std::atomic<bool> isQuitting = false;
static_assert(std::atomic<bool>::is_always_lock_free);

/// Returns how many frames per second are drawn. A hidden window and an idle player need fewer.
int32_t CurrentFrameRate(TimeSpan now) {
    if (!state.isSeen) return std::min(state.frameRate, UnseenFrameRate);
    const bool isIdle = now - state.lastInput > IdleAfter;
    return isIdle ? std::max(state.frameRate / 2, 1) : state.frameRate;
}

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

void EngineApplication::SetFrameRate(int32_t rate) noexcept { state.frameRate = std::max(rate, 1); }
void EngineApplication::Quit() noexcept { isQuitting = true; }
bool EngineApplication::IsQuitting() noexcept { return isQuitting; }

void EngineApplication::ReportInput() { state.lastInput = System::Clock().Elapsed(); }

bool EngineApplication::IsSeen() noexcept { return state.isSeen; }
void EngineApplication::SetSeen(bool isSeen) {
    if (std::exchange(state.isSeen, isSeen) != isSeen) Paused().Dispatch(!isSeen);
}

/// Also decides when the frame after the next one is due.
void EngineApplication::WaitForFrame() {
    auto& clock = System::Clock();
    // The clock can only wait together with a condition variable. Nobody notifies this one, so the wait ends when the
    // time is reached.
    std::condition_variable unused;
    std::mutex mutex;
    std::unique_lock lock(mutex);
    while (clock.Elapsed() < state.nextFrame) clock.Wait(unused, lock, state.nextFrame);

    const auto now = clock.Elapsed();
    const auto frameLength = TimeSpan(TimeSpan::TicksPerSecond / CurrentFrameRate(now));
    // Usually, frames are due at regular times. If this frame is late by a whole frame length or more, start again from
    // the current time. Otherwise the missed frames would run one after the other without a pause.
    const bool isLate = now - state.nextFrame >= frameLength;
    state.nextFrame = (isLate ? now : state.nextFrame) + frameLength;
}

void EngineApplication::Run() {
    while (!isQuitting) {
        WaitForFrame();
        Engine::Frame();
    }
    Quitting().Dispatch();
}

}
