#include "model/economy/UserResourcesConversionData.h"

#include "base/Register.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(ResourcesConversionJob, Object, "Assets.Core.Model.Gameplay.Economy.ResourcesConversionJob",
    FIELD(Id, "i"),
    FIELD(TypeId, "t"),
    FIELD(ConversionStartTime, "s"),
    FIELD(ConversionFinishTime, "f"),
    FIELD(InResources, "c"),
    FIELD(OutResources, "o"),
    FIELD(OutResourceTypeId, "r"))

VANTREL_TYPE(UserResourcesConversionData, Object, "Assets.Core.Model.Gameplay.Economy.UserResourcesConversionData",
    FIELD(NextJobId, "i"),
    FIELD(CurrentAcceleration, "a"),
    FIELD(CurrentJobs, "j"))

}
