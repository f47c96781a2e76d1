#pragma once

#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class TroopsOrder;

class TroopsFactoryWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<Ref<TroopsOrder>> OnTroopsOrderChanged{"TroopsFactory.OnTroopsOrderChanged"};

    /// Those in training.
    List<Ref<TroopsOrder>> GetOrdersInProgress() const;
};

class TroopsFactoryWrapper : public TroopsFactoryWrapperReadOnly {
public:
    using TroopsFactoryWrapperReadOnly::TroopsFactoryWrapperReadOnly;
};

}
