/*
 * Ties the members of UserCyborgData to the short keys they are stored under; keep keys distinct
 * and unchanged.
 */
#include "model/map/UserCyborgData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserCyborgData, Object,
    FIELD(CyborgUserIds, "u"),
    FIELD(TodayCyborgsCreatedByMe, "c"),
    FIELD(TodayCyborgsCreatedByOtherUsers, "f"),
    FIELD(TodayCyborgsCreatedForUserIds, "o"),
    FIELD(MadeCyborgFromUserIds, "x"),
    FIELD(MadeCyborgForUserIds, "y"))

}
