#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class TechnologyWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class TechnologyWrapper : public TechnologyWrapperReadOnly {
public:
    using TechnologyWrapperReadOnly::TechnologyWrapperReadOnly;
};

}
