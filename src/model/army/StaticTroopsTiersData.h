/*
 * Holds the configuration of troop tiers as plain data. A root object lists the tiers, and each
 * tier names the troop types it affects and takes its levels from a shared base class. Prices,
 * tiers and required objects are references to const, so readers can't change them through these
 * fields.
 */
#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "model/config/LeveledTypeInfo.h"

namespace vantrel {

class RequiredObject;
class Resources;
enum class TroopsGroupId : int32_t;
enum class TroopsKindId : int32_t;

// Each value is written out because the numbers have gaps: 12 is followed by 14, and 48 by 62.
// Don't compute the id of one tier from another.
VANTREL_ENUM(TroopsTierId, int32_t, None = 0, InfantryUnit1Tier = 1, InfantryUnit2Tier = 2, InfantryUnit3Tier = 3,
             InfantryUnit4Tier = 4, ArmouredUnit1Tier = 5, ArmouredUnit2Tier = 6, ArmouredUnit3Tier = 7,
             ArmouredUnit4Tier = 8, ArtilleryUnit1Tier = 9, ArtilleryUnit2Tier = 10, ArtilleryUnit3Tier = 11,
             ArtilleryUnit4Tier = 12, AirUnit2Tier = 14, AirUnit3Tier = 15, AirUnit4Tier = 16,
             DefensiveInfantryUnit1Tier = 41, DefensiveInfantryUnit2Tier = 42, DefensiveInfantryUnit3Tier = 43,
             DefensiveInfantryUnit4Tier = 44, SpecialForcesInfantryUnit1Tier = 45, SpecialForcesInfantryUnit2Tier = 46,
             SpecialForcesInfantryUnit3Tier = 47, SpecialForcesInfantryUnit4Tier = 48, IncubatorUnit2Tier = 62,
             IncubatorUnit4Tier = 9003, EarlyIncubatorUnit1Tier = 9024, EarlyIncubatorUnit2Tier = 9025,
             EarlyIncubatorUnit3Tier = 9026, EarlyIncubatorUnit4Tier = 9027)

/// The requirements and rewards of one level of a tier. A tier is a group of troops that rise in level together.
class TroopsTierTypeLevelInfo : public Object {
    VANTREL_OBJECT(TroopsTierTypeLevelInfo)
    int32_t UpgradePoints = 0;
    int32_t ConstructionSeconds = 0;
    int64_t BattleExperienceRequired = 0;
    int32_t LevelUpPointsRequired = 0;
    List<Ref<const RequiredObject>> RequiredObjects;
};

// The levels come from LeveledTypeInfo, so LevelInfos is registered for this type although it
// isn't declared here.
class TroopsTier : public Object, public LeveledTypeInfo<TroopsTierTypeLevelInfo> {
    VANTREL_OBJECT(TroopsTier)
    TroopsTierId Id{};
    // The enum is only forward-declared above, so no enumerator can be named here. `{}` sets the
    // field to 0.
    TroopsKindId Kind{};
    TroopsGroupId GroupId{};
    List<int32_t> AffectedTroopsTypeIds;
};

class StaticTroopsTiersData : public Object {
    VANTREL_OBJECT(StaticTroopsTiersData)
    Ref<const Resources> RedistributeUpgradePointsPrice;
    Ref<const Resources> LevelUpPointsPrice;
    Dictionary<int32_t, int32_t> LevelUpPointsGivenBounds;
    List<Ref<const TroopsTier>> TroopsTiers;
};

}
