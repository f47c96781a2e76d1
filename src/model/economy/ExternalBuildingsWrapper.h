#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ExternalBuildingsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"ExternalBuildings.OnExternalBuildingPrizeChanged"};
};

class ExternalBuildingsWrapper : public ExternalBuildingsWrapperReadOnly {
public:
    using ExternalBuildingsWrapperReadOnly::ExternalBuildingsWrapperReadOnly;
};

}
