#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SubscriptionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class SubscriptionWrapper : public SubscriptionWrapperReadOnly {
public:
    using SubscriptionWrapperReadOnly::SubscriptionWrapperReadOnly;
};

}
