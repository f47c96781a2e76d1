#include "model/market/UserBluelightData.h"

#include "base/Register.h"
#include "model/market/BlackMarketItemId.h"

namespace vantrel {

VANTREL_TYPE(BluelightState, Object, "Assets.Core.Model.Gameplay.Bluelights.BluelightState",
    FIELD(EventId, "i"),
    FIELD(UserGroupId, "gi"),
    FIELD(StepId, "si"),
    FIELD(StepsPoints, "sp"),
    FIELD(LastDepositId, "d"),
    FIELD(Points, "pc"),
    FIELD(PointsRequired, "pr"),
    FIELD(BeginTime, "st"),
    FIELD(EndTime, "et"),
    FIELD(StateId, "bs"),
    FIELD(BonusId, "bi"),
    FIELD(ObtainedBonusIds, "ob"))

VANTREL_TYPE(UserBluelightData, Object, "Assets.Core.Model.Gameplay.Bluelights.UserBluelightData",
    FIELD(BluelightByEventIds, "d"),
    FIELD(PointsOverflow, "p"),
    FIELD(LastBluelightEventId, "l"))

}
