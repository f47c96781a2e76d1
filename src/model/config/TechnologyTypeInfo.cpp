/*
 * Registers the configuration types for technologies, their levels and drawings, so that each
 * field is tied to a short key. The keys are independent of the C++ names: renaming a field leaves
 * the data readable as long as its key stays the same. `LevelInfos` is registered with
 * `TechnologyTypeInfo` although that class doesn't declare it itself, because it comes from a base
 * class.
 */
#include "model/config/TechnologyTypeInfo.h"

#include "base/Register.h"
#include "model/army/UnitLimits.h"
#include "model/player/Resources.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

// Keys count per type: "c" is `Factor` here and `PricePerPart` in `DrawingTypeInfo`. A new field
// needs a key that its own type doesn't use yet. In `TechnologyLevelInfo`, for example, "d", "db",
// "dq", "dg" and "dw" are already taken.
VANTREL_TYPE(TimeFactorLimitPair, Object,
    FIELD(Factor, "c"),
    FIELD(MaxTimeMinutes, "m"))

VANTREL_TYPE(TechnologyLevelInfo, Object,
    FIELD(TroopsBonus, "b"),
    FIELD(TroopsAttackBonus, "ab"),
    FIELD(TroopsDefBonus, "db"),
    FIELD(TroopsMoveSpeedBonus, "sb"),
    FIELD(TroopsConstructionSpeedBonus, "cb"),
    FIELD(TroopsCreditsConsumptionBonus, "ccb"),
    FIELD(TroopsMaxCountBonus, "tmc"),
    FIELD(CaravanQuantity, "f"),
    FIELD(CaravanCapacityPercent, "g"),
    FIELD(CaravanSpeed, "h"),
    FIELD(UnitCountLimitBonus, "u"),
    FIELD(ArmySizeLimitBonus, "a"),
    FIELD(DynamicResourceMiningSpeedPerHour, "m"),
    FIELD(ResourceProductionBonusPerHour, "p"),
    FIELD(AdditionalCoopAttackSlots, "ca"),
    FIELD(DailyQuestsResourceBonuses, "dq"),
    FIELD(DailyQuestsGemDropRate, "dg"),
    FIELD(InventoryDismantlingSpeedBonus, "i"),
    FIELD(InventoryDustBonus, "d"),
    FIELD(HospitalHealingQueueHours, "x"),
    FIELD(TroopsPriceIncrease, "tp"),
    FIELD(ResurrectionPriceDiscountByTroopsTypeId, "rd"),
    FIELD(ResurrectionCapacityBonusByTroopsTypeId, "rc"),
    FIELD(SpecialAbilityOffenceProbabilityBonusBySpecialAbilityTypeId, "so"),
    FIELD(SpecialAbilityDefenceProbabilityBonusBySpecialAbilityTypeId, "sd"),
    FIELD(SuddenAttackTimeValuesByTroopsTypeId, "su"),
    FIELD(DefenceBuildingsBonusByTroopsTypeId, "st"),
    FIELD(UnitSpeedDeterminedByTroopsTypeId, "us"),
    FIELD(InvulnerabilityAgainstMissilesByTroopsTypeId, "im"),
    FIELD(BunkerResourcesRobberyPercentByTroopsTypeId, "br"),
    FIELD(InvisibilityForReconPercentByTroopsTypeId, "ri"),
    FIELD(EnemyDefenceBuildingsWeakeningPercentByTroopsTypeId, "dw"),
    FIELD(FreeResurrectionPercentByTroopsTypeId, "fh"),
    FIELD(AffectedTroopsTypeIds, "at"))

VANTREL_TYPE(TechnologyTypeInfo, Object,
    FIELD(BonusDescription, "de"),
    FIELD(UpgradeDescription, "ud"),
    FIELD(LevelInfos, "lc"),
    FIELD(SpecialAbilityTypeIds, "sa"),
    FIELD(DefaultLevelInfo, "di"),
    FIELD(IsBlockedForTrade, "b"))

VANTREL_TYPE(DrawingTypeInfo, Object,
    FIELD(PartsCount, "p"),
    FIELD(MiningPerHourSellFactor, "s"),
    FIELD(PricePerPart, "c"),
    FIELD(IsBlockedForTrade, "b"))

}
