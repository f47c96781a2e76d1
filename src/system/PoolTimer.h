#pragma once

#include "base/Action.h"

namespace vantrel {

class TimeSpan;

/// Calls back on a pool thread after a due time and then, if wanted, again and again. Calls may overlap when one takes
/// longer than the period. Counts from its making; dropped or disposed, it starts no further call.
class PoolTimer : public Object {
public:
    static constexpr int64_t Never = -1;

    /// Milliseconds. A period of 0 or `Never` means a single call.
    explicit PoolTimer(Action<> callback, int64_t dueTime = Never, int64_t period = Never);
    ~PoolTimer() override;

    /// Starts counting anew. False once disposed.
    bool Change(int64_t dueTime, int64_t period = Never);
    void Dispose();

private:
    class Alarm;
    Ref<Alarm> _alarm;
};

}
