/*
 * Registers both address types with their fields; each address field is given a name without the
 * "Url" that ends its member name.
 */
#include "model/payments/BillingSettings.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(BillingPaymentSettings, Object,
    FIELD(StartUrl, "Start"),
    FIELD(ProcessUrl, "Process"),
    FIELD(CheckSubscriptionUrl, "CheckSubscription"),
    FIELD(StartSubscriptionUrl, "StartSubscription"),
    FIELD(ProcessSubscriptionUrl, "ProcessSubscription"))

VANTREL_TYPE(BillingSettings, Object,
    FIELD(Google),
    FIELD(Apple),
    FIELD(Editor))

}
