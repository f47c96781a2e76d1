/*
 * Registers the fields of the troop tier types under one-letter keys, which are unique only within
 * one type: "l" stands for the required points of a level, the level list of a tier and a price in
 * the root object.
 */
#include "model/army/StaticTroopsTiersData.h"

#include "base/Register.h"
#include "model/army/TroopsGroupId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/player/Resources.h"

namespace vantrel {

VANTREL_TYPE(TroopsTierTypeLevelInfo, Object,
    FIELD(UpgradePoints, "u"),
    FIELD(ConstructionSeconds, "s"),
    FIELD(BattleExperienceRequired, "e"),
    FIELD(LevelUpPointsRequired, "l"),
    FIELD(RequiredObjects, "r"))

VANTREL_TYPE(TroopsTier, Object,
    FIELD(Id, "i"),
    FIELD(Kind, "k"),
    FIELD(GroupId, "g"),
    FIELD(AffectedTroopsTypeIds, "t"),
    FIELD(LevelInfos, "l"))

VANTREL_TYPE(StaticTroopsTiersData, Object,
    FIELD(RedistributeUpgradePointsPrice, "r"),
    FIELD(LevelUpPointsPrice, "l"),
    FIELD(LevelUpPointsGivenBounds, "e"),
    FIELD(TroopsTiers, "t"))

}
