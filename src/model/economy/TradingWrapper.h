#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class TradingWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"TradingWrapperReadOnly.OnChanged"};
};

class TradingWrapper : public TradingWrapperReadOnly {
public:
    using TradingWrapperReadOnly::TradingWrapperReadOnly;
};

}
