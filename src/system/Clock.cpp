#include "system/Clock.h"

#include <time.h>

#include <chrono>

#include "system/AlarmList.h"
#include "system/System.h"
#include "system/Thread.h"
#include "system/Threads.h"
#include "system/Usual.h"

namespace vantrel {

namespace {

int64_t Read(clockid_t clock) {
    timespec time;
    clock_gettime(clock, &time);
    return time.tv_sec * TimeSpan::TicksPerSecond + time.tv_nsec / 100;
}

class MachineClock : public Implements<Object, IClock> {
public:
    DateTime UtcNow() const override {
        return DateTime(DateTime::UnixEpochTicks + Read(CLOCK_REALTIME), DateTimeKind::Utc);
    }
    /// Also counts the time while the machine is suspended, because the game on the server goes on during this time.
    TimeSpan Elapsed() const override { return TimeSpan(Read(CLOCK_BOOTTIME)); }

    void Wait(std::condition_variable& changed, std::unique_lock<std::mutex>& lock, TimeSpan until) override {
        // A sleeping thread doesn't notice how long the machine was suspended. So it wakes up at least once a minute.
        const auto now = Elapsed();
        const auto waitingTime = std::min(until, now + TimeSpan(0, 1, 0)) - now;
        if (waitingTime > TimeSpan::Zero()) changed.wait_for(lock, std::chrono::nanoseconds(waitingTime.Ticks() * 100));
    }

    void SetAlarm(const Ref<IAlarm>& alarm, TimeSpan at) override {
        const std::lock_guard lock(_mutex);
        _alarms.Set(alarm, at);
        if (!_thread) _thread = New<Thread>("alarms", Action<>(this, &MachineClock::RingAlarms));
        // The thread wakes up at `_wakeAt` anyway. Wake it now only if this alarm rings earlier.
        if (at < _wakeAt) _changed.notify_one();
    }
    void CancelAlarm(const Ref<IAlarm>& alarm) override {
        Ref<IAlarm> cancelled;
        const std::lock_guard lock(_mutex);
        cancelled = _alarms.Cancel(alarm);
    }

private:
    void RingAlarms() {
        std::unique_lock lock(_mutex);
        for (;;) {
            if (auto alarm = _alarms.Take(Elapsed())) {
                lock.unlock();
                System::Threads().Run([alarm = std::move(alarm)] { alarm->Ring(); });
                lock.lock();
                continue;
            }
            _wakeAt = _alarms.Next();
            Wait(_changed, lock, _wakeAt);
            _wakeAt = TimeSpan::MinValue();
        }
    }

    std::mutex _mutex;
    std::condition_variable _changed;
    AlarmList _alarms;
    TimeSpan _wakeAt = TimeSpan::MinValue();
    Ref<Thread> _thread;
};

}

Ref<IClock> UsualClock() { return New<MachineClock>(); }

}
