#pragma once

#include "base/TimeSpan.h"
#include "system/PoolTimer.h"

namespace vantrel {

/// Calls back after a due time and then, if wanted, again and again. Times in milliseconds: a due time of -1 never
/// comes, a period of 0 or -1 means a single call.
class ITimer : public Interface {
public:
    /// Starts counting anew.
    virtual bool Change(int64_t dueTime, int64_t period) = 0;
    bool Change(TimeSpan dueTime, TimeSpan period) {
        return Change(dueTime.Ticks() / TimeSpan::TicksPerMillisecond, period.Ticks() / TimeSpan::TicksPerMillisecond);
    }
    /// No further call starts.
    virtual void Dispose() = 0;
};

/// On a pool thread, where calls may overlap when one takes longer than the period. What they throw is logged.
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

/// Makes the timers of the system. Whoever makes one holds it, for it ends with its last reference.
class CommonTimerCreator {
public:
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
