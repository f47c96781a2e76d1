/*
 * Registers the payload classes of BlackMarketItemData.h, giving the base class of each and a
 * one-letter key for each listed field. Classes without fields are registered too, with an empty
 * list, because their mere presence on an item carries the information. The header only declares
 * Resources and UserPrize, so their own headers are included here. A new payload class needs its
 * declaration in the header and an entry here, and a new field needs a key that its type doesn't
 * use yet.
 */
#include "model/market/BlackMarketItemData.h"

#include "base/Register.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/economy/FutureCityIds.h"
#include "model/heroes/GeneralIds.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"

namespace vantrel {

// A key is unique only within its type: "t" is ToLevel here, ApplicableForTroops in BoostData and
// RequiredTechnology in InventoryKeyData. It is also independent of the member's name, as "a" for
// ConstructionPoints shows, so renaming a member changes the first argument and leaves the string
// alone. Some types have identical key sets, such as "r" and "d" in ResourceBoostData and
// ResourceConsumptionData, or "t", "r" and "c" in InventoryKeyData and InventoryItemData. The keys
// alone therefore can't tell which type an object has.
VANTREL_TYPE(ResourceData, Object,
    FIELD(Resources, "r"),
    FIELD(FromLevel, "f"),
    FIELD(ToLevel, "t"))

VANTREL_TYPE(ResourceBoostData, Object,
    FIELD(Resources, "r"),
    FIELD(DurationSeconds, "d"))

VANTREL_TYPE(ResourceConsumptionData, Object,
    FIELD(Resources, "r"),
    FIELD(DurationSeconds, "d"))

VANTREL_TYPE(BoostData, Object,
    FIELD(TimeSeconds, "d"),
    FIELD(TimeFactor, "p"),
    FIELD(ApplicableForSupportTroops, "s"),
    FIELD(ApplicableForTroops, "t"),
    FIELD(ApplicableForLayer, "f"))

VANTREL_TYPE(BoostTowerUpgradeData, Object,
    FIELD(IsFactor, "t"),
    FIELD(BoostValue, "v"))

VANTREL_TYPE(ChestData, Object,
    FIELD(GemLevelFrom, "f"),
    FIELD(GemLevelTo, "t"),
    FIELD(GemCount, "c"))

VANTREL_TYPE(GemRemovalData, Object,
    FIELD(GemLevelFrom, "f"),
    FIELD(GemLevelTo, "t"))

VANTREL_TYPE(VipActivatorData, Object,
    FIELD(DurationSeconds, "d"),
    FIELD(MinLevel, "l"),
    FIELD(MaxLevel, "h"))

VANTREL_TYPE(VipPointsData, Object,
    FIELD(Points, "p"))

VANTREL_TYPE(UpdateSectorData, Object,
    FIELD(Type, "t"))

VANTREL_TYPE(DiscardSkillsData, Object)

VANTREL_TYPE(AdditionalRobberyData, Object,
    FIELD(AdditionalRobbery, "a"))

VANTREL_TYPE(SlotActivatorData, Object)

VANTREL_TYPE(ConstructionPointsData, Object,
    FIELD(ConstructionPoints, "a"))

VANTREL_TYPE(ConstructionWorkerData, Object,
    FIELD(Duration, "a"))

VANTREL_TYPE(InventoryKeyData, Object,
    FIELD(RequiredTechnology, "t"),
    FIELD(Rareness, "r"),
    FIELD(Count, "c"))

VANTREL_TYPE(InventoryItemData, Object,
    FIELD(RequiredTechnology, "t"),
    FIELD(Rareness, "r"),
    FIELD(Count, "c"))

VANTREL_TYPE(StaticBonusPackData, Object,
    FIELD(PackId, "i"))

VANTREL_TYPE(SectorTeleportData, Object,
    FIELD(Random, "r"))

VANTREL_TYPE(BlackMarketPackData, Object,
    FIELD(Type, "t"),
    FIELD(ItemCount, "c"))

VANTREL_TYPE(CancelUnitData, Object)

VANTREL_TYPE(ResetDailyData, Object,
    FIELD(DailyQuestKind, "k"))

VANTREL_TYPE(BluelightBonusData, Object,
    FIELD(Prize, "p"),
    FIELD(PriceCrystals, "c"))

VANTREL_TYPE(RaidLocationBonusData, Object,
    FIELD(KindId, "k"),
    FIELD(Count, "c"),
    FIELD(Layer, "l"))

VANTREL_TYPE(AllianceCityTeleportData, Object)

VANTREL_TYPE(ResearcherData, Object,
    FIELD(Duration, "d"))

VANTREL_TYPE(InventoryItemDestroyer, Object,
    FIELD(Duration, "d"))

VANTREL_TYPE(ExternalBuildingPrizeData, Object,
    FIELD(Screws, "s"))

VANTREL_TYPE(LevelUpPointsData, Object,
    FIELD(LevelUpPoints, "p"))

VANTREL_TYPE(CooperativeAttackSlotOpeningData, Object)

VANTREL_TYPE(CooperativeAttackOffenceBonusData, Object,
    FIELD(Power, "p"))

VANTREL_TYPE(AdditionalExternalSlotsData, Object,
    FIELD(Count, "c"))

VANTREL_TYPE(RedistributeTroopsTierUpgradePointsData, Object)

VANTREL_TYPE(DustBonusData, Object,
    FIELD(Amount, "d"))

VANTREL_TYPE(GachaChestData, Object,
    FIELD(GachaChestTypeId, "i"))

VANTREL_TYPE(GeneralScrollData, Object,
    FIELD(MinRarity, "n"),
    FIELD(MaxRarity, "x"))

VANTREL_TYPE(GeneralSkillImprovementData, Object,
    FIELD(MaxRarity, "r"))

VANTREL_TYPE(FortificationPack, Object,
    FIELD(NewLevel, "l"),
    FIELD(BuildingsToBuild, "b"),
    FIELD(PointsToAdd, "p"))

VANTREL_TYPE(PeriodicQuestBlackMarketData, Object,
    FIELD(GroupId, "g"))

VANTREL_TYPE(GeneralsEnergyRefillData, Object)

VANTREL_TYPE(GeneralReviveBoostData, Object,
    FIELD(TimeSeconds, "d"))

VANTREL_TYPE(SubscriptionBonusData, Object)

}
