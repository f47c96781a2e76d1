#include "model/alliance/AllianceActivityData.h"

#include "base/Register.h"
#include "model/alliance/AllianceActivityDayHistory.h"

namespace vantrel {

VANTREL_TYPE(AllianceActivityData, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceActivityData",
    FIELD(LastActivityDate, "a"),
    FIELD(Histories, "h"))

VANTREL_TYPE(UserAllianceActivityData, Object, "Assets.Core.Model.Gameplay.Alliance.UserAllianceActivityData",
    FIELD(LastActivatedBonusFromDay, "b"))

}
