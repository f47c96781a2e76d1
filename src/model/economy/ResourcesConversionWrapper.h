#pragma once

#include "base/DateTime.h"
#include "base/List.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class ResourcesConversionJob;
class ResourcesConversionJobType;

class ResourcesConversionWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> ResourcesConversionJobChanged{"ResourcesConversionJob.ResourcesConversionJobChanged"};

    /// Returns true if the player has ever started a conversion that takes time.
    bool HasData() const { return CurrentJobs() != nullptr; }
    /// Returns the running conversions, or null if the player has never started one.
    List<Ref<ResourcesConversionJob>> CurrentJobs() const;
    /// Returns the first running conversion, or null if there is none.
    Ref<ResourcesConversionJob> CurrentJob() const;
    /// Returns by how many percent conversions are accelerated.
    double CurrentAcceleration() const;
    /// Returns how long a conversion takes, or 0 if it is finished at once.
    TimeSpan GetJobDuration(const ResourcesConversionJobType& type) const {
        return GetJobDuration(type, CurrentAcceleration());
    }
    static TimeSpan GetJobDuration(const ResourcesConversionJobType& type, double acceleration);

    /// Starts a conversion that takes time, and sets its id.
    void AddJob(const Ref<ResourcesConversionJob>& job);
    void RemoveJob(const Ref<ResourcesConversionJob>& job);
    /// Ends a conversion and gives the player the new resources. Pass true for `instantJob` if the conversion takes no
    /// time. Such a conversion was never added to CurrentJobs(), so it isn't removed there.
    void FinishJob(const Ref<ResourcesConversionJob>& job, bool instantJob);
    /// Changes the end of the running conversions after an effect that accelerates them has begun or ended at `time`.
    void UpdateJobsAcceleration(DateTime time);
};

}
