/*
 * Defines the payloads that a BlackMarketItem can point to, together with the enums that some of
 * them use. They are plain data without methods of their own; the logic that reads them is
 * elsewhere, for example in BlackMarketWrapper. A class without fields works as a flag: the item
 * has the feature if its Ref isn't null. Lengths of time come in two forms, as a double whose name
 * ends in Seconds and as a TimeSpan, so check the member's type before calculating with it.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/TimeSpan.h"

namespace vantrel {

class Resources;
class UserPrize;
/* These enums are declared with their underlying type, so members can hold them by value here.
   Code that names an enumerator needs the full definition. */
enum class DailyQuestKind : int32_t;
enum class GeneralRarity : int32_t;
enum class InventoryItemRareness : int32_t;
enum class SceneLayer : int32_t;

/* The numbers serve as dictionary keys: BlackMarketWrapper casts them to int32_t and counts pack
   items under them. A pack of type UpgradeTechnology1 with an ItemCount of 5 adds 5 to the entry
   100. After renumbering, existing counts would no longer match their type. */
VANTREL_ENUM(BlackMarketPackType, int32_t, UpgradeBuilding = 0, UpgradeTechnology1 = 100, UpgradeTechnology2 = 101)

VANTREL_ENUM(UpdateSectorType, int32_t, Rename = 1, SetAvatar = 2, SelectCharacter = 3)

VANTREL_ENUM(RaidLocationBonusKindId, int32_t, Attacking = 0, Defensive = 1, Refresh = 2)

VANTREL_ENUM(GachaChestTypeId, int32_t, Stone = 0, Bronze = 1, Silver = 2, Gold = 3, Platinum = 4)

VANTREL_ENUM(PeriodicQuestGroupId, int32_t, Daily = 1, Weekly = 2, Monthly = 3)

class ResourceData : public Object {
    /* Resources must be set whenever an item has this object, because the checks for limited
       resource packs in BlackMarketWrapper dereference it without a test. */
    VANTREL_OBJECT(ResourceData)
    Ref<const vantrel::Resources> Resources;
    /* Empty is distinct from level 0, so test both bounds before using them. */
    std::optional<int32_t> FromLevel;
    std::optional<int32_t> ToLevel;
};

class ResourceBoostData : public Object {
    VANTREL_OBJECT(ResourceBoostData)
    Ref<const vantrel::Resources> Resources;
    double DurationSeconds = 0;
};

class ResourceConsumptionData : public Object {
    VANTREL_OBJECT(ResourceConsumptionData)
    Ref<const vantrel::Resources> Resources;
    double DurationSeconds = 0;
};

class BoostData : public Object {
    VANTREL_OBJECT(BoostData)
    double TimeSeconds = 0;
    double TimeFactor = 0;
    bool ApplicableForSupportTroops = false;
    bool ApplicableForTroops = false;
    SceneLayer ApplicableForLayer{};
};

class BoostTowerUpgradeData : public Object {
    VANTREL_OBJECT(BoostTowerUpgradeData)
    bool IsFactor = false;
    double BoostValue = 0;
};

class ChestData : public Object {
    VANTREL_OBJECT(ChestData)
    int32_t GemLevelFrom = 0;
    int32_t GemLevelTo = 0;
    int32_t GemCount = 0;
};

class GemRemovalData : public Object {
    VANTREL_OBJECT(GemRemovalData)
    int32_t GemLevelFrom = 0;
    int32_t GemLevelTo = 0;
};

class VipActivatorData : public Object {
    VANTREL_OBJECT(VipActivatorData)
    double DurationSeconds = 0;
    std::optional<int32_t> MinLevel;
    std::optional<int32_t> MaxLevel;
};

class VipPointsData : public Object {
    VANTREL_OBJECT(VipPointsData)
    int32_t Points = 0;
};

/* The enumerators of UpdateSectorType start at 1, so the default value 0 matches none of them and
   shows that no type was set. */
class UpdateSectorData : public Object {
    VANTREL_OBJECT(UpdateSectorData)
    UpdateSectorType Type{};
};

class DiscardSkillsData : public Object {
    VANTREL_OBJECT(DiscardSkillsData)
};

class AdditionalRobberyData : public Object {
    VANTREL_OBJECT(AdditionalRobberyData)
    int32_t AdditionalRobbery = 0;
};

class SlotActivatorData : public Object {
    VANTREL_OBJECT(SlotActivatorData)
};

class ConstructionPointsData : public Object {
    VANTREL_OBJECT(ConstructionPointsData)
    int32_t ConstructionPoints = 0;
};

class ConstructionWorkerData : public Object {
    VANTREL_OBJECT(ConstructionWorkerData)
    TimeSpan Duration;
};

