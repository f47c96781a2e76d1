/*
 * Holds the measured days of the alliance, and separately the day whose bonus the player claimed
 * last.
 */
#pragma once

#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class AllianceActivityDayHistory;

class AllianceActivityData : public Object {
    VANTREL_OBJECT(AllianceActivityData)
    std::optional<DateTime> LastActivityDate;
    /* Percents() reads the last entry as the latest day. */
    List<Ref<AllianceActivityDayHistory>> Histories;
};

class UserAllianceActivityData : public Object {
    VANTREL_OBJECT(UserAllianceActivityData)
    Ref<AllianceActivityDayHistory> LastActivatedBonusFromDay;
};

}
