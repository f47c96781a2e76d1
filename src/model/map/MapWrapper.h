#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class MapWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class MapWrapper : public MapWrapperReadOnly {
public:
    using MapWrapperReadOnly::MapWrapperReadOnly;
};

}
