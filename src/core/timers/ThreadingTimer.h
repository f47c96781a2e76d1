#pragma once

#include "base/TimeSpan.h"
#include "system/PoolTimer.h"

namespace vantrel {

/// Calls a function once or repeatedly. `dueTime` is the time until the first call, and `period` is the time between
/// two calls, both in milliseconds. If `dueTime` is -1, the function is never called. If `period` is 0 or -1, it is
/// called only once.
class ITimer : public Interface {
public:
    /// Restarts the timer with new times. Returns false if the timer is disposed.
    virtual bool Change(int64_t dueTime, int64_t period) = 0;
    bool Change(TimeSpan dueTime, TimeSpan period) {
        return Change(dueTime.Ticks() / TimeSpan::TicksPerMillisecond, period.Ticks() / TimeSpan::TicksPerMillisecond);
    }
    /// Stops the timer: no more calls start after this.
    virtual void Dispose() = 0;
};

/// A timer that calls its function on a pool thread. If a call takes longer than the period, the next call doesn't wait
/// for it, so both run at the same time. Exceptions are logged.
class ThreadingTimer : public Implements<Object, ITimer> {
public:
    ThreadingTimer(Action<> callback, int64_t dueTime, int64_t period)
        : _timer(New<PoolTimer>(std::move(callback), dueTime, period)) {}

    using ITimer::Change;
    bool Change(int64_t dueTime, int64_t period) override { return _timer->Change(dueTime, period); }
    void Dispose() override { _timer->Dispose(); }

private:
    Ref<PoolTimer> _timer;
};

/// Creates timers. The caller must keep the timer alive, because it stops when it is destroyed.
class CommonTimerCreator {
public:
    /// Creates a timer and starts it, unless its due time is `Never`. Times are in milliseconds.
    static Ref<ITimer> Create(Action<> callback, int64_t dueTime = PoolTimer::Never,
                              int64_t period = PoolTimer::Never) {
        return New<ThreadingTimer>(std::move(callback), dueTime, period);
    }
    static Ref<ITimer> Create(Action<> callback, TimeSpan dueTime, TimeSpan period) {
        return Create(std::move(callback), dueTime.Ticks() / TimeSpan::TicksPerMillisecond,
                      period.Ticks() / TimeSpan::TicksPerMillisecond);
    }
};

}
