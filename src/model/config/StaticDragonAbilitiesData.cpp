/*
 * Registers the dragon ability configuration and indexes its ability types by id. Cache() has to
 * run again whenever AbilityTypes is replaced, or GetAbilityType() keeps answering from the old
 * table.
 */
#include "model/config/StaticDragonAbilitiesData.h"

#include "base/Register.h"
#include "model/config/TreeElement.h"
#include "model/heroes/AbilityType.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(StaticDragonAbilitiesData, Object,
    FIELD(AbilityTypes, "s"),
    FIELD(PointsDiscardPriceByAttempt, "d"),
    FIELD(AbilityPointsPerLevel, "p"),
    FIELD(AffectedTroopsTypesByEffect, "t"),
    FIELD(TreeData, "a"))

void StaticDragonAbilitiesData::Cache() { _abilityTypeById = AbilityTypes.ToDictionary(&AbilityType::Id); }

}
