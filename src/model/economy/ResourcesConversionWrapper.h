#pragma once

#include "base/DateTime.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ResourcesConversionJob;
class ResourcesConversionJobType;

class ResourcesConversionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> ResourcesConversionJobChanged{"ResourcesConversionJob.ResourcesConversionJobChanged"};

    /// Whether anything was ever converted here that takes time.
    bool HasData() const { return CurrentJobs() != nullptr; }
    /// Absent before the first job.
    List<Ref<ResourcesConversionJob>> CurrentJobs() const;
    /// The first of them; null without any.
    Ref<ResourcesConversionJob> CurrentJob() const;
    /// In percent; the running jobs are so much faster.
    double CurrentAcceleration() const;
    /// Zero for what is done at once.
    TimeSpan GetJobDuration(const ResourcesConversionJobType& type) const {
        return GetJobDuration(type, CurrentAcceleration());
    }
    static TimeSpan GetJobDuration(const ResourcesConversionJobType& type, double acceleration);
};

class ResourcesConversionWrapper : public ResourcesConversionWrapperReadOnly {
public:
    using ResourcesConversionWrapperReadOnly::ResourcesConversionWrapperReadOnly;

    /// One that takes time begins; it gets its id.
    void AddJob(const Ref<ResourcesConversionJob>& job);
    void RemoveJob(const Ref<ResourcesConversionJob>& job);
    /// Gives what it made. An instant one was never listed.
    void FinishJob(const Ref<ResourcesConversionJob>& job, bool instantJob);
    /// After a change of the effects that speed conversions up.
    void UpdateJobsAcceleration(DateTime time);
};

}
