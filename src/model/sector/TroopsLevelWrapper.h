#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class TroopsLevelWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class TroopsLevelWrapper : public TroopsLevelWrapperReadOnly {
public:
    using TroopsLevelWrapperReadOnly::TroopsLevelWrapperReadOnly;
};

}
