#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class TradingWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class TradingWrapper : public TradingWrapperReadOnly {
public:
    using TradingWrapperReadOnly::TradingWrapperReadOnly;
};

}
