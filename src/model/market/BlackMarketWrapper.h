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

/// The player's items, of which those with a lifetime can only be used until it ends, and what he bought.
class BlackMarketWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
    /// Items that the configuration doesn't know never pass.
    using ItemFilter = Func<bool(const BlackMarketItem&)>;

    const UserEvent<> ItemsChanged{"BlackMarketWrapper.ItemsChanged"};
    const UserEvent<> ResourcePacksLimitChanged{"BlackMarketWrapper.ResourcePacksLimitChanged"};

    /// By type of item; absent for none.
    Dictionary<int32_t, Ref<BmiBox>> BoughtItems() const;
    /// Null when there is none.
    Ref<BmiBox> GetBmiBox(int32_t typeId) const;
    // Copies that can be used now.
    int32_t GetItemsCount(int32_t typeId) const;
    int32_t GetItemsCount(const ItemFilter& filter) const;
    int32_t GetAllItemsCount() const;
    bool HasItems(int32_t typeId) const { return GetItemsCount(typeId) > 0; }
    bool HasVipActivatorItem() const;
    bool HasVipPointsItem() const;
    /// Copies whose time is over, and that weren't removed yet.
    bool HasExpiredItems(const ItemFilter& filter = nullptr) const;

    /// How many of what packs hold there are, by `BlackMarketPackType`.
    int32_t GetPackItemsCount(int32_t packType) const;
    bool HasPackItems(int32_t packType, int32_t count) const { return GetPackItemsCount(packType) >= count; }
    /// Counts by type. Absent ones are always there.
    bool HasPackItems(const Dictionary<int32_t, int32_t>& packsItems) const;

    // Of today.
    int32_t StrategyTroopsPurchasesCount() const;
    int32_t TroopsPurchasesCount() const;
    int32_t DrawingsPurchasesCount() const;
    int32_t BuildingsPurchasesCount() const;
    /// How many daily quests were renewed with items.
    int32_t ResetDailyQuestCount() const;
    int32_t BoughtResourceItemsCount() const;
    /// Without those that hold construction items.
    int32_t BoughtLimitedResourceItemsCount() const;
    // Ever.
    int32_t GetPurchasedItemsCount(int32_t id) const;
    int32_t GetPurchasedSceneObjectsCount(int32_t typeId) const;

    /// Throws a `ClientLogicException` when the rules forbid using so many copies.
    void ValidateItem(const BlackMarketItem& item, int32_t count) const;
    /// What an item's production boost is for: the first one, where it has several. Throws for other items.
    static BoostTypeId GetBoostType(const BlackMarketItem& item, int32_t* percentage = nullptr);

private:
    int32_t Counter(int32_t UserBlackMarketData::*counter) const;
};

class BlackMarketWrapper : public BlackMarketWrapperReadOnly {
public:
    using BlackMarketWrapperReadOnly::BlackMarketWrapperReadOnly;
    using Undo = Action<UserEditGuard&>;
    using Items = List<Ref<UserBmiData>>;

    /// The player receives an item. Some work at once. Gives how to take it back.
    Undo ApplyItem(const Ref<const BlackMarketItem>& item);
    List<Undo> ApplyItems(int32_t typeId, int32_t count);
    /// Does what the items do, as far as the client knows; the copies stay. Gives how to take it back, or nothing for
    /// an item of which only the server knows what it does. In `ItemAppliers.cpp`.
    Undo ActivateItem(const BlackMarketItem& item, int32_t count);

    /// Uses up copies of an item, those that expire first; throws when there are too few. Gives how to take it back.
    Undo UseItem(int32_t typeId, int32_t count = 1);
    Undo UseItem(BlackMarketItemId typeId) { return UseItem(static_cast<int32_t>(typeId)); }
    /// The same, and gives the copies for the undo.
    Items RemoveActiveItem(int32_t typeId, int32_t count);
    void UndoRemoveItem(const Items& items);
    // This very one, as the server told, or the first to expire when it tells no date.
    /// Does nothing when it has expired.
    void RemoveActiveItem(const UserBmiData& item);
    void RemoveItem(const UserBmiData& item);

    /// Gives them.
    Items RemoveAllExpiredItems(const ItemFilter& filter = nullptr);
    /// What the client removed becomes what the server did.
    void ReconcileExpiredItems(const Items& removedHere, const Items& removedByServer);

    /// False, and nothing is taken, when there are too few.
    bool TryRemovePackItems(const Dictionary<int32_t, int32_t>& packsItems);
    void AddPackItems(const Dictionary<int32_t, int32_t>& packsItems) { ChangePackItems(packsItems, 1); }

    // Below 0 to take a purchase back.
    void CountPurchases(int32_t UserBlackMarketData::*counter, int32_t count);
    void CountItemPurchases(int32_t id, int32_t count);
    void CountSceneObjectPurchases(int32_t typeId, int32_t count);
    /// How many packs of resources the player buys may be limited.
    void IncrementResourcePacksIfNeed(const BlackMarketItem& item);
    void DecrementResourcePacksIfNeed(const BlackMarketItem& item);

    /// Tells when copies expire.
    void Refresh() override;

private:
    void ChangePackItems(const Dictionary<int32_t, int32_t>& packsItems, int32_t sign);
    void Store(const UserBmiData& item);
    /// One copy, of those that expire after that time. Gives its date, if it has one.
    std::optional<DateTime> Take(int32_t typeId, std::optional<DateTime> date, DateTime expiringAfter);

    DateTime _refreshedAt;
};

}
