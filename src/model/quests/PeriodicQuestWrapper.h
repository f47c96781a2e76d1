#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class PeriodicQuestWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class PeriodicQuestWrapper : public PeriodicQuestWrapperReadOnly {
public:
    using PeriodicQuestWrapperReadOnly::PeriodicQuestWrapperReadOnly;
};

}
