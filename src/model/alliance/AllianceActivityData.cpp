/*
 * Maps the activity data of the alliance and of the player to short field keys.
 */
#include "model/alliance/AllianceActivityData.h"

#include "base/Register.h"
#include "model/alliance/AllianceActivityDayHistory.h"

namespace vantrel {

VANTREL_TYPE(AllianceActivityData, Object,
    FIELD(LastActivityDate, "a"),
    FIELD(Histories, "h"))

VANTREL_TYPE(UserAllianceActivityData, Object,
    FIELD(LastActivatedBonusFromDay, "b"))

}
