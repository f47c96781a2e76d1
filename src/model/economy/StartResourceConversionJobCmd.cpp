#include "model/economy/StartResourceConversionJobCmd.h"

#include "base/Register.h"
#include "model/config/StaticData.h"
#include "model/config/StaticResourcesConversionData.h"
#include "model/economy/ResourcesConversionWrapper.h"
#include "model/economy/UserResourcesConversionData.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/player/NEvent.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SectorResources.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(StartResourceConversionJobInput, Object,
    FIELD(TypeId, "i"),
    FIELD(ScaleFactor, "f"))

VANTREL_TYPE(StartResourceConversionJobOutput, Object,
    FIELD(Job, "j"),
    FIELD(Price, "p"))

static bool IsInstant(const ResourcesConversionJobType& type) { return type.DurationHours.value_or(0) == 0; }

/// Returns the running conversion that produces the same resource as `type`, or null if there is none.
static Ref<ResourcesConversionJob> FindRunning(const UserReadGuard& user, const ResourcesConversionJobType& type) {
    const auto jobs = user.ResourcesConversion().CurrentJobs();
    return jobs ? jobs.FirstOrDefault([&](const auto& job) { return job->OutResourceTypeId == type.OutResourceTypeId; })
                : nullptr;
}

/// Creates a command that starts the conversion `typeId`. If this conversion takes no time, the player can do it
/// several times at once. `scaleFactor` is this number. It is ignored if the conversion takes time.
StartResourceConversionJobCmd::StartResourceConversionJobCmd(int32_t typeId, int32_t scaleFactor)
    : UserEditCmd("StartConversionJob", MakeInput<Input>([&](auto& input) {
                      input.TypeId = typeId;
                      input.ScaleFactor = scaleFactor;
                  })) {}

/// Checks if the player can start this conversion, has the resources for it, and has room for the result. Instant
/// conversions can be done several times at once (`ScaleFactor`). All others take time, and only one of them can run
/// for each resulting resource.
void StartResourceConversionJobCmd::Validate(const UserReadGuard& user, const Ref<Input>& input) {
    const auto& configuration = StaticData::Current()->ResourcesConversionData;
    _type = configuration ? configuration->GetType(input->TypeId) : nullptr;
    if (!_type) throw ClientLogicException(ErrorCode::ResourcesConversion_TypeNotFound, "Conversion type not found");
    const bool isInstant = IsInstant(*_type);
    if (!isInstant && FindRunning(user, *_type))
        throw ClientLogicException(ErrorCode::ResourcesConversion_JobAlreadyInProgress,
                                   "Another job is already in progress");
    if (isInstant && input->ScaleFactor < 1)
        throw ClientLogicException(ErrorCode::ResourcesConversion_InvalidScaleFactor,
                                   "Invalid scale factor for instant job");

    const double scale = isInstant ? input->ScaleFactor : 1;
    _job = New<ResourcesConversionJob>();
    _job->TypeId = _type->Id;
    _job->InResources = Resources::Scale(*_type->InResources, scale);
    _job->OutResources = Resources::Scale(*_type->OutResources, scale);
    _job->OutResourceTypeId = _type->OutResourceTypeId;
    _payment.Require(user, _job->InResources, "Not enough resources to start given connection");
    if (!HasRoom(user, *_type, scale))
        throw ClientLogicException(ErrorCode::ResourcesConversion_StorageLimitWillBeExceeded,
                                   "Storage limit will be exceeded after conversion");
}

/// The resources that the conversion uses up make room, so they are subtracted. If the player already owns more of a
/// resource than fits into the stores, this doesn't prevent the conversion, as long as the amount doesn't grow.
bool StartResourceConversionJobCmd::HasRoom(const UserReadGuard& user, const ResourcesConversionJobType& type,
                                            double scale) {
    const auto futureResources = user.Resources().Raw()->Clone();
    futureResources->Add(*Resources::Scale(*type.OutResources, scale))
        ->Subtract(*Resources::Scale(*type.InResources, scale));
    // An instant conversion can start while a slow one still produces the same resource. The result of the slow one
    // needs room later, so add it.
    if (const auto runningJob = FindRunning(user, type); runningJob && runningJob->OutResources)
        futureResources->Add(*runningJob->OutResources);
    const auto sectorResources =
        NEvent::CalculateSectorResources(user, user.Normalization().Time(), /*excludeLocalStorage=*/false);
    return sectorResources->Limit->Clone()->ThresholdMin(*user.Resources().Raw())->GreaterOrEquals(*futureResources);
}

/// Takes the resources and starts the conversion (`_job`) before the server has answered. If the conversion takes no
/// time, the player gets the result now.
void StartResourceConversionJobCmd::PreEdit(UserEditGuard& user, const Ref<Input>&) {
    AddUndo(_payment.Pay(user));
    auto& conversion = user.ResourcesConversion();
    if (IsInstant(*_type)) {
        conversion.FinishJob(_job, /*instantJob=*/true);
        conversion.ResourcesConversionJobChanged.Enqueue();
        AddUndo([job = _job](UserEditGuard& user) {
            user.Resources().Subtract(*job->OutResources);
            user.ResourcesConversion().ResourcesConversionJobChanged.Enqueue();
        });
        return;
    }
    // An effect can speed up only the conversion into biochips.
    const double acceleration = _type->OutResourceTypeId == ResourceTypeId::Biochips
                                    ? user.Effect().GetPowerEffect(EffectTypeId::BiochipConversionSpeed)
                                    : 0;
    const DateTime now = user.Normalization().Time();
    _job->ConversionStartTime = now;
    _job->ConversionFinishTime = now + ResourcesConversionWrapper::GetJobDuration(*_type, acceleration);
    conversion.AddJob(_job);
    AddUndo([job = _job](UserEditGuard& user) { user.ResourcesConversion().RemoveJob(job); });
}

/// Called when the server has accepted the conversion. PreEdit() has used the price and the times that the client
/// computed, so replace them by those of the server.
void StartResourceConversionJobCmd::Edit(UserEditGuard& user, const Ref<Input>&, const Ref<Output>& output) {
    _payment.Settle(user, output->Price);
    if (!IsInstant(*_type) && output->Job) UpdatableUtils::CopyMembers(*_job, *output->Job);
}

}
