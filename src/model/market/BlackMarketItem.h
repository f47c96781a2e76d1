/*
 * Describes one black market item as a set of optional payloads: an item sets the Refs that apply
 * to it and leaves the others null. BlackMarketWrapper looks an item up by its type id and
 * branches on these members. Its ApplyItem() tests ActivateImmediately first, then PackData, and
 * stores the item under its Id if neither applies. The payload classes are only declared here, so
 * code that looks inside a payload must include its definition, for example BlackMarketItemData.h
 * for BlackMarketPackData.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"
#include "base/TimeSpan.h"

namespace vantrel {

class AdditionalExternalSlotsData;
class AdditionalRobberyData;
class AllianceCityTeleportData;
class BlackMarketPackData;
class BluelightBonusData;
class BoostData;
class BoostTowerUpgradeData;
class CancelUnitData;
class ChestData;
class ConstructionPointsData;
class ConstructionWorkerData;
class CooperativeAttackOffenceBonusData;
class CooperativeAttackSlotOpeningData;
class DiscardSkillsData;
class DustBonusData;
class EffectInfo;
class ExternalBuildingPrizeData;
class FortificationPack;
class GachaChestData;
class GemRemovalData;
class GeneralReviveBoostData;
class GeneralScrollData;
class GeneralSkillImprovementData;
class GeneralsEnergyRefillData;
class InventoryItemData;
class InventoryItemDestroyer;
class InventoryKeyData;
class LevelUpPointsData;
class LocalizedText;
class PeriodicQuestBlackMarketData;
class RaidLocationBonusData;
class RedistributeTroopsTierUpgradePointsData;
class ResearcherData;
class ResetDailyData;
class ResourceBoostData;
class ResourceConsumptionData;
class ResourceData;
class Resources;
class SectorTeleportData;
class SlotActivatorData;
class StaticBonusPackData;
class SubscriptionBonusData;
class TemporarySkin;
class UpdateSectorData;
class VipActivatorData;
class VipPointsData;
// The underlying type makes this declaration complete, so ItemTypeId() can return the enum by
// value without its enumerators. The type must stay the same as in BlackMarketItemTypeId.h.
enum class BlackMarketItemTypeId : int32_t;

/// The configuration of an item that the black market sells and that prizes can contain. The item's type follows from
/// the data members that are set.
class BlackMarketItem : public Object {
    // The members after this macro are public although no label says so: BlackMarketWrapper reads
    // Id and PackData directly.
    VANTREL_OBJECT(BlackMarketItem)
    int32_t Id = 0;
    Ref<const LocalizedText> Name;
    Ref<const LocalizedText> Description;
    String IconUrl;
    // Empty means that the item never expires. Otherwise the time runs from the moment the player
    // gets the item: with one hour, an item received at 12:00:00 counts as expired from 13:00:00
    // on.
    std::optional<TimeSpan> LifeTime;
    // If this is set, ApplyItem() doesn't store the item itself but adds the pack's content to the
    // player's pack counters.
    Ref<const BlackMarketPackData> PackData;
    int32_t PurchaseLimit = 0;
    bool IsComplex = false;
    Ref<const ResourceData> ResourcesData;
    Ref<const ResourceBoostData> ResourcesBoostData;
    // The namespace is needed where a member has the same name as its class, because the member
    // hides the class name inside this scope.
    Ref<const vantrel::ResourceConsumptionData> ResourceConsumptionData;
    Ref<const vantrel::BoostData> BoostData;
    Ref<const vantrel::BoostTowerUpgradeData> BoostTowerUpgradeData;
    Ref<const vantrel::ChestData> ChestData;
    Ref<const vantrel::GemRemovalData> GemRemovalData;
    Ref<const vantrel::VipActivatorData> VipActivatorData;
    Ref<const vantrel::VipPointsData> VipPointsData;
    Ref<const vantrel::UpdateSectorData> UpdateSectorData;
    Ref<const vantrel::DiscardSkillsData> DiscardSkillsData;
    Ref<const vantrel::AdditionalRobberyData> AdditionalRobberyData;
    Ref<const vantrel::SlotActivatorData> SlotActivatorData;
    Ref<const vantrel::ConstructionPointsData> ConstructionPointsData;
    Ref<const ConstructionWorkerData> ConstructionWorkersData;
    Ref<const vantrel::InventoryKeyData> InventoryKeyData;
    Ref<const vantrel::StaticBonusPackData> StaticBonusPackData;
    Ref<const vantrel::SectorTeleportData> SectorTeleportData;
    Ref<const vantrel::InventoryItemData> InventoryItemData;
    Ref<const vantrel::CancelUnitData> CancelUnitData;
    Ref<const ResetDailyData> ResetDaily;
    Ref<const EffectInfo> EffectData;
    Ref<const vantrel::BluelightBonusData> BluelightBonusData;
    // An item can carry several of these bonuses. A List can be null as well as empty, so test it
    // before iterating.
    List<Ref<const RaidLocationBonusData>> RaidLocationsBonusData;
    Ref<const vantrel::AllianceCityTeleportData> AllianceCityTeleportData;
    Ref<const vantrel::ResearcherData> ResearcherData;
    Ref<const InventoryItemDestroyer> InventoryItemDestroyerData;
    Ref<const vantrel::ExternalBuildingPrizeData> ExternalBuildingPrizeData;
    Ref<const vantrel::LevelUpPointsData> LevelUpPointsData;
    Ref<const CooperativeAttackSlotOpeningData> CoopAttackSlotOpeningData;
    Ref<const CooperativeAttackOffenceBonusData> CoopAttackOffenceBonusData;
    Ref<const vantrel::AdditionalExternalSlotsData> AdditionalExternalSlotsData;
    Ref<const vantrel::RedistributeTroopsTierUpgradePointsData> RedistributeTroopsTierUpgradePointsData;
    Ref<const vantrel::DustBonusData> DustBonusData;
    Ref<const vantrel::GachaChestData> GachaChestData;
    bool BuyInBank = false;
    // Empty counts as not prohibited, see CanBePurchased().
    std::optional<bool> SaleProhibited;
    Ref<const vantrel::GeneralScrollData> GeneralScrollData;
    Ref<const vantrel::GeneralSkillImprovementData> GeneralSkillImprovementData;
    // Only true has an effect in ApplyItem(); empty and false both lead to the normal path.
    std::optional<bool> ActivateImmediately;
    Ref<const TemporarySkin> TemporarySkinData;
    Ref<const FortificationPack> FortificationPackData;
    Ref<const PeriodicQuestBlackMarketData> PeriodicQuestData;
    Ref<const vantrel::GeneralsEnergyRefillData> GeneralsEnergyRefillData;
    Ref<const vantrel::GeneralReviveBoostData> GeneralReviveBoostData;
    Ref<const vantrel::SubscriptionBonusData> SubscriptionBonusData;

    /// Returns the price without discounts, or null if the item isn't for sale. The `ShopWrapper` returns the current
    /// price.
    const Ref<const Resources>& OriginalPrice() const noexcept { return _price; }
    bool HasPrice() const noexcept { return _price != nullptr; }
    // Doesn't look at the price: an item without a price still returns true here, so check
    // HasPrice() separately.
    bool CanBePurchased() const noexcept { return SaleProhibited != true; }
    bool IsGachaChest() const noexcept { return GachaChestData != nullptr; }
    // All three conditions are needed. An item with only a key or only an inventory item isn't a
    // chest, and neither is one with both if IsComplex is false.
    bool IsInventoryChestItem() const noexcept { return IsComplex && InventoryKeyData && InventoryItemData; }
    BlackMarketItemTypeId ItemTypeId() const;
    String ToString() const override;

private:
    Ref<const Resources> _price;
};

}
