#pragma once

#include <functional>
#include <optional>

#include "model/player/NormalizationWrapper.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

/// Finds the element that is due first, but not later than `time`. Returns this element, and sets `time` to the time
/// when it is due. Returns null, and keeps `time`, if there is no such element. If several elements are due at the same
/// time, returns the last one.
///
/// `timeOf` is a member or a function that returns when an element is due. If the event of an element has failed, the
/// element is ignored from then on, because the event would fail again and again.
template <class Items, class TimeOf>
typename Items::value_type FindNextDueAndTime(const UserEditGuard& user, const Items& items, TimeOf timeOf,
                                              DateTime& time) {
    typename Items::value_type next;
    if (!items) return next;
    for (const auto& item : items) {
        if (!item) continue;
        const std::optional<DateTime> dueTime = std::invoke(timeOf, *item);
        if (!dueTime || *dueTime > time || user.Normalization().IsDropped(item.Get())) continue;
        next = item;
        time = *dueTime;
    }
    return next;
}

}
