/*
 * Guards a flag with a mutex. Waiting threads check it again after each wakeup, so an early
 * Reset() keeps them waiting.
 */
#include "system/WaitEvent.h"

#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

void WaitEvent::Set() {
    const std::lock_guard lock(_mutex);
    _set = true;
    _changed.notify_all();
}

void WaitEvent::Reset() {
    const std::lock_guard lock(_mutex);
    _set = false;
}

void WaitEvent::Wait() {
    std::unique_lock lock(_mutex);
    while (!_set) _changed.wait(lock);
}

bool WaitEvent::Wait(int64_t milliseconds) {
    auto& clock = System::Clock();
    // A fixed deadline, so early wakeups don't prolong the wait. With 0, returns the flag at once.
    const auto until = clock.Elapsed() + TimeSpan(milliseconds * TimeSpan::TicksPerMillisecond);
    std::unique_lock lock(_mutex);
    while (!_set && clock.Elapsed() < until) clock.Wait(_changed, lock, until);
    return _set;
}

}
