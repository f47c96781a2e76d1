#pragma once

#include <cstdint>

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class RaidLocation;

class RaidWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> LocationsChanged{"Raids.LocationsChanged"};
    const UserEvent<Ref<RaidLocation>> LocationChanged{"Raids.LocationChanged"};

    int32_t MaxWonLevel() const;
};

class RaidWrapper : public RaidWrapperReadOnly {
public:
    using RaidWrapperReadOnly::RaidWrapperReadOnly;
};

}
