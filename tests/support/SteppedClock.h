#pragma once

#include "system/AlarmList.h"
#include "system/Clock.h"

namespace vantrel {

/// A clock that stands still until the test advances it. It starts at noon on 1 January 2020 UTC.
class SteppedClock : public Implements<Object, IClock> {
public:
    DateTime UtcNow() const override;
    TimeSpan Elapsed() const override;

    /// Advances the time. Runs the timers that expire on this thread, in the right order. Each timer sees the time at
    /// which it expires. Threads that wait for a time before the new one continue.
    void Advance(TimeSpan span);
    void AdvanceMilliseconds(int64_t milliseconds) { Advance(TimeSpan(milliseconds * TimeSpan::TicksPerMillisecond)); }
    /// Simulates a device that sleeps. Timers that expire meanwhile run late, at the next `Advance`.
    void Sleep(TimeSpan span);
    /// Simulates a user who changes the device's clock. No timer expires because of this.
    void SetUtcNow(DateTime now);
    /// Waits until this number of threads waits for the clock.
    void AwaitWaiting(int count) const;

    void Wait(std::condition_variable& changed, std::unique_lock<std::mutex>& lock, TimeSpan until) override;
    void SetAlarm(const Ref<IAlarm>& alarm, TimeSpan at) override;
    void CancelAlarm(const Ref<IAlarm>& alarm) override;

private:
    mutable std::mutex _mutex;
    AlarmList _alarms;
    DateTime _start{2020, 1, 1, 12, 0, 0, 0, DateTimeKind::Utc};
    TimeSpan _elapsed;
    std::atomic<int> _waiting = 0;
};

}
