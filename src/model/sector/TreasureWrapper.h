#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class TreasureWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class TreasureWrapper : public TreasureWrapperReadOnly {
public:
    using TreasureWrapperReadOnly::TreasureWrapperReadOnly;
};

}
