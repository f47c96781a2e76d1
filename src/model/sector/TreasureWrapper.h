#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class TreasureWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"TreasureWrapper.BoxesChanged"};
};

class TreasureWrapper : public TreasureWrapperReadOnly {
public:
    using TreasureWrapperReadOnly::TreasureWrapperReadOnly;
};

}
