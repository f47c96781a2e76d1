#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class InventoryWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class InventoryWrapper : public InventoryWrapperReadOnly {
public:
    using InventoryWrapperReadOnly::InventoryWrapperReadOnly;
};

}
