#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class GlobalEventsWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class GlobalEventsWrapper : public GlobalEventsWrapperReadOnly {
public:
    using GlobalEventsWrapperReadOnly::GlobalEventsWrapperReadOnly;
};

}
