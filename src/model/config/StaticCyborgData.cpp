/*
 * Pairs the limits for cyborgs with the short string keys that identify them.
 */
#include "model/config/StaticCyborgData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(StaticCyborgData, Object,
    FIELD(CyborgsCreatedDailyLimit, "c"),
    FIELD(CyborgsCreatedForOtherUsersDailyLimit, "f"),
    FIELD(CyborgsLimit, "l"))

}
