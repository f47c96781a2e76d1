#include "model/config/GemTypeInfo.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(GemBonus, Object, "Assets.Core.Model.Static.GemBonus",
    FIELD(AttackBonus, "a"),
    FIELD(DefenceInfantryBonus, "i"),
    FIELD(DefenceArmouredBonus, "r"),
    FIELD(DefenceArtilleryBonus, "t"),
    FIELD(DefenceAerospaceBonus, "s"))

VANTREL_TYPE(GemLevelInfo, Object, "Assets.Core.Model.Static.GemLevelInfo",
    FIELD(Bonus, "b"))

VANTREL_TYPE(GemTypeInfo, Object, "Assets.Core.Model.Static.GemTypeInfo",
    FIELD(AffectedTypes, "a"),
    FIELD(LevelInfos, "li"))

}
