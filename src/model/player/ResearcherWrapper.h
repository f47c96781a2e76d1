#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ResearcherWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class ResearcherWrapper : public ResearcherWrapperReadOnly {
public:
    using ResearcherWrapperReadOnly::ResearcherWrapperReadOnly;
};

}
