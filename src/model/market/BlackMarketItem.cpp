/*
 * Binds the configuration record of a black market item to the short keys of its data, and sorts
 * the item into a single type. The record has no stored type: ItemTypeId() derives it at each call
 * from the data blocks that are present, and in one case from the id. The checks run from top to
 * bottom and stop at the first match, so a block that is tested later has no effect on the type
 * once an earlier one has matched. Nothing is cached or changed here.
 */
#include "model/market/BlackMarketItem.h"

#include "base/Register.h"
#include "base/text/Format.h"
#include "model/economy/FutureCityIds.h"
#include "model/heroes/EffectInfo.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/player/Resources.h"
#include "model/sector/TemporarySkin.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

// Ties each member to its key in the data. The keys must stay distinct, and many can't be derived
// from the member's name, such as "z" for ResourceConsumptionData. The order of this list has no
// influence on ItemTypeId(): BoostTowerUpgradeData stands right after BoostData here, but is
// tested much later there.
VANTREL_TYPE(BlackMarketItem, Object,
    FIELD(Id, "i"),
    FIELD(_price, "p"),
    FIELD(Name, "l"),
    FIELD(Description, "ld"),
    FIELD(IconUrl, "u"),
    FIELD(LifeTime, "h"),
    FIELD(PackData, "k"),
    FIELD(PurchaseLimit, "m"),
    FIELD(IsComplex, "j"),
    FIELD(ResourcesData, "r"),
    FIELD(ResourcesBoostData, "n"),
    FIELD(ResourceConsumptionData, "z"),
    FIELD(BoostData, "b"),
    FIELD(BoostTowerUpgradeData, "bt"),
    FIELD(ChestData, "c"),
    FIELD(GemRemovalData, "g"),
    FIELD(VipActivatorData, "a"),
    FIELD(VipPointsData, "v"),
    FIELD(UpdateSectorData, "s"),
    FIELD(DiscardSkillsData, "d"),
    FIELD(AdditionalRobberyData, "o"),
    FIELD(SlotActivatorData, "t"),
    FIELD(ConstructionPointsData, "q"),
    FIELD(ConstructionWorkersData, "w"),
    FIELD(InventoryKeyData, "e"),
    FIELD(StaticBonusPackData, "f"),
    FIELD(SectorTeleportData, "x"),
    FIELD(InventoryItemData, "y"),
    FIELD(CancelUnitData, "ct"),
    FIELD(ResetDaily, "rd"),
    FIELD(EffectData, "ed"),
    FIELD(BluelightBonusData, "bb"),
    FIELD(RaidLocationsBonusData, "rl"),
    FIELD(AllianceCityTeleportData, "at"),
    FIELD(ResearcherData, "ar"),
    FIELD(InventoryItemDestroyerData, "ad"),
    FIELD(ExternalBuildingPrizeData, "ep"),
    FIELD(LevelUpPointsData, "lu"),
    FIELD(CoopAttackSlotOpeningData, "so"),
    FIELD(CoopAttackOffenceBonusData, "co"),
    FIELD(AdditionalExternalSlotsData, "es"),
    FIELD(RedistributeTroopsTierUpgradePointsData, "rp"),
    FIELD(DustBonusData, "dp"),
    FIELD(GachaChestData, "gc"),
    FIELD(BuyInBank, "ob"),
    FIELD(SaleProhibited, "sp"),
    FIELD(GeneralScrollData, "gd"),
    FIELD(GeneralSkillImprovementData, "gs"),
    FIELD(ActivateImmediately, "ia"),
    FIELD(TemporarySkinData, "ts"),
    FIELD(FortificationPackData, "fp"),
    FIELD(PeriodicQuestData, "pq"),
    FIELD(GeneralsEnergyRefillData, "ge"),
    FIELD(GeneralReviveBoostData, "gb"),
    FIELD(SubscriptionBonusData, "sb"))

