/*
 * Links the VIP classes to short keys. A key counts only within its type: "a" is ActivatorId in
 * one and ActiveState in the other.
 */
#include "model/market/UserVipData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(VipState, Object,
    FIELD(StartTime, "s"),
    FIELD(EndTime, "e"),
    FIELD(ActivatorId, "a"),
    FIELD(Continue, "c"))

VANTREL_TYPE(UserVipData, Object,
    FIELD(VipPoints, "p"),
    FIELD(VipLevel, "l"),
    FIELD(ActiveState, "a"),
    FIELD(VipPointsToAdd, "y"),
    FIELD(VipPointsToAddNext, "t"),
    FIELD(DaysInSeries, "d"))

}
