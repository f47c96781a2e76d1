#include "model/map/UserOccupationData.h"

#include "base/Register.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(UserOccupationInfo, Object, "Assets.Core.Model.Gameplay.Maps.UserOccupationInfo",
    FIELD(UserId, "i"),
    FIELD(OccupationStartTime, "o"),
    FIELD(CollectionCoeff, "f"),
    FIELD(LastCollectionTime, "c"),
    FIELD(ResourceTypeId, "r"),
    FIELD(State, "s"),
    HIDDEN(CanBeCollected),
    HIDDEN(ResourcesCollected))

VANTREL_TYPE(UserOccupationData, Object, "Assets.Core.Model.Gameplay.Maps.UserOccupationData",
    FIELD(UserOccupationInfos, "u"),
    FIELD(OwnOccupationInfo, "o"))

}
