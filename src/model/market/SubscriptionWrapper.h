#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SubscriptionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"SubscriptionWrapper.OnChanged"};
    const UserEvent<> OnStatusChanged{"SubscriptionWrapper.OnStatusChanged"};
};

class SubscriptionWrapper : public SubscriptionWrapperReadOnly {
public:
    using SubscriptionWrapperReadOnly::SubscriptionWrapperReadOnly;
};

}
