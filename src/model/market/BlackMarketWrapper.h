#pragma once

#include <cstdint>
#include <optional>

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BlackMarketItem;
class BmiBox;
class UserBlackMarketData;
class UserBmiData;
class UserEditGuard;
enum class BlackMarketItemId : int32_t;
enum class BoostTypeId : int32_t;

/// The player's black market items and the counts of purchases. Some items have an expiry date, after which they
/// can't be used any more.
class BlackMarketWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
    /// Selects black market items. Items that the configuration doesn't contain never pass a filter.
    using ItemFilter = Func<bool(const BlackMarketItem&)>;

    const UserEvent<> ItemsChanged{"BlackMarketWrapper.ItemsChanged"};
    const UserEvent<> ResourcePacksLimitChanged{"BlackMarketWrapper.ResourcePacksLimitChanged"};

    /// Returns the player's items by type id, or null if there are none.
    Dictionary<int32_t, Ref<BmiBox>> BoughtItems() const;
    /// Returns the player's items of this type, or null if there are none.
    Ref<BmiBox> GetBmiBox(int32_t typeId) const;
    // Return how many items the player has, without expired items.
    int32_t GetItemsCount(int32_t typeId) const;
    int32_t GetItemsCount(const ItemFilter& filter) const;
    int32_t GetAllItemsCount() const;
    bool HasItems(int32_t typeId) const { return GetItemsCount(typeId) > 0; }
    bool HasVipActivatorItem() const;
    bool HasVipPointsItem() const;
    /// Returns true if there are expired items that pass the filter and haven't been removed yet. A null filter accepts
    /// all items.
    bool HasExpiredItems(const ItemFilter& filter = nullptr) const;

    /// Returns how many items of this `BlackMarketPackType` the player has. Players buy these items in packs. Some
    /// upgrades of buildings and technologies cost such items.
    int32_t GetPackItemsCount(int32_t packType) const;
    bool HasPackItems(int32_t packType, int32_t count) const { return GetPackItemsCount(packType) >= count; }
    /// Returns true if the player has enough pack items. The keys of `packsItems` are their types, and the values are
    /// the required counts. Also returns true if `packsItems` is null.
    bool HasPackItems(const Dictionary<int32_t, int32_t>& packsItems) const;

    // The following functions return how many things the player has bought on the black market today.
    int32_t StrategyTroopsPurchasesCount() const;
    int32_t TroopsPurchasesCount() const;
    int32_t DrawingsPurchasesCount() const;
    int32_t BuildingsPurchasesCount() const;
    /// Returns how many items the player has used today to get new daily quests.
    int32_t ResetDailyQuestCount() const;
    int32_t BoughtResourceItemsCount() const;
    /// Returns how many resource packs the player has bought today that count for the daily limit. Packs with
    /// construction items don't count.
    int32_t BoughtLimitedResourceItemsCount() const;
    // The following functions return how many things of this type the player has bought since the registration.
    int32_t GetPurchasedItemsCount(int32_t id) const;
    int32_t GetPurchasedSceneObjectsCount(int32_t typeId) const;

    /// Checks if the player can use `count` of these items. If not, throws a `ClientLogicException`.
    void ValidateItem(const BlackMarketItem& item, int32_t count) const;
    /// Returns the resource whose production the item boosts, and sets `percentage` to the boost in percent. If the
    /// item boosts several resources, uses the first one. Throws if the item doesn't boost production.
    static BoostTypeId GetBoostType(const BlackMarketItem& item, int32_t* percentage = nullptr);

    using Undo = Action<UserEditGuard&>;
    using Items = List<Ref<UserBmiData>>;

    /// Gives the player an item. Some items are used at once. Returns the undo step.
    Undo ApplyItem(const Ref<const BlackMarketItem>& item);
    List<Undo> ApplyItems(int32_t typeId, int32_t count);
    /// Applies the effects of the items, but doesn't remove the items. Returns the undo step, or null if only the
    /// server knows the effect. The code is in `ItemAppliers.cpp`.
    Undo ActivateItem(const BlackMarketItem& item, int32_t count);

    /// Removes items of a type. The items that expire first are removed first. Throws if there are too few. Returns the
    /// undo step.
    Undo UseItem(int32_t typeId, int32_t count = 1);
    Undo UseItem(BlackMarketItemId typeId) { return UseItem(static_cast<int32_t>(typeId)); }
    /// Like UseItem(), but returns the removed items. To give them back to the player, pass them to UndoRemoveItem().
    Items RemoveActiveItem(int32_t typeId, int32_t count);
    void UndoRemoveItem(const Items& items);
    // RemoveItem(item) removes one item with this type and expiry date. If the date is empty, it removes the item that
    // expires first. RemoveActiveItem(item) is like RemoveItem(item), but ignores items that have already expired.
    void RemoveActiveItem(const UserBmiData& item);
    void RemoveItem(const UserBmiData& item);

    /// Removes the expired items that pass the filter, and returns them. A null filter accepts all items.
    Items RemoveAllExpiredItems(const ItemFilter& filter = nullptr);
    /// The client removes expired items without waiting for the server. When the server has answered, call this to
    /// correct the differences between the two lists of removed items.
    void ReconcileExpiredItems(const Items& removedHere, const Items& removedByServer);

    /// Removes pack items. The keys of `packsItems` are their types. Returns false and removes nothing if there are too
    /// few.
    bool TryRemovePackItems(const Dictionary<int32_t, int32_t>& packsItems);
    void AddPackItems(const Dictionary<int32_t, int32_t>& packsItems) { ChangePackItems(packsItems, 1); }

    // Add `count` to a counter of purchases. Pass a negative number to undo a purchase.
    void CountPurchases(int32_t UserBlackMarketData::*counter, int32_t count);
    void CountItemPurchases(int32_t id, int32_t count);
    void CountSceneObjectPurchases(int32_t typeId, int32_t count);
    // Purchases of resource packs are counted, because their number can be limited.
    void IncrementResourcePacksIfNeed(const BlackMarketItem& item);
    void DecrementResourcePacksIfNeed(const BlackMarketItem& item);

    /// Raises `ItemsChanged` if items have expired since the last call.
    void Refresh() override;

private:
    int32_t Counter(int32_t UserBlackMarketData::*counter) const;
    void ChangePackItems(const Dictionary<int32_t, int32_t>& packsItems, int32_t sign);
    void Store(const UserBmiData& item);
    std::optional<DateTime> Take(int32_t typeId, std::optional<DateTime> date, DateTime expiringAfter);

    DateTime _refreshedAt;
};

}
