#pragma once

#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

/// The addresses of the billing service for one store. The client sends a request to the service before the player
/// pays, and another one afterwards, so that the service checks the payment.
class BillingPaymentSettings : public Object {
    VANTREL_OBJECT(BillingPaymentSettings)
    String StartUrl;
    String ProcessUrl;
    String CheckSubscriptionUrl;
    String StartSubscriptionUrl;
    String ProcessSubscriptionUrl;
};

/// The billing addresses for each store. The game server sends them at the sign-in.
class BillingSettings : public Object {
    VANTREL_OBJECT(BillingSettings)
    Ref<BillingPaymentSettings> Google;
    Ref<BillingPaymentSettings> Apple;
    /// The addresses for a developer's machine, which has a simulated store.
    Ref<BillingPaymentSettings> Editor;
};

}
