/*
 * Registers the subscription settings under short keys for serialization.
 */
#include "model/market/SubscriptionSettings.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(SubscriptionSettings, Object,
    FIELD(Enabled, "e"),
    FIELD(PeriodInDays, "p"))

}
