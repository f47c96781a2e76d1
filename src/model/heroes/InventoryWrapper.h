#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class InventoryWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnInventoryChanged{"InventoryWrapper.OnChanged"};
};

class InventoryWrapper : public InventoryWrapperReadOnly {
public:
    using InventoryWrapperReadOnly::InventoryWrapperReadOnly;
};

}
