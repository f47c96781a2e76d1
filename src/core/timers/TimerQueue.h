#pragma once

// The game doesn't use this: a timer is a `PoolTimer`, or an interval one of `ThreadingIntervalTimer.h`.

#include "core/timers/ThreadingTimer.h"

namespace vantrel {

/// What the timer queue runs. Milliseconds, -1 for never.
class ITimerQueueItem : public Interface {
public:
    virtual int64_t DueTime() const = 0;
    virtual int64_t Period() const = 0;
    virtual void Execute() = 0;
};

/// Runs items on the main thread, in the first frame after they come due. One that throws is logged and removed.
class TimerQueue {
public:
    static void Add(const Ref<ITimerQueueItem>& timer);
    static void Remove(const Ref<ITimerQueueItem>& timer);
};

/// A timer that calls back on the main thread. The queue holds it until it has made its last call or is disposed.
class RoutineTimer : public Implements<Object, ITimer, ITimerQueueItem> {
public:
    explicit RoutineTimer(Action<> callback, int64_t dueTime = -1, int64_t period = -1);

    using ITimer::Change;
    bool Change(int64_t dueTime, int64_t period) override;
    void Dispose() override { TimerQueue::Remove(Ref(this)); }

    int64_t DueTime() const override { return _dueTime; }
    int64_t Period() const override { return _period; }
    void Execute() override { _callback(); }

private:
    Action<> _callback;
    int64_t _dueTime;
    int64_t _period;
};

}
