#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class InventoryDestroyerWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class InventoryDestroyerWrapper : public InventoryDestroyerWrapperReadOnly {
public:
    using InventoryDestroyerWrapperReadOnly::InventoryDestroyerWrapperReadOnly;
};

}
