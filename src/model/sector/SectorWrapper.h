#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SectorWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class SectorWrapper : public SectorWrapperReadOnly {
public:
    using SectorWrapperReadOnly::SectorWrapperReadOnly;
};

}
