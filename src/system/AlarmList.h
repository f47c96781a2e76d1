#pragma once

#include <map>
#include <unordered_map>

#include "system/Clock.h"

namespace vantrel {

/// The alarms that a clock has to ring, the earliest first, equal ones as they were set. Its clock locks it.
class AlarmList {
public:
    void Set(const Ref<IAlarm>& alarm, TimeSpan at);
    /// The alarm comes back to be let go where no lock is held.
    Ref<IAlarm> Cancel(const Ref<IAlarm>& alarm);
    /// When the next is due; `TimeSpan::MaxValue` for none.
    TimeSpan Next() const;
    /// The first that is due by then, taken out; absent when none is.
    Ref<IAlarm> Take(TimeSpan now);

private:
    using Place = std::pair<TimeSpan, uint64_t>;

    std::map<Place, Ref<IAlarm>> _byTime;
    std::unordered_map<const IAlarm*, Place> _places;
    uint64_t _count = 0;
};

}
