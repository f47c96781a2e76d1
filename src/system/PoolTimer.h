#pragma once

#include "base/Action.h"

namespace vantrel {

class TimeSpan;

/// Calls a function on a pool thread after some time (`dueTime`). If a period is given, repeats the call after each
/// period. A call that takes longer than the period doesn't delay the next one, so both run at the same time. The timer
/// starts when it is created. After Dispose(), or when the timer is destroyed, no more calls start.
class PoolTimer : public Object {
public:
    static constexpr int64_t Never = -1;

    /// All times are in milliseconds. If the period is 0 or `Never`, there is only one call.
    explicit PoolTimer(Action<> callback, int64_t dueTime = Never, int64_t period = Never);
    ~PoolTimer() override;

    /// Restarts the timer with new times. Returns false if the timer is disposed.
    bool Change(int64_t dueTime, int64_t period = Never);
    void Dispose();

private:
    class Alarm;
    Ref<Alarm> _alarm;
};

}
