#pragma once

// The game's timers are `PoolTimer` and those of `ThreadingIntervalTimer.h` instead.

#include "core/timers/ThreadingTimer.h"

namespace vantrel {

/// An item of the timer queue. `DueTime` is the time until the first call, and `Period` is the time between two calls,
/// both in milliseconds. A period of -1 means that there is only one call.
class ITimerQueueItem : public Interface {
public:
    virtual int64_t DueTime() const = 0;
    virtual int64_t Period() const = 0;
    virtual void Execute() = 0;
};

/// Runs items on the main thread, in the first frame after their time has come. If an item throws, the exception is
/// logged and the item is removed.
class TimerQueue {
public:
    static void Add(const Ref<ITimerQueueItem>& timer);
    static void Remove(const Ref<ITimerQueueItem>& timer);
};

/// A timer that calls its callback on the main thread. The queue keeps the timer alive until its last call, or until
/// Dispose() is called.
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
