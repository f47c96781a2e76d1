#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class LocationWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> RadarLocationLoaded{"LocationWrapper.RadarLocationLoaded"};
    const UserEvent<> LocationsChanged{"LocationWrapper.LocationsChanged"};
};

class LocationWrapper : public LocationWrapperReadOnly {
public:
    using LocationWrapperReadOnly::LocationWrapperReadOnly;
};

}
