/*
 * Describes what technologies grant at each level, and what drawings consist of.
 * `TechnologyTypeInfo` takes its levels from `LeveledTypeInfo`, with a `TechnologyLevelInfo` for
 * the bonuses of a level. `DefaultLevelInfo` has the same type, so code can read the bonuses in
 * the same way before and after research. Drawings have no levels.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "base/Object.h"
#include "model/config/LeveledTypeInfo.h"

namespace vantrel {

// Declarations are enough for fields of type Ref. Code that reads the members has to include the
// full types.
class ArmySize;
class LocalizedText;
class MovingUnitCount;
class Resources;

class TimeFactorLimitPair : public Object {
    VANTREL_OBJECT(TimeFactorLimitPair)
    double Factor = 0;
    int32_t MaxTimeMinutes = 0;
};

class TechnologyLevelInfo : public Object {
    VANTREL_OBJECT(TechnologyLevelInfo)
    Dictionary<int32_t, int32_t> TroopsBonus;
    Dictionary<int32_t, int32_t> TroopsAttackBonus;
    Dictionary<int32_t, int32_t> TroopsDefBonus;
    Dictionary<int32_t, int32_t> TroopsMoveSpeedBonus;
    Dictionary<int32_t, int32_t> TroopsConstructionSpeedBonus;
    Dictionary<int32_t, int32_t> TroopsCreditsConsumptionBonus;
    Dictionary<int32_t, int32_t> TroopsMaxCountBonus;
    // An empty optional means that the level doesn't set this value, which is different from 0.
    std::optional<int32_t> CaravanQuantity;
    std::optional<int32_t> CaravanCapacityPercent;
    std::optional<int32_t> CaravanSpeed;
    // Can be null, so check it before passing it to MovingUnitCount::Add(), which takes a
    // reference.
    Ref<const MovingUnitCount> UnitCountLimitBonus;
    Ref<const ArmySize> ArmySizeLimitBonus;
    Ref<const Resources> DynamicResourceMiningSpeedPerHour;
    Ref<const Resources> ResourceProductionBonusPerHour;
    int32_t AdditionalCoopAttackSlots = 0;
    double DailyQuestsResourceBonuses = 0;
    double DailyQuestsGemDropRate = 0;
    Dictionary<int32_t, double> InventoryDismantlingSpeedBonus;
    Dictionary<int32_t, double> InventoryDustBonus;
    double HospitalHealingQueueHours = 0;
    Dictionary<int32_t, double> TroopsPriceIncrease;
    Dictionary<int32_t, double> ResurrectionPriceDiscountByTroopsTypeId;
    Dictionary<int32_t, double> ResurrectionCapacityBonusByTroopsTypeId;
    // The key is a special ability type id, while the dictionaries before it use troops type ids.
    // Both are int32_t, so the compiler doesn't notice a mix-up.
    Dictionary<int32_t, double> SpecialAbilityOffenceProbabilityBonusBySpecialAbilityTypeId;
    Dictionary<int32_t, double> SpecialAbilityDefenceProbabilityBonusBySpecialAbilityTypeId;
    Dictionary<int32_t, Ref<const TimeFactorLimitPair>> SuddenAttackTimeValuesByTroopsTypeId;
    Dictionary<int32_t, double> DefenceBuildingsBonusByTroopsTypeId;
    Dictionary<int32_t, double> UnitSpeedDeterminedByTroopsTypeId;
    Dictionary<int32_t, double> InvulnerabilityAgainstMissilesByTroopsTypeId;
    Dictionary<int32_t, double> BunkerResourcesRobberyPercentByTroopsTypeId;
    Dictionary<int32_t, double> InvisibilityForReconPercentByTroopsTypeId;
    Dictionary<int32_t, double> EnemyDefenceBuildingsWeakeningPercentByTroopsTypeId;
    Dictionary<int32_t, double> FreeResurrectionPercentByTroopsTypeId;
    List<int32_t> AffectedTroopsTypeIds;
};

class TechnologyTypeInfo : public Object, public LeveledTypeInfo<TechnologyLevelInfo> {
    VANTREL_OBJECT(TechnologyTypeInfo)
    Ref<const LocalizedText> BonusDescription;
    Ref<const LocalizedText> UpgradeDescription;
    List<int32_t> SpecialAbilityTypeIds;
    Ref<const TechnologyLevelInfo> DefaultLevelInfo;  // applies until the technology is researched
    // Has three states: true, false and not set. Test the contained value, because the optional
    // itself converts to true even when it holds false.
    std::optional<bool> IsBlockedForTrade;
};

class DrawingTypeInfo : public Object {
    VANTREL_OBJECT(DrawingTypeInfo)
    int32_t PartsCount = 0;
    double MiningPerHourSellFactor = 0;
    Ref<const Resources> PricePerPart;
    std::optional<bool> IsBlockedForTrade;
};

}
