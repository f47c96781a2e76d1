#pragma once

#include <functional>
#include <optional>

#include "model/player/NormalizationWrapper.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

/// Of the elements whose time, a member or what a function of them gives, isn't later than `time`, the earliest; `time`
/// is lowered to its own. The last of several at one time, which decides the order in which things happen. Null when
/// none is due. What the engine has dropped stays out.
template <class Items, class TimeOf>
typename Items::value_type FindNextDue(const UserEditGuard& user, const Items& items, TimeOf timeOf, DateTime& time) {
    typename Items::value_type next;
    if (!items) return next;
    for (const auto& item : items) {
        if (!item) continue;
        const std::optional<DateTime> due = std::invoke(timeOf, *item);
        if (!due || *due > time || user.Normalization().IsDropped(item.Get())) continue;
        next = item;
        time = *due;
    }
    return next;
}

}
