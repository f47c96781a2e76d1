#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class TroopsOrder;

class TroopsFactoryWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<TroopsOrder>> OnTroopsOrderChanged{"TroopsFactory.OnTroopsOrderChanged"};
};

class TroopsFactoryWrapper : public TroopsFactoryWrapperReadOnly {
public:
    using TroopsFactoryWrapperReadOnly::TroopsFactoryWrapperReadOnly;
};

}
