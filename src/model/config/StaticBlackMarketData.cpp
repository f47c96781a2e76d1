#include "model/config/StaticBlackMarketData.h"

#include "base/Exception.h"
#include "base/GetOrCreate.h"
#include "base/Register.h"
#include "model/config/StaticData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketItemTypeId.h"
#include "model/market/BlackMarketTroopsType.h"
#include "model/player/ResourceBoostTypes.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/quests/InventoryItemTier.h"

namespace vantrel {

VANTREL_TYPE(CaravansCapacityBoostType, Object,
    FIELD(TypeId, "i"),
    FIELD(Price, "r"),
    FIELD(Period, "p"),
    FIELD(BoostValue, "b"))

VANTREL_TYPE(StaticBlackMarketData, Object,
    FIELD(TotalLimitByDefensiveBuildingTypeId, "l"),
    FIELD(StrategyTroopsPurchasesDailyLimit, "sc"),
    FIELD(TroopsPurchasesDailyLimit, "tc"),
    FIELD(DrawingsPurchasesDailyLimit, "dc"),
    FIELD(BuildingsPurchasesDailyLimit, "bc"),
    FIELD(StrategyTroopsMinimalUserLevel, "ls"),
    FIELD(TroopsMinimalUserLevel, "lt"),
    FIELD(DrawingsMinimalUserLevel, "ld"),
    FIELD(BuildingsMinimalUserLevel, "lb"),
    FIELD(MissilesMinimalUserLevel, "lm"),
    FIELD(PriceByTechnologyId, "t"),
    FIELD(TroopsTypes, "a"),
    FIELD(DefensiveBuildingTypeIdsByLevel, "b"),
    FIELD(ClosedDrawingsTechnologyIds, "cd"),
    FIELD(CaravansCapacityBoosts, "cc"),
    FIELD(ExtraFavoriteUsersBoosts, "eu"),
    FIELD(ResourceConsumptionBoosts, "rc"),
    FIELD(SkillPointBlackCrystalPrice, "s"),
    FIELD(Items, "i"),
    FIELD(ItemsPerLevel, "il"),
    FIELD(StaticBonusPacks, "fp"),
    FIELD(DiscountPercent, "dp"))

namespace {

/// The packs of black crystals, in the order in which the shop shows them.
constexpr BlackMarketItemId BlackCrystalPacks[] = {BlackMarketItemId::ResourceC300, BlackMarketItemId::ResourceC500,
                                                   BlackMarketItemId::ResourceC1000, BlackMarketItemId::ResourceC2000,
                                                   BlackMarketItemId::ResourceC5000};

}

Ref<const BlackMarketItem> StaticBlackMarketData::Find(int32_t typeId) {
    const auto& market = StaticData::Current()->BlackMarketData;
    return market ? market->GetType(typeId) : nullptr;
}

/// Some tables list the items for one purpose. For example, `_buildWorkersIds` has all items that give the player a
/// temporary builder.
void StaticBlackMarketData::Cache() {
    _itemById = Dictionary<int32_t, Ref<const BlackMarketItem>>::New();
    _itemsByTypeId = Dictionary<BlackMarketItemTypeId, List<Ref<const BlackMarketItem>>>::New();
    _blackCrystalPacksIds = List<int32_t>::New();
    _buildWorkersIds = List<int32_t>::New();
    _researchWorkersIds = List<int32_t>::New();
    _destroyWorkersIds = List<int32_t>::New();
    _inventoryKeys = Dictionary<int32_t, Dictionary<int32_t, Ref<const BlackMarketItem>>>::New();
    _inventoryChests = Dictionary<int32_t, List<Ref<const BlackMarketItem>>>::New();
    _availableTroopsTypes = TroopsTypes
                                ? TroopsTypes.Where([](const auto& type) { return type->SaleProhibited != true; })
                                : List<Ref<const BlackMarketTroopsType>>::New();
    for (const auto pack : BlackCrystalPacks) _blackCrystalPacksIds.Add(static_cast<int32_t>(pack));
    // Each type gets a list, even if there are no items of this type.
    for (const auto& type : EnumTableOf<BlackMarketItemTypeId>().members)
        _itemsByTypeId.Add(static_cast<BlackMarketItemTypeId>(type.value), List<Ref<const BlackMarketItem>>::New());
    if (!Items) return;
    for (const auto& item : Items) {
        _itemById.Add(item->Id, item);
        _itemsByTypeId[item->ItemTypeId()].Add(item);
        if (item->ConstructionWorkersData) _buildWorkersIds.Add(item->Id);
        if (item->ResearcherData) _researchWorkersIds.Add(item->Id);
        if (item->InventoryItemDestroyerData) _destroyWorkersIds.Add(item->Id);
        // The hero's items can be sealed, and a key opens them. The black market sells single keys, and chests that
        // contain sealed items with their keys. Both have `InventoryKeyData`, but only chests have `IsComplex`.
        if (!item->InventoryKeyData) continue;
        if (!item->IsComplex)
            GetOrCreate(_inventoryKeys, item->InventoryKeyData->RequiredTechnology)
                .Add(static_cast<int32_t>(item->InventoryKeyData->Rareness), item);
        else if (item->InventoryItemData)
            GetOrCreate(_inventoryChests, GetInventoryChestRequiredTechnology(item->Id)).Add(item);
    }
}

Ref<const ExtraFavoriteUsersBoostType> StaticBlackMarketData::GetExtraFavoriteUsersBoost(int32_t typeId) const {
    if (!ExtraFavoriteUsersBoosts) return nullptr;
    return ExtraFavoriteUsersBoosts.FirstOrDefault(
        [&](const auto& boost) { return static_cast<int32_t>(boost->TypeId) == typeId; });
}

/// The items belong to one of four tiers, and each tier is unlocked by a different technology.
int32_t StaticBlackMarketData::GetInventoryChestRequiredTechnology(int32_t typeId) {
    // The value of each `InventoryItemTier` is the id of the technology that unlocks this tier.
    constexpr InventoryItemTier Tiers[] = {InventoryItemTier::Tier1, InventoryItemTier::Tier2, InventoryItemTier::Tier3,
                                           InventoryItemTier::Tier4};
    constexpr int32_t FirstChestId = static_cast<int32_t>(BlackMarketItemId::InventoryChestTier1Uncommon);
    // Ten ids are reserved for the chests of each tier, but only the first three of them exist.
    constexpr int32_t IdsPerTier = 10, ChestsPerTier = 3;
    const int32_t index = typeId - FirstChestId;
    const bool isInventoryChest =
        index >= 0 && index < IdsPerTier * std::ssize(Tiers) && index % IdsPerTier < ChestsPerTier;
    if (!isInventoryChest) throw ArgumentException("Unknown tier for inventory chest");
    return static_cast<int32_t>(Tiers[index / IdsPerTier]);
}

}
