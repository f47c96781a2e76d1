#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BlackMarketWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class BlackMarketWrapper : public BlackMarketWrapperReadOnly {
public:
    using BlackMarketWrapperReadOnly::BlackMarketWrapperReadOnly;
};

}
