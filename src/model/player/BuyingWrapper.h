#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BuyingWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

}
