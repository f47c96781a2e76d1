#pragma once

#include "base/DateTime.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ResourcesConversionJob;

class ResourcesConversionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> ResourcesConversionJobChanged{"ResourcesConversionJob.ResourcesConversionJobChanged"};
};

class ResourcesConversionWrapper : public ResourcesConversionWrapperReadOnly {
public:
    using ResourcesConversionWrapperReadOnly::ResourcesConversionWrapperReadOnly;

    /// Gives what it made. An instant one was never listed.
    void FinishJob(const Ref<ResourcesConversionJob>& job, bool instantJob);
    /// After a change of the effects that speed conversions up.
    void UpdateJobsAcceleration(DateTime time);
};

}
