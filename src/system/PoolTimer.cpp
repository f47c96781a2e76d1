#include "system/PoolTimer.h"

#include <mutex>

#include "base/Exception.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

class PoolTimer::Alarm : public Implements<Object, IAlarm> {
public:
    explicit Alarm(Action<> callback) : _clock(&System::Clock()), _callback(std::move(callback)) {}

    bool Change(int64_t dueTime, int64_t period) {
        const std::lock_guard lock(_mutex);
        if (!_callback) return false;
        _period = TimeSpan(std::max<int64_t>(period, 0) * TimeSpan::TicksPerMillisecond);
        if (dueTime == Never) {
            _due = TimeSpan::MaxValue();
            _clock->CancelAlarm(this);
        } else {
            SetDue(_clock->Elapsed() + TimeSpan(dueTime * TimeSpan::TicksPerMillisecond));
        }
        return true;
    }

    void Dispose() {
        Action<> callback;  // destroyed after unlocking, because its destructor may run any code
        const std::lock_guard lock(_mutex);
        std::swap(callback, _callback);
        _clock->CancelAlarm(this);
    }

    void Ring() override {
        Action<> callback;
        {
            const std::lock_guard lock(_mutex);
            const auto now = _clock->Elapsed();
            // Change() may have set a later time, or stopped the timer, while the clock was already starting this call.
            // So don't call the callback before `_due`.
            if (now < _due) return;
            if (_period == TimeSpan::Zero())
                _due = TimeSpan::MaxValue();
            else  // skips calls that were missed while the machine was suspended
                SetDue(std::max(_due + _period, now));
            callback = _callback;
        }
        callback.SafeInvoke();
    }

private:
    /// Plans the next call. `due` is a time of the clock's Elapsed().
    void SetDue(TimeSpan due) {
        _due = due;
        _clock->SetAlarm(this, due);
    }

    const Ref<IClock> _clock;
    std::mutex _mutex;
    Action<> _callback;
    TimeSpan _due = TimeSpan::MaxValue();
    TimeSpan _period;
};

PoolTimer::PoolTimer(Action<> callback, int64_t dueTime, int64_t period) {
    if (!callback) throw ArgumentNullException("callback");
    _alarm = New<Alarm>(std::move(callback));
    Change(dueTime, period);
}

PoolTimer::~PoolTimer() {
    if (_alarm) _alarm->Dispose();
}

bool PoolTimer::Change(int64_t dueTime, int64_t period) {
    // The longest time is the largest unsigned 32-bit number minus 1. The largest number itself is excluded, because a
    // 32-bit -1 (`Never`) has the same bits.
    constexpr int64_t Longest = 4'294'967'294;
    if (dueTime < Never || dueTime > Longest) throw ArgumentOutOfRangeException("dueTime");
    if (period < Never || period > Longest) throw ArgumentOutOfRangeException("period");
    return _alarm->Change(dueTime, period);
}

void PoolTimer::Dispose() { _alarm->Dispose(); }

}
