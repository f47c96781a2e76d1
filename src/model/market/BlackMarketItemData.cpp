#include "model/market/BlackMarketItemData.h"

#include "base/Register.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/StaticDailyQuestData.h"
#include "model/economy/FutureCityIds.h"
#include "model/heroes/GeneralIds.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"

namespace vantrel {

VANTREL_TYPE(ResourceData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.ResourceData",
    FIELD(Resources, "r"),
    FIELD(FromLevel, "f"),
    FIELD(ToLevel, "t"))

VANTREL_TYPE(ResourceBoostData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.ResourceBoostData",
    FIELD(Resources, "r"),
    FIELD(DurationSeconds, "d"))

VANTREL_TYPE(ResourceConsumptionData, Object,
    "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.ResourceConsumptionData",
    FIELD(Resources, "r"),
    FIELD(DurationSeconds, "d"))

VANTREL_TYPE(BoostData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.BoostData",
    FIELD(TimeSeconds, "d"),
    FIELD(SpeedUpCoeficient, "p"),
    FIELD(ApplicableForSupportTroops, "s"),
    FIELD(ApplicableForTroops, "t"),
    FIELD(ApplicableForLayer, "f"))

VANTREL_TYPE(BoostTowerUpgradeData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.BoostTowerUpgradeData",
    FIELD(IsCoefficient, "t"),
    FIELD(BoostValue, "v"))

VANTREL_TYPE(ChestData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.ChestData",
    FIELD(GemLevelFrom, "f"),
    FIELD(GemLevelTo, "t"),
    FIELD(GemCount, "c"))

VANTREL_TYPE(GemRemovalData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.GemRemovalData",
    FIELD(GemLevelFrom, "f"),
    FIELD(GemLevelTo, "t"))

VANTREL_TYPE(VipActivatorData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.VipActivatorData",
    FIELD(DurationSeconds, "d"),
    FIELD(MinLevel, "l"),
    FIELD(MaxLevel, "h"))

VANTREL_TYPE(VipPointsData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.VipPointsData",
    FIELD(Points, "p"))

VANTREL_TYPE(UpdateSectorData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.UpdateSectorData",
    FIELD(Type, "t"))

VANTREL_TYPE(DiscardSkillsData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.DiscardSkillsData")

VANTREL_TYPE(AdditionalRobberyData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.AdditionalRobberyData",
    FIELD(AdditionalRobbery, "a"))

VANTREL_TYPE(SlotActivatorData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.SlotActivatorData")

VANTREL_TYPE(ConstructionPointsData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.ConstructionPointsData",
    FIELD(ConstructionPoints, "a"))

VANTREL_TYPE(ConstructionWorkerData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.ConstructionWorkerData",
    FIELD(Duration, "a"))

VANTREL_TYPE(InventoryKeyData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.InventoryKeyData",
    FIELD(RequiredTechnology, "t"),
    FIELD(Rareness, "r"),
    FIELD(Count, "c"))

VANTREL_TYPE(InventoryItemData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.InventoryItemData",
    FIELD(RequiredTechnology, "t"),
    FIELD(Rareness, "r"),
    FIELD(Count, "c"))

VANTREL_TYPE(StaticBonusPackData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.StaticBonusPackData",
    FIELD(PackId, "i"))

VANTREL_TYPE(SectorTeleportData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.SectorTeleportData",
    FIELD(Random, "r"))

VANTREL_TYPE(BlackMarketPackData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.BlackMarketPackData",
    FIELD(Type, "t"),
    FIELD(ItemCount, "c"))

VANTREL_TYPE(CancelUnitData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.CancelUnitData")

VANTREL_TYPE(ResetDailyData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.ResetDailyData",
    FIELD(DailyQuestKind, "k"))

VANTREL_TYPE(BluelightBonusData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.BluelightBonusData",
    FIELD(Prize, "p"),
    FIELD(PriceCrystals, "c"))

VANTREL_TYPE(RaidLocationBonusData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.RaidLocationBonusData",
    FIELD(KindId, "k"),
    FIELD(Count, "c"),
    FIELD(Layer, "l"))

VANTREL_TYPE(AllianceCityTeleportData, Object,
    "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.AllianceCityTeleportData")

VANTREL_TYPE(ResearcherData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.ResearcherData",
    FIELD(Duration, "d"))

VANTREL_TYPE(InventoryItemDestroyer, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.InventoryItemDestroyer",
    FIELD(Duration, "d"))

VANTREL_TYPE(ExternalBuildingPrizeData, Object,
    "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.ExternalBuildingPrizeData",
    FIELD(Screws, "s"))

VANTREL_TYPE(LevelUpPointsData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.LevelUpPointsData",
    FIELD(LevelUpPoints, "p"))

VANTREL_TYPE(CooperativeAttackSlotOpeningData, Object,
    "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.CooperativeAttackSlotOpeningData")

VANTREL_TYPE(CooperativeAttackOffenceBonusData, Object,
    "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.CooperativeAttackOffenceBonusData",
    FIELD(Power, "p"))

VANTREL_TYPE(AdditionalExternalSlotsData, Object,
    "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.AdditionalExternalSlotsData",
    FIELD(Count, "c"))

VANTREL_TYPE(RedistributeTroopsTierUpgradePointsData, Object,
    "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.RedistributeTroopsTierUpgradePointsData")

VANTREL_TYPE(DustBonusData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.DustBonusData",
    FIELD(Amount, "d"))

VANTREL_TYPE(GachaChestData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.GachaChestData",
    FIELD(GachaChestTypeId, "i"))

VANTREL_TYPE(GeneralScrollData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.GeneralScrollData",
    FIELD(MinRarity, "n"),
    FIELD(MaxRarity, "x"))

VANTREL_TYPE(GeneralSkillImprovementData, Object,
    "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.GeneralSkillImprovementData",
    FIELD(MaxRarity, "r"))

VANTREL_TYPE(FortificationPack, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.FortificationPack",
    FIELD(NewLevel, "l"),
    FIELD(BuildingsToBuild, "b"),
    FIELD(PointsToAdd, "p"))

VANTREL_TYPE(PeriodicQuestBlackMarketData, Object,
    "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.PeriodicQuestBlackMarketData",
    FIELD(GroupId, "g"))

VANTREL_TYPE(GeneralsEnergyRefillData, Object,
    "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.GeneralsEnergyRefillData")

VANTREL_TYPE(GeneralReviveBoostData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.GeneralReviveBoostData",
    FIELD(TimeSeconds, "d"))

VANTREL_TYPE(SubscriptionBonusData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.SubscriptionBonusData")

}
