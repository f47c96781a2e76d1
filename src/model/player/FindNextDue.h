#pragma once

#include <functional>
#include <optional>

#include "model/player/NormalizationWrapper.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

/// Finds the element with the earliest time. Returns this element and sets `time` to its time. Returns null if there is
/// no element, or if the earliest time is after `time`. `timeOf` is a member or a function that returns the time of an
/// element. If several elements have an equal time, the last one is returned. Elements whose events have failed before
/// are ignored.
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
