/*
 * Registers the fields of conversion jobs and their container, and brings the player's data up to
 * date from a newer copy, which must not be null.
 */
#include "model/economy/UserResourcesConversionData.h"

#include "base/Register.h"
#include "model/economy/ResourcesConversionWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(ResourcesConversionJob, Object,
    FIELD(Id, "i"),
    FIELD(TypeId, "t"),
    FIELD(ConversionStartTime, "s"),
    FIELD(ConversionFinishTime, "f"),
    FIELD(InResources, "c"),
    FIELD(OutResources, "o"),
    FIELD(OutResourceTypeId, "r"))

VANTREL_TYPE(UserResourcesConversionData, Object,
    FIELD(NextJobId, "i"),
    FIELD(CurrentAcceleration, "a"),
    FIELD(CurrentJobs, "j"))

void UserResourcesConversionData::Update(UserEditGuard& user, const Ref<UserResourcesConversionData>& other) {
    // Passed for both callbacks of UpdateAll(). It ignores the job, so listeners must read
    // CurrentJobs again.
    const auto onChanged = [](UserEditGuard& user, const auto&) {
        user.ResourcesConversion().ResourcesConversionJobChanged.Enqueue();
    };
    NextJobId = other->NextJobId;
    CurrentAcceleration = other->CurrentAcceleration;
    // Jobs are matched by Id. The plain values above are already new when a callback runs.
    UpdatableUtils::UpdateAll(user, CurrentJobs, other->CurrentJobs, &ResourcesConversionJob::Id, onChanged, onChanged);
}

}