class InventoryKeyData : public Object {
    VANTREL_OBJECT(InventoryKeyData)
    int32_t RequiredTechnology = 0;
    InventoryItemRareness Rareness{};
    int32_t Count = 0;
};

/* Has the same fields as InventoryKeyData but is a separate class, because a chest item carries
   one of each. */
class InventoryItemData : public Object {
    VANTREL_OBJECT(InventoryItemData)
    int32_t RequiredTechnology = 0;
    InventoryItemRareness Rareness{};
    int32_t Count = 0;
};

class StaticBonusPackData : public Object {
    VANTREL_OBJECT(StaticBonusPackData)
    int32_t PackId = 0;
};

class SectorTeleportData : public Object {
    VANTREL_OBJECT(SectorTeleportData)
    bool Random = false;
};

/* The default type is 0, which is UpgradeBuilding, so a missing type can't be told from that one. */
class BlackMarketPackData : public Object {
    VANTREL_OBJECT(BlackMarketPackData)
    BlackMarketPackType Type{};
    /* The number of items of the one type in Type. Undoing a received pack takes this number off
       again, but only if the player still has that many. */
    int32_t ItemCount = 0;
};

class CancelUnitData : public Object {
    VANTREL_OBJECT(CancelUnitData)
};

class ResetDailyData : public Object {
    VANTREL_OBJECT(ResetDailyData)
    vantrel::DailyQuestKind DailyQuestKind{};
};

class BluelightBonusData : public Object {
    VANTREL_OBJECT(BluelightBonusData)
    Ref<const UserPrize> Prize;
    int32_t PriceCrystals = 0;
};

class RaidLocationBonusData : public Object {
    VANTREL_OBJECT(RaidLocationBonusData)
    RaidLocationBonusKindId KindId{};
    int32_t Count = 0;
    SceneLayer Layer{};
};

class AllianceCityTeleportData : public Object {
    VANTREL_OBJECT(AllianceCityTeleportData)
};

class ResearcherData : public Object {
    VANTREL_OBJECT(ResearcherData)
    TimeSpan Duration;
};

class InventoryItemDestroyer : public Object {
    VANTREL_OBJECT(InventoryItemDestroyer)
    TimeSpan Duration;
};

class ExternalBuildingPrizeData : public Object {
    VANTREL_OBJECT(ExternalBuildingPrizeData)
    double Screws = 0;
};

class LevelUpPointsData : public Object {
    VANTREL_OBJECT(LevelUpPointsData)
    int32_t LevelUpPoints = 0;
};

class CooperativeAttackSlotOpeningData : public Object {
    VANTREL_OBJECT(CooperativeAttackSlotOpeningData)
};

class CooperativeAttackOffenceBonusData : public Object {
    VANTREL_OBJECT(CooperativeAttackOffenceBonusData)
    double Power = 0;
};

class AdditionalExternalSlotsData : public Object {
    VANTREL_OBJECT(AdditionalExternalSlotsData)
    int32_t Count = 0;
};

class RedistributeTroopsTierUpgradePointsData : public Object {
    VANTREL_OBJECT(RedistributeTroopsTierUpgradePointsData)
};

class DustBonusData : public Object {
    VANTREL_OBJECT(DustBonusData)
    double Amount = 0;
};

/* The member hides the enum of the same name, hence the namespace. Its default 0 is Stone, a real
   chest type. */
class GachaChestData : public Object {
    VANTREL_OBJECT(GachaChestData)
    vantrel::GachaChestTypeId GachaChestTypeId{};
};

class GeneralScrollData : public Object {
    VANTREL_OBJECT(GeneralScrollData)
    GeneralRarity MinRarity{};
    GeneralRarity MaxRarity{};
};

class GeneralSkillImprovementData : public Object {
    VANTREL_OBJECT(GeneralSkillImprovementData)
    GeneralRarity MaxRarity{};
};

class FortificationPack : public Object {
    VANTREL_OBJECT(FortificationPack)
    int32_t NewLevel = 0;
    Dictionary<int32_t, int32_t> BuildingsToBuild;
    int64_t PointsToAdd = 0;
};

/* As with UpdateSectorType, the default 0 is not a named group, since Daily is 1. */
class PeriodicQuestBlackMarketData : public Object {
    VANTREL_OBJECT(PeriodicQuestBlackMarketData)
    PeriodicQuestGroupId GroupId{};
};

class GeneralsEnergyRefillData : public Object {
    VANTREL_OBJECT(GeneralsEnergyRefillData)
};

class GeneralReviveBoostData : public Object {
    VANTREL_OBJECT(GeneralReviveBoostData)
    double TimeSeconds = 0;
};

class SubscriptionBonusData : public Object {
    VANTREL_OBJECT(SubscriptionBonusData)
};

}
