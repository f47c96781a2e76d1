/*
 * Maps the fields of a mine, and of the dynamic part nested in it under "e", to short keys.
 */
#include "model/map/LocationMineData.h"

#include "base/Register.h"
#include "model/player/Resources.h"

namespace vantrel {

// The two types reuse keys with different meanings: "s" is MiningSpeed here but LastCollectionTime
// in LocationMineData.
VANTREL_TYPE(DynamicMineData, Object,
    FIELD(MineTypeInfoId, "t"),
    FIELD(FreeFrom, "f"),
    FIELD(Resources, "r"),
    FIELD(MiningSpeed, "s"),
    FIELD(CapacityBonusByTroopsTypeId, "c"))

VANTREL_TYPE(LocationMineData, Object,
    FIELD(TypeId, "t"),
    FIELD(ResourceTotal, "r"),
    FIELD(ResourceTypeId, "h"),
    FIELD(TimeFound, "f"),
    FIELD(TimeToLiveDays, "l"),
    FIELD(CollectedResourceLimit, "b"),
    FIELD(CollectionTimeDelayHours, "d"),
    FIELD(LastCollectionTime, "s"),
    FIELD(MaxArtifactIssueCost, "m"),
    FIELD(AttackersMinimalLevel, "n"),
    FIELD(AttackersMaximalLevel, "x"),
    FIELD(DynamicMineData, "e"))

}
