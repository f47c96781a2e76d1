/*
 * Keeps each alarm in two maps that must change together: `_byTime` gives the next alarm, and
 * `_places` gives an alarm's key in `_byTime` for cancelling.
 */
#include "system/AlarmList.h"

namespace vantrel {

void AlarmList::Set(const Ref<IAlarm>& alarm, TimeSpan at) {
    // Cancel() drops the list's own reference, which may be the last one or the one that `alarm`
    // refers to.
    const Ref<IAlarm> held = alarm;
    Cancel(alarm);
    const Place place(at, _count++);
    _byTime.emplace(place, held);
    _places.emplace(held.Get(), place);
}

Ref<IAlarm> AlarmList::Cancel(const Ref<IAlarm>& alarm) {
    const auto found = _places.find(alarm.Get());
    if (found == _places.end()) return nullptr;
    auto node = _byTime.extract(found->second);
    _places.erase(found);
    return std::move(node.mapped());
}

TimeSpan AlarmList::Next() const { return _byTime.empty() ? TimeSpan::MaxValue() : _byTime.begin()->first.first; }

Ref<IAlarm> AlarmList::Take(TimeSpan now) {
    if (Next() > now || _byTime.empty()) return nullptr;
    auto node = _byTime.extract(_byTime.begin());
    _places.erase(node.mapped().Get());
    return std::move(node.mapped());
}

}
