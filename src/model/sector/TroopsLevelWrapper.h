#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class TroopsLevelWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"TroopsLevelWrapper.OnChanged"};
};

class TroopsLevelWrapper : public TroopsLevelWrapperReadOnly {
public:
    using TroopsLevelWrapperReadOnly::TroopsLevelWrapperReadOnly;
};

}
