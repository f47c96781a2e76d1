/*
 * Registers the members of `SpecialAbilityBattleInfo` under one-letter keys, which don't always
 * match the members' initials.
 */
#include "model/economy/SpecialAbilityBattleInfo.h"

#include "base/Register.h"
#include "model/economy/FutureCityIds.h"

namespace vantrel {

VANTREL_TYPE(SpecialAbilityBattleInfo, Object,
    FIELD(SpecialAbilityTypeId, "a"),
    FIELD(AbilityActive, "e"),
    FIELD(AbilityPower, "c"),
    FIELD(Probability, "p"),
    FIELD(AffectedTroopsTypeIds, "t"))

}
