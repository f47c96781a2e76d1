#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class Subscription;

class SubscriptionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"SubscriptionWrapper.OnChanged"};
    const UserEvent<> OnStatusChanged{"SubscriptionWrapper.OnStatusChanged"};

    /// Null when the player never subscribed.
    Ref<Subscription> Current() const;
    bool IsActive() const;
    /// Whether what is left of the insurance covers that.
    bool HasEnoughInsurance(double goldMoney) const;
};

class SubscriptionWrapper : public SubscriptionWrapperReadOnly {
public:
    using SubscriptionWrapperReadOnly::SubscriptionWrapperReadOnly;

    void UseInsurance(double goldMoney);
    void UnuseInsurance(double goldMoney) { UseInsurance(-goldMoney); }
};

}
