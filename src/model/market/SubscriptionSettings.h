#pragma once

#include "base/Object.h"

namespace vantrel {

class SubscriptionSettings : public Object {
    VANTREL_OBJECT(SubscriptionSettings)
    bool Enabled = false;
    /// How long each of the bonuses lasts.
    double PeriodInDays = 0;
};

}
