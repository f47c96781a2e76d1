#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class VisitedUserWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class VisitedUserWrapper : public VisitedUserWrapperReadOnly {
public:
    using VisitedUserWrapperReadOnly::VisitedUserWrapperReadOnly;
};

}