BlackMarketItemTypeId BlackMarketItem::ItemTypeId() const {
    using Type = BlackMarketItemTypeId;
    // An item can have data for several types, and the first match decides. So the order of these checks matters.
    if (IsInventoryChestItem()) return Type::InventoryChestItems;
    if (PackData) return Type::UpgradePackItems;
    if (ResourcesData) return Type::ResourceItems;
    // The type names only one block, while the purchase and activation commands test the blocks
    // themselves. An item with both ResourcesBoostData and ChestData would be a ResourceBoostItems
    // here, yet activating it could set a boost end and also add gems.
    if (ResourcesBoostData) return Type::ResourceBoostItems;
    if (ResourceConsumptionData) return Type::ResourceConsumptionItems;
    // The block alone doesn't decide here: its flag separates boosts for hiring troops from the
    // other boosts.
    if (BoostData) return BoostData->ApplicableForTroops ? Type::TroopsHiringBoostItems : Type::BoostItems;
    if (ChestData) return Type::GemChestItems;
    if (GemRemovalData) return Type::GemRemovalItems;
    if (VipActivatorData) return Type::VipActivatorItems;
    if (VipPointsData) return Type::VipPointItems;
    if (UpdateSectorData) return Type::UpdateSectorItems;
    if (DiscardSkillsData) return Type::DiscardSkillItems;
    if (AdditionalRobberyData) return Type::AdditionalRobberyItems;
    // This id counts as a slot activator even without its data block, but only if none of the
    // checks above has matched.
    if (SlotActivatorData || Id == static_cast<int32_t>(BlackMarketItemId::SlotActivator))
        return Type::SlotActivatorItems;
    if (ConstructionPointsData) return Type::ConstructionPointItems;
    if (ConstructionWorkersData) return Type::ConstructionWorkerItems;
    // An inventory chest has key data and item data too. It doesn't get here or to the
    // InventoryItemData check, because the chest check comes first. If that check moved below,
    // chests would be reported as plain keys.
    if (InventoryKeyData) return Type::InventoryKeyItems;
    if (StaticBonusPackData) return Type::StaticBonusPackItems;
    if (SectorTeleportData) return Type::SectorTeleportItems;
    if (InventoryItemData) return Type::InventoryItems;
    if (CancelUnitData) return Type::CancelUnitItems;
    if (ResetDaily) return Type::ResetDailyItems;
    if (EffectData) return Type::EffectItems;
    if (BluelightBonusData) return Type::BluelightBonusItems;
    // One bonus on the Future layer is enough. With three bonuses, one of them on that layer, the
    // whole item is a RefreshFutureInfestationsItems.
    if (RaidLocationsBonusData)
        return RaidLocationsBonusData.Any([](const auto& bonus) { return bonus->Layer == SceneLayer::Future; })
                   ? Type::RefreshFutureInfestationsItems
                   : Type::AdditionalRaidLocationsItems;
    if (AllianceCityTeleportData) return Type::AllianceCityTeleportItems;
    if (ResearcherData) return Type::ResearcherItems;
    if (InventoryItemDestroyerData) return Type::ItemDestroyerItems;
    // An item that also has BoostData never gets here, because that check has already returned one
    // of the two boost types.
    if (BoostTowerUpgradeData) return Type::TowerBoostItems;
    if (ExternalBuildingPrizeData) return Type::ExternalBuildingScrews;
    if (AdditionalExternalSlotsData) return Type::ExternalSlotActivatorItems;
    if (LevelUpPointsData) return Type::TroopsLevelUpPointsItems;
    if (RedistributeTroopsTierUpgradePointsData) return Type::RedistributeTroopsTierUpgradePointsItems;
    if (CoopAttackOffenceBonusData) return Type::CooperativeAttackIncreasePowerItems;
    if (CoopAttackSlotOpeningData) return Type::CooperativeAttackSlotsOpener;
    if (GeneralScrollData) return Type::GeneralScrollItems;
    if (GeneralSkillImprovementData) return Type::GeneralSkillImprovementItems;
    if (DustBonusData) return Type::DustItems;
    if (FortificationPackData) return Type::FortificationPack;
    if (TemporarySkinData) return Type::TemporarySkin;
    if (GachaChestData) return Type::GachaChestItems;
    if (GeneralsEnergyRefillData) return Type::GeneralsEnergyRefillItems;
    if (PeriodicQuestData) return Type::AutoCompliteSpecialQuests;
    if (SubscriptionBonusData) return Type::SubscriptionBonus;
    if (GeneralReviveBoostData) return Type::GeneralUnfreezeItems;
    // Also the result for a new kind of data block that has a field above but no check in this
    // chain. Flags such as BuyInBank and SaleProhibited have no check of their own here.
    return Type::ItemsWithoutData;
}

String BlackMarketItem::ToString() const { return Format("{0}: {1}", Id, Name); }

}
