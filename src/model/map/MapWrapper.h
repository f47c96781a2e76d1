#pragma once

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class MapWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnMapPosChanged{"Units.OnMapPosChanged"};
    const UserEvent<> OnChangingToMapPos{"MapWrapper.OnChangingToMapPos"};
};

class MapWrapper : public MapWrapperReadOnly {
public:
    using MapWrapperReadOnly::MapWrapperReadOnly;
};

}
