#pragma once

#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// Where purchases and subscriptions of one store are reported to.
class BillingPaymentSettings : public Object {
    VANTREL_OBJECT(BillingPaymentSettings)
    String StartUrl;
    String ProcessUrl;
    String CheckSubscriptionUrl;
    String StartSubscriptionUrl;
    String ProcessSubscriptionUrl;
};

/// The billing service for each store, as the sign-in tells it.
class BillingSettings : public Object {
    VANTREL_OBJECT(BillingSettings)
    Ref<BillingPaymentSettings> Google;
    Ref<BillingPaymentSettings> Apple;
    /// For development.
    Ref<BillingPaymentSettings> Editor;
};

}
