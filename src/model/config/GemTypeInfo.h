/*
 * Describes gem types: a gem lists the type ids it affects and inherits a list of levels, each
 * pointing to one set of bonuses.
 */
#pragma once

#include <cstdint>

#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "model/config/LeveledTypeInfo.h"

namespace vantrel {

VANTREL_ENUM(GemTypeId, int32_t, GemTypeInfantryAttack = 3001, GemTypeInfantryDefence = 3002,
             GemTypeArmouredAttack = 3003, GemTypeArmouredDefence = 3004, GemTypeArtilleryAttack = 3005,
             GemTypeArtilleryDefence = 3006, GemTypeAerospaceAttack = 3007, GemTypeAerospaceDefence = 3008)

class GemBonus : public Object {
    VANTREL_OBJECT(GemBonus)
    double AttackBonus = 0;
    double DefenceInfantryBonus = 0;
    double DefenceArmouredBonus = 0;
    double DefenceArtilleryBonus = 0;
    double DefenceAerospaceBonus = 0;
};

/* Bonus is a reference to a separate object, so check it for null before reading the values. */
class GemLevelInfo : public Object {
    VANTREL_OBJECT(GemLevelInfo)
    Ref<const GemBonus> Bonus;
};

/* Level 1 is LevelInfos[0]; a level outside the list gives null. */
class GemTypeInfo : public Object, public LeveledTypeInfo<GemLevelInfo> {
    VANTREL_OBJECT(GemTypeInfo)
    List<int32_t> AffectedTypes;
};

}
