#include "support/SteppedClock.h"

#include "support/Await.h"
#include "system/Threads.h"

namespace vantrel {

DateTime SteppedClock::UtcNow() const {
    const std::lock_guard lock(_mutex);
    return _start + _elapsed;
}

TimeSpan SteppedClock::Elapsed() const {
    const std::lock_guard lock(_mutex);
    return _elapsed;
}

void SteppedClock::Advance(TimeSpan span) {
    std::unique_lock lock(_mutex);
    const auto end = _elapsed + span;
    while (_alarms.Next() <= end) {
        _elapsed = std::max(_elapsed, _alarms.Next());
        const auto alarm = _alarms.Take(_elapsed);
        lock.unlock();
        RunGuarded([&] { alarm->Ring(); });
        lock.lock();
    }
    _elapsed = end;
}

void SteppedClock::Sleep(TimeSpan span) {
    const std::lock_guard lock(_mutex);
    _elapsed += span;
}

void SteppedClock::SetUtcNow(DateTime now) {
    const std::lock_guard lock(_mutex);
    _start = now - _elapsed;
}

void SteppedClock::AwaitWaiting(int count) const {
    Await([&] { return _waiting >= count; });
}

void SteppedClock::Wait(std::condition_variable& changed, std::unique_lock<std::mutex>& lock, TimeSpan until) {
    // `Advance` can't wake this thread, because it would need the lock of the caller. So the thread wakes up after a
    // millisecond, and the caller checks again whether it must wait.
    ++_waiting;
    changed.wait_for(lock, std::chrono::milliseconds(1));
    --_waiting;
}

void SteppedClock::SetAlarm(const Ref<IAlarm>& alarm, TimeSpan at) {
    const std::lock_guard lock(_mutex);
    _alarms.Set(alarm, at);
}

void SteppedClock::CancelAlarm(const Ref<IAlarm>& alarm) {
    Ref<IAlarm> cancelled;
    const std::lock_guard lock(_mutex);
    cancelled = _alarms.Cancel(alarm);
}

}
