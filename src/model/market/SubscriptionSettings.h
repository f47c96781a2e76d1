#pragma once

#include "base/Object.h"

namespace vantrel {

class SubscriptionSettings : public Object {
    VANTREL_OBJECT(SubscriptionSettings)
    bool Enabled = false;
    /// Length of a bonus period in days.
    double PeriodInDays = 0;
};

}
