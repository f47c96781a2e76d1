#pragma once

#include "system/AlarmList.h"
#include "system/Clock.h"

namespace vantrel {

/// A clock that stands still until a test moves it on. It starts at noon on 1 January 2020 UTC.
class SteppedClock : public Implements<Object, IClock> {
public:
    DateTime UtcNow() const override;
    TimeSpan Elapsed() const override;

    /// Moves time on. Timers that come due call back on this thread, one after another, each at its own time; threads
    /// that wait for no longer than this wake up.
    void Advance(TimeSpan span);
    void AdvanceMilliseconds(int64_t milliseconds) { Advance(TimeSpan(milliseconds * TimeSpan::TicksPerMillisecond)); }
    /// As a device that is switched off for a while: what came due meanwhile does so late, with the next step.
    void Sleep(TimeSpan span);
    /// As the user does who sets the device's clock: nothing comes due by it.
    void SetUtcNow(DateTime now);
    /// Until so many threads wait for time to pass.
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
