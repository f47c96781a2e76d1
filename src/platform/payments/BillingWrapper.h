/*
 * Declares a read-only wrapper for the player's billing data, and a second one derived from it.
 */
#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BillingWrapperReadonly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class BillingWrapper : public BillingWrapperReadonly {
public:
    using BillingWrapperReadonly::BillingWrapperReadonly;
};

}
