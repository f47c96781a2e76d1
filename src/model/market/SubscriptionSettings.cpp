#include "model/market/SubscriptionSettings.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(SubscriptionSettings, Object, nullptr,
    FIELD(Enabled, "e"),
    FIELD(PeriodInDays, "p"))

}
