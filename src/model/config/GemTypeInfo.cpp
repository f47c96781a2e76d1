/*
 * Registers gem types, their levels and each level's bonuses under short keys, which are unique
 * only within their own type.
 */
#include "model/config/GemTypeInfo.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(GemBonus, Object,
    FIELD(AttackBonus, "a"),
    FIELD(DefenceInfantryBonus, "i"),
    FIELD(DefenceArmouredBonus, "r"),
    FIELD(DefenceArtilleryBonus, "t"),
    FIELD(DefenceAerospaceBonus, "s"))

VANTREL_TYPE(GemLevelInfo, Object,
    FIELD(Bonus, "b"))

VANTREL_TYPE(GemTypeInfo, Object,
    FIELD(AffectedTypes, "a"),
    FIELD(LevelInfos, "li"))

}
