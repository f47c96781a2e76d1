#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BlackMarketWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> ItemsChanged{"BlackMarketWrapper.ItemsChanged"};
    const UserEvent<> ResourcePacksLimitChanged{"BlackMarketWrapper.ResourcePacksLimitChanged"};
};

class BlackMarketWrapper : public BlackMarketWrapperReadOnly {
public:
    using BlackMarketWrapperReadOnly::BlackMarketWrapperReadOnly;
};

}
