#pragma once

#include <map>
#include <unordered_map>

#include "system/Clock.h"

namespace vantrel {

/// The alarms of a clock, sorted by their time. Alarms with the same time keep the order in which they were set. This
/// class isn't thread-safe, so the clock must hold a lock while it uses the list.
class AlarmList {
public:
    void Set(const Ref<IAlarm>& alarm, TimeSpan at);
    /// Removes an alarm and returns it, or null if it isn't in the list. Keep the result until the clock's lock is
    /// released. Otherwise the alarm may be destroyed under the lock, and a deadlock follows if its destructor uses the
    /// clock.
    Ref<IAlarm> Cancel(const Ref<IAlarm>& alarm);
    /// Returns the time of the next alarm, or `TimeSpan::MaxValue` if there is none.
    TimeSpan Next() const;
    /// Removes and returns the first alarm whose time has come, or null if there is none.
    Ref<IAlarm> Take(TimeSpan now);

private:
    using Place = std::pair<TimeSpan, uint64_t>;

    std::map<Place, Ref<IAlarm>> _byTime;
    std::unordered_map<const IAlarm*, Place> _places;
    uint64_t _count = 0;
};

}
