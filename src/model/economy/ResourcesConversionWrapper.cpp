/*
 * Keeps the player's timed resource conversions and completes them when they are due. The jobs and
 * the acceleration they run with live in one data object, which AddJob creates on first use; until
 * then the getters answer null or 0. EventSources::ResourcesConversion wraps a due job in an
 * event, and processing this event calls FinishJob. UpdateJobsAcceleration moves the finish times
 * whenever the stored acceleration changes, so the two must be changed together.
 */
#include "model/economy/ResourcesConversionWrapper.h"

#include "model/config/StaticResourcesConversionData.h"
#include "model/economy/ConversionJobFinishedNotification.h"
#include "model/economy/UserResourcesConversionData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/EventSources.h"
#include "model/player/FindNextDue.h"
#include "model/player/NEvent.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"

namespace vantrel {

VANTREL_USER_PART(ResourcesConversionWrapper, ResourcesConversionData)

namespace {

/// The player can convert resources into others, which can take hours. This event ends such a conversion, and the
/// player gets the new resources.
class NEventResourcesConversionFinished : public NEventOf<ResourcesConversionJob> {
public:
    using NEventOf::NEventOf;

protected:
    void PostProcess(UserEditGuard& user, DateTime) override {
        user.ResourcesConversion().FinishJob(Subject, /*instantJob=*/false);
        // FinishJob doesn't raise this event itself, unlike AddJob and RemoveJob. It is raised
        // here, after the job has left the list.
        user.ResourcesConversion().ResourcesConversionJobChanged.Enqueue();
    }
};

}

Ref<INEvent> EventSources::ResourcesConversion(UserEditGuard& user, DateTime time) {
    const auto& data = user.RawGameData()->ResourcesConversionData;
    if (!data) return nullptr;
    const auto job = FindNextDueAndTime(user, data->CurrentJobs, &ResourcesConversionJob::ConversionFinishTime, time);
    return job ? New<NEventResourcesConversionFinished>(job, time) : nullptr;
}

List<Ref<ResourcesConversionJob>> ResourcesConversionWrapper::CurrentJobs() const {
    const auto& data = GameData().ResourcesConversionData;
    return data ? data->CurrentJobs : nullptr;
}

Ref<ResourcesConversionJob> ResourcesConversionWrapper::CurrentJob() const {
    const auto jobs = CurrentJobs();
    // The list can be null (no job was ever added) or empty (all have ended). Both give null.
    return jobs ? jobs.FirstOrDefault() : nullptr;
}

double ResourcesConversionWrapper::CurrentAcceleration() const {
    const auto& data = GameData().ResourcesConversionData;
    return data ? data->CurrentAcceleration : 0;
}

TimeSpan ResourcesConversionWrapper::GetJobDuration(const ResourcesConversionJobType& type, double acceleration) {
    // A type without DurationHours counts as 0 hours.
    const auto duration = TimeSpan::FromHours(type.DurationHours.value_or(0));
    return TimeSpan(ConstructionData::GetConstructionTicks3(duration.Ticks(), acceleration));
}

void ResourcesConversionWrapper::AddJob(const Ref<ResourcesConversionJob>& job) {
    auto& data = GameData().ResourcesConversionData;
    if (!data) {
        data = New<UserResourcesConversionData>();
        // Read only when the data is created. Later changes arrive through UpdateJobsAcceleration,
        // which does nothing while there is no data.
        data->CurrentAcceleration = Owner().Effect().GetPowerEffect(EffectTypeId::BiochipConversionSpeed);
    }
    if (!data->CurrentJobs) data->CurrentJobs = List<Ref<ResourcesConversionJob>>::New();
    // If NextJobId is 7, the job gets 7 and the next one 8. Removing a job doesn't lower the
    // counter.
    job->Id = data->NextJobId++;
    data->CurrentJobs.Add(job);
    ResourcesConversionJobChanged.Enqueue();
}

void ResourcesConversionWrapper::RemoveJob(const Ref<ResourcesConversionJob>& job) {
    // Requires that a job was added before, because the data must exist. Removing the last job
    // leaves an empty list, so HasData() stays true.
    GameData().ResourcesConversionData->CurrentJobs.Remove(job);
    ResourcesConversionJobChanged.Enqueue();
}

void ResourcesConversionWrapper::FinishJob(const Ref<ResourcesConversionJob>& job, bool instantJob) {
    // For an instant job the data may still be null, so it must not be touched.
    if (!instantJob) GameData().ResourcesConversionData->CurrentJobs.Remove(job);
    if (job->OutResources) Owner().Resources().Add(*job->OutResources);
    Owner().Notifications().Enqueue(New<ConversionJobFinishedNotification>());
}

void ResourcesConversionWrapper::UpdateJobsAcceleration(DateTime time) {
    const auto& data = GameData().ResourcesConversionData;
    if (!data || !Features()->Dragon->Enabled) return;
    const double newAcceleration = Owner().Effect().GetPowerEffect(EffectTypeId::BiochipConversionSpeed);
    if (newAcceleration == data->CurrentAcceleration) return;
    if (data->CurrentJobs)
        for (const auto& job : data->CurrentJobs)
            if (job->ConversionFinishTime)
                job->ConversionFinishTime = ConstructionData::GetCorrectedFinishTime(
                    *job->ConversionFinishTime, data->CurrentAcceleration, newAcceleration, time);
    // Must follow the loop, which needs the old value. After a change from 0 to 25, a repeated
    // call finds 25 on both sides and returns early, so no finish time is corrected twice.
    data->CurrentAcceleration = newAcceleration;
}

}
