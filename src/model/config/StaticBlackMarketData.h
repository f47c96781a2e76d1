#pragma once

#include <cstdint>

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"

namespace vantrel {

class BlackMarketItem;
class BlackMarketTroopsType;
class ExtraFavoriteUsersBoostType;
class ResourceConsumptionBonusBoostType;
class Resources;
class UserPrize;
enum class BlackMarketItemId : int32_t;
enum class BlackMarketItemTypeId : int32_t;

VANTREL_ENUM(CaravansCapacityBoostTypeId, int32_t, BoostValue1 = 1, BoostValue2 = 2, BoostValue3 = 3)

class CaravansCapacityBoostType : public Object {
    VANTREL_OBJECT(CaravansCapacityBoostType)
    CaravansCapacityBoostTypeId TypeId{};
    Ref<const Resources> Price;
    double Period = 0;
    int32_t BoostValue = 0;
};

/// The configuration of the black market.
class StaticBlackMarketData : public Object {
    VANTREL_OBJECT(StaticBlackMarketData)
    Dictionary<int32_t, int32_t> TotalLimitByDefensiveBuildingTypeId;
    int32_t StrategyTroopsPurchasesDailyLimit = 0;
    int32_t TroopsPurchasesDailyLimit = 20;
    int32_t DrawingsPurchasesDailyLimit = 20;
    int32_t BuildingsPurchasesDailyLimit = 0;
    int32_t StrategyTroopsMinimalUserLevel = 0;
    int32_t TroopsMinimalUserLevel = 0;
    int32_t DrawingsMinimalUserLevel = 0;
    int32_t BuildingsMinimalUserLevel = 0;
    int32_t MissilesMinimalUserLevel = 0;
    Dictionary<int32_t, int32_t> PriceByTechnologyId;
    List<Ref<const BlackMarketTroopsType>> TroopsTypes;
    List<List<int32_t>> DefensiveBuildingTypeIdsByLevel;
    List<int32_t> ClosedDrawingsTechnologyIds;
    List<Ref<const CaravansCapacityBoostType>> CaravansCapacityBoosts;
    List<Ref<const ExtraFavoriteUsersBoostType>> ExtraFavoriteUsersBoosts;
    List<Ref<const ResourceConsumptionBonusBoostType>> ResourceConsumptionBoosts;
    int32_t SkillPointBlackCrystalPrice = 0;
    List<Ref<const BlackMarketItem>> Items;
    Dictionary<int32_t, int32_t> ItemsPerLevel;
    Dictionary<int32_t, Ref<const UserPrize>> StaticBonusPacks;
    double DiscountPercent = 0;

    /// Creates the tables that GetType() and the following functions use. `StaticData` calls this when the
    /// configuration becomes the current one.
    void Cache();

    /// Finds a black market item in the current configuration. Returns null if the item or the black market doesn't
    /// exist.
    static Ref<const BlackMarketItem> Find(int32_t typeId);
    static Ref<const BlackMarketItem> Find(BlackMarketItemId typeId) { return Find(static_cast<int32_t>(typeId)); }
    /// Returns the black market item with this id, or null if it doesn't exist.
    Ref<const BlackMarketItem> GetType(int32_t typeId) const { return _itemById.GetValueOrDefault(typeId); }
    Ref<const BlackMarketItem> GetType(BlackMarketItemId typeId) const { return GetType(static_cast<int32_t>(typeId)); }
    /// Returns the items by type. Each type has a list, which can be empty.
    const Dictionary<BlackMarketItemTypeId, List<Ref<const BlackMarketItem>>>& BlackMarketItemsByTypeId() const {
        return _itemsByTypeId;
    }
    const List<int32_t>& BlackCrystalPacksIds() const { return _blackCrystalPacksIds; }
    // Return the ids of the items that give a temporary builder, researcher or destroyer. Destroyers turn the hero's
    // items into dust.
    const List<int32_t>& AdditionalBuildWorkersIds() const { return _buildWorkersIds; }
    const List<int32_t>& AdditionalResearchWorkerIds() const { return _researchWorkersIds; }
    const List<int32_t>& AdditionalDestroyWorkersIds() const { return _destroyWorkersIds; }
    /// Returns the offer with which the player can add more players to the favourites. Returns null if there is no
    /// offer with this id.
    Ref<const ExtraFavoriteUsersBoostType> GetExtraFavoriteUsersBoost(int32_t typeId) const;
    /// Returns the offers for troops. Leaves out troops whose sale is prohibited.
    const List<Ref<const BlackMarketTroopsType>>& AvailableTroopsTypes() const { return _availableTroopsTypes; }
    /// Returns the keys that open the hero's sealed items. A key fits only items of one tier and rareness. The first
    /// dictionary key is the technology that unlocks the tier, and the second one is the rareness.
    const Dictionary<int32_t, Dictionary<int32_t, Ref<const BlackMarketItem>>>& InventoryKeyByTierAndRareness() const {
        return _inventoryKeys;
    }
    /// Returns the inventory chests. The dictionary key is the technology that unlocks the items in the chests.
    const Dictionary<int32_t, List<Ref<const BlackMarketItem>>>& InventoryChestsByTechnology() const {
        return _inventoryChests;
    }
    /// Returns the technology that unlocks the items in an inventory chest. Throws if `typeId` isn't such a chest.
    static int32_t GetInventoryChestRequiredTechnology(int32_t typeId);

private:
    Dictionary<int32_t, Ref<const BlackMarketItem>> _itemById;
    Dictionary<BlackMarketItemTypeId, List<Ref<const BlackMarketItem>>> _itemsByTypeId;
    List<int32_t> _blackCrystalPacksIds;
    List<int32_t> _buildWorkersIds;
    List<int32_t> _researchWorkersIds;
    List<int32_t> _destroyWorkersIds;
    List<Ref<const BlackMarketTroopsType>> _availableTroopsTypes;
    Dictionary<int32_t, Dictionary<int32_t, Ref<const BlackMarketItem>>> _inventoryKeys;
    Dictionary<int32_t, List<Ref<const BlackMarketItem>>> _inventoryChests;
};

}
