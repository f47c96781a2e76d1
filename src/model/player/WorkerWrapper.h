#pragma once

#include "model/player/FeatureWrapper.h"

namespace vantrel {

class WorkerWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
};

class WorkerWrapper : public WorkerWrapperReadOnly {
public:
    using WorkerWrapperReadOnly::WorkerWrapperReadOnly;
};

}
