#include "model/market/BlackMarketWrapper.h"

#include <algorithm>
#include <utility>

#include "base/Exception.h"
#include "core/AppModel.h"
#include "core/DateTimeExtensions.h"
#include "model/commands/RequestResponseManager.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/UserBlackMarketData.h"
#include "model/market/UserBmiData.h"
#include "model/player/Resources.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/quests/UserQuestData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"

namespace vantrel {

VANTREL_USER_PART(BlackMarketWrapper, BlackMarketData)

static bool Passes(int32_t typeId, const BlackMarketWrapper::ItemFilter& filter) {
    const auto item = StaticBlackMarketData::Find(typeId);
    return item && filter(*item);
}

Dictionary<int32_t, Ref<BmiBox>> BlackMarketWrapper::BoughtItems() const {
    const auto& data = GameData().BlackMarketData;
    return data ? data->BoxesItems : nullptr;
}

Ref<BmiBox> BlackMarketWrapper::GetBmiBox(int32_t typeId) const {
    const auto itemsByType = BoughtItems();
    return itemsByType ? itemsByType.GetValueOrDefault(typeId) : nullptr;
}

int32_t BlackMarketWrapper::GetItemsCount(int32_t typeId) const {
    const auto items = GetBmiBox(typeId);
    return items ? items->GetActiveCount(GameData().NormalizationTime) : 0;
}

int32_t BlackMarketWrapper::GetItemsCount(const ItemFilter& filter) const {
    const auto itemsByType = BoughtItems();
    if (!itemsByType) return 0;
    return itemsByType.Sum([&](const auto& items) { return Passes(items.Key, filter) ? GetItemsCount(items.Key) : 0; });
}

int32_t BlackMarketWrapper::GetAllItemsCount() const {
    const auto itemsByType = BoughtItems();
    return itemsByType ? itemsByType.Sum([this](const auto& items) { return GetItemsCount(items.Key); }) : 0;
}

bool BlackMarketWrapper::HasVipActivatorItem() const {
    return GetItemsCount([](const BlackMarketItem& item) { return !!item.VipActivatorData; }) > 0;
}
bool BlackMarketWrapper::HasVipPointsItem() const {
    return GetItemsCount([](const BlackMarketItem& item) { return !!item.VipPointsData; }) > 0;
}

bool BlackMarketWrapper::HasExpiredItems(const ItemFilter& filter) const {
    const auto itemsByType = BoughtItems();
    const DateTime now = GameData().NormalizationTime;
    return itemsByType && itemsByType.Any([&](const auto& items) {
        const auto& dates = items.Value->ExpiryDates;
        return dates && dates.Any([now](DateTime date) { return date <= now; }) &&
               (!filter || Passes(items.Key, filter));
    });
}

int32_t BlackMarketWrapper::GetPackItemsCount(int32_t packType) const {
    const auto& data = GameData().BlackMarketData;
    return data && data->CountByBlackMarketPackType ? data->CountByBlackMarketPackType.GetValueOrDefault(packType) : 0;
}

bool BlackMarketWrapper::HasPackItems(const Dictionary<int32_t, int32_t>& packsItems) const {
    return !packsItems || packsItems.All([this](const auto& pack) { return HasPackItems(pack.Key, pack.Value); });
}

int32_t BlackMarketWrapper::Counter(int32_t UserBlackMarketData::*counter) const {
    const auto& data = GameData().BlackMarketData;
    return data ? (*data).*counter : 0;
}

int32_t BlackMarketWrapper::StrategyTroopsPurchasesCount() const {
    return Counter(&UserBlackMarketData::StrategyTroopsPurchasesCount);
}
int32_t BlackMarketWrapper::TroopsPurchasesCount() const { return Counter(&UserBlackMarketData::TroopsPurchasesCount); }
int32_t BlackMarketWrapper::DrawingsPurchasesCount() const {
    return Counter(&UserBlackMarketData::DrawingsPurchasesCount);
}
int32_t BlackMarketWrapper::BuildingsPurchasesCount() const {
    return Counter(&UserBlackMarketData::BuildingsPurchasesCount);
}

int32_t BlackMarketWrapper::ResetDailyQuestCount() const {
    const auto& quests = GameData().QuestData;
    return quests && quests->DailyData ? quests->DailyData->UsedBlackMarketItemResetDailyCount : 0;
}

int32_t BlackMarketWrapper::BoughtResourceItemsCount() const {
    const auto& ids = GameData().CommonData->BoughtResourceKitIds;
    return ids ? ids.Count() : 0;
}

int32_t BlackMarketWrapper::BoughtLimitedResourceItemsCount() const {
    const auto isLimited = [](const BlackMarketItem& item) {
        return item.ResourcesData && item.ResourcesData->Resources->ConstructionItems <= 0;
    };
    const auto& ids = GameData().CommonData->BoughtResourceKitIds;
    return ids ? ids.Count([&](int32_t id) { return Passes(id, isLimited); }) : 0;
}

int32_t BlackMarketWrapper::GetPurchasedItemsCount(int32_t id) const {
    const auto& data = GameData().BlackMarketData;
    return data && data->PurchaseCountById ? data->PurchaseCountById.GetValueOrDefault(id) : 0;
}

int32_t BlackMarketWrapper::GetPurchasedSceneObjectsCount(int32_t typeId) const {
    const auto& data = GameData().BlackMarketData;
    return data && data->BoughtCountBySceneObjectTypeId ? data->BoughtCountBySceneObjectTypeId.GetValueOrDefault(typeId)
                                                        : 0;
}

/// Returns the player's black market data, and creates it if it is missing.
static UserBlackMarketData& DataOf(UserGameData& data) {
    if (!data.BlackMarketData) data.BlackMarketData = New<UserBlackMarketData>();
    return *data.BlackMarketData;
}

static Dictionary<int32_t, Ref<BmiBox>>& ItemsByTypeOf(UserGameData& data) {
    auto& itemsByType = DataOf(data).BoxesItems;
    if (!itemsByType) itemsByType = Dictionary<int32_t, Ref<BmiBox>>::New();
    return itemsByType;
}

/// Returns the content of a pack in the form that AddPackItems() needs: the key is the type of the items in the pack,
/// and the value is their number. There is only one entry, because a pack contains only one type.
static Dictionary<int32_t, int32_t> ContentOf(const BlackMarketPackData& pack) {
    auto content = Dictionary<int32_t, int32_t>::New();
    content.Add(static_cast<int32_t>(pack.Type), pack.ItemCount);
    return content;
}

/// Returns the expiry date of an item that the player gets now, or an empty value if the item never expires.
static std::optional<DateTime> GetExpiry(const BlackMarketItem& item, DateTime now) {
    if (!item.LifeTime) return std::nullopt;
    return RoundToSecond(now + *item.LifeTime);
}

/// A pack is replaced by its content. Stored items can have a limited lifetime, which starts now.
BlackMarketWrapper::Undo BlackMarketWrapper::ApplyItem(const Ref<const BlackMarketItem>& item) {
    if (item->ActivateImmediately == true) {
        if (auto undo = ActivateItem(*item, /*count=*/1)) return undo;
        // Only the server knows what this item does, so request the whole state.
        AppModel::ServerRequestResponse().SetFullRefresh();
        return [](UserEditGuard&) {};
    }
    if (item->PackData) {
        AddPackItems(ContentOf(*item->PackData));
        ItemsChanged.Enqueue();
        return [item](UserEditGuard& user) {
            user.BlackMarket().TryRemovePackItems(ContentOf(*item->PackData));
            user.BlackMarket().ItemsChanged.Enqueue();
        };
    }
    const auto storedItem = New<UserBmiData>(item->Id, GetExpiry(*item, GameData().NormalizationTime));
    Store(*storedItem);
    return [storedItem](UserEditGuard& user) { user.BlackMarket().RemoveActiveItem(*storedItem); };
}

/// Gives the player several items of one type and returns the undo steps. If the configuration doesn't contain the
/// item, gives nothing and requests the whole state from the server, because only the server knows such an item.
List<BlackMarketWrapper::Undo> BlackMarketWrapper::ApplyItems(int32_t typeId, int32_t count) {
    auto undo = List<Undo>::New();
    const auto item = StaticBlackMarketData::Find(typeId);
    if (!item) {
        AppModel::ServerRequestResponse().SetFullRefresh();
        return undo;
    }
    for (int32_t i = 0; i < count; ++i) undo.Add(ApplyItem(item));
    return undo;
}

BlackMarketWrapper::Undo BlackMarketWrapper::UseItem(int32_t typeId, int32_t count) {
    return [items = RemoveActiveItem(typeId, count)](UserEditGuard& user) {
        user.BlackMarket().UndoRemoveItem(items);
    };
}

BlackMarketWrapper::Items BlackMarketWrapper::RemoveActiveItem(int32_t typeId, int32_t count) {
    if (GetItemsCount(typeId) < count) throw ArgumentException("Not found");
    auto removed = Items::New();
    for (int32_t i = 0; i < count; ++i)
        removed.Add(New<UserBmiData>(typeId, Take(typeId, std::nullopt, GameData().NormalizationTime)));
    return removed;
}

/// Gives removed items back to the player. If an item is a pack, the player gets its content, as in ApplyItem().
void BlackMarketWrapper::UndoRemoveItem(const Items& items) {
    for (const auto& removedItem : items) {
        const auto item = StaticBlackMarketData::Find(removedItem->TypeId);
        if (!item || !item->PackData) {
            Store(*removedItem);
            continue;
        }
        AddPackItems(ContentOf(*item->PackData));
        ItemsChanged.Enqueue();
    }
}

void BlackMarketWrapper::RemoveActiveItem(const UserBmiData& item) {
    if (HasItems(item.TypeId)) Take(item.TypeId, item.ExpiryDate, GameData().NormalizationTime);
}

void BlackMarketWrapper::RemoveItem(const UserBmiData& item) {
    Take(item.TypeId, item.ExpiryDate, DateTime::MinValue());
}

/// Removes one item of this type and returns its expiry date, or an empty value if it never expires. `date` is the
/// expiry date of the item to remove. If `date` is empty, removes the item that expires first. Ignores items that have
/// already expired at `expiringAfter`.
std::optional<DateTime> BlackMarketWrapper::Take(int32_t typeId, std::optional<DateTime> date, DateTime expiringAfter) {
    const auto items = GetBmiBox(typeId);
    if (!items) return std::nullopt;
    const auto expiryDates = items->GetActiveExpiryDates(expiringAfter);
    if (!date && !expiryDates.IsNullOrEmpty()) date = expiryDates.Min(std::identity());
    // The callers check that there is an item that hasn't expired. If no expiry date was found, this item never
    // expires.
    const bool neverExpires = !date;
    const bool isOwned = neverExpires || (expiryDates && expiryDates.Contains(*date));
    if (isOwned) {
        if (date) items->ExpiryDates.Remove(*date);
        --items->Count;
        if (items->Count < 1) ItemsByTypeOf(GameData()).Remove(typeId);
    }
    ItemsChanged.Enqueue();
    return date;
}

void BlackMarketWrapper::Refresh() {
    const DateTime now = GameData().NormalizationTime;
    const DateTime lastRefresh = _refreshedAt;
    _refreshedAt = now;
    const auto itemsByType = BoughtItems();
    if (!itemsByType) return;
    const auto hasJustExpired = [=](DateTime date) { return lastRefresh < date && date <= now; };
    const bool isAnyExpired = itemsByType.Any([&](const auto& items) {
        const auto& expiryDates = items.Value->ExpiryDates;
        return expiryDates && expiryDates.Any(hasJustExpired);
    });
    if (isAnyExpired) ItemsChanged.Enqueue();
}

BlackMarketWrapper::Items BlackMarketWrapper::RemoveAllExpiredItems(const ItemFilter& filter) {
    auto removedItems = Items::New();
    const DateTime now = GameData().NormalizationTime;
    for (const auto& [typeId, items] : ItemsByTypeOf(GameData()).Clone()) {
        if (!items->ExpiryDates || (filter && !Passes(typeId, filter))) continue;
        for (const DateTime date : items->ExpiryDates.Where([now](DateTime each) { return each <= now; })) {
            removedItems.Add(New<UserBmiData>(typeId, date));
            RemoveItem(*removedItems.Last());
        }
    }
    return removedItems;
}

void BlackMarketWrapper::ReconcileExpiredItems(const Items& removedHere, const Items& removedByServer) {
    auto onlyRemovedHere = removedHere.Clone();
    if (removedByServer)
        for (const auto& item : removedByServer) {
            const bool isRemovedHere =
                onlyRemovedHere.RemoveAll([&](const auto& each) { return each->Equals(*item); }) > 0;
            if (!isRemovedHere) RemoveItem(*item);
        }
    UndoRemoveItem(onlyRemovedHere);
}

bool BlackMarketWrapper::TryRemovePackItems(const Dictionary<int32_t, int32_t>& packsItems) {
    if (!HasPackItems(packsItems)) return false;
    ChangePackItems(packsItems, -1);
    return true;
}

void BlackMarketWrapper::ChangePackItems(const Dictionary<int32_t, int32_t>& packsItems, int32_t sign) {
    if (!packsItems) return;
    auto& counts = DataOf(GameData()).CountByBlackMarketPackType;
    if (!counts) counts = Dictionary<int32_t, int32_t>::New();
    for (const auto& [packType, count] : packsItems) counts.GetOrAdd(packType) += sign * count;
}

void BlackMarketWrapper::CountPurchases(int32_t UserBlackMarketData::*counter, int32_t count) {
    DataOf(GameData()).*counter += count;
    ItemsChanged.Enqueue();
}

static void Count(Dictionary<int32_t, int32_t>& counts, int32_t id, int32_t count) {
    if (!counts) counts = Dictionary<int32_t, int32_t>::New();
    auto& held = counts.GetOrAdd(id);
    held = std::max(held + count, 0);
}

void BlackMarketWrapper::CountItemPurchases(int32_t id, int32_t count) {
    Count(DataOf(GameData()).PurchaseCountById, id, count);
}
void BlackMarketWrapper::CountSceneObjectPurchases(int32_t typeId, int32_t count) {
    Count(DataOf(GameData()).BoughtCountBySceneObjectTypeId, typeId, count);
}

/// Returns true if the item is a resource pack whose purchases are limited. The settings can restrict the limit to
/// packs of titanite and uranium.
static bool IsLimitedPack(const BlackMarketItem& item) {
    if (!item.ResourcesData) return false;
    if (!Features()->BlackMarket->ConsumeResourcesLimitOnlyOnTitaniteAndUranium) return true;
    const auto type = static_cast<ResourceTypeId>(item.ResourcesData->Resources->ToResourcesType());
    return type == ResourceTypeId::Titanite || type == ResourceTypeId::Uranium;
}

void BlackMarketWrapper::IncrementResourcePacksIfNeed(const BlackMarketItem& item) {
    if (!IsLimitedPack(item)) return;
    auto& ids = GameData().CommonData->BoughtResourceKitIds;
    if (!ids) ids = List<int32_t>::New();
    ids.Add(item.Id);
    ResourcePacksLimitChanged.Enqueue();
}

void BlackMarketWrapper::DecrementResourcePacksIfNeed(const BlackMarketItem& item) {
    if (!IsLimitedPack(item)) return;
    if (auto& ids = GameData().CommonData->BoughtResourceKitIds) ids.Remove(item.Id);
    ResourcePacksLimitChanged.Enqueue();
}

/// Adds an item to the player's other items of its type. The list of their expiry dates stays sorted, with the earliest
/// first.
void BlackMarketWrapper::Store(const UserBmiData& item) {
    auto& items = ItemsByTypeOf(GameData()).GetOrAdd(item.TypeId);
    if (!items) items = New<BmiBox>();
    if (item.ExpiryDate) {
        auto& expiryDates = items->ExpiryDates;
        if (!expiryDates) expiryDates = List<DateTime>::New();
        const int32_t laterIndex = expiryDates.FindIndex([&](DateTime date) { return date > *item.ExpiryDate; });
        expiryDates.Insert(laterIndex < 0 ? expiryDates.Count() : laterIndex, *item.ExpiryDate);
    }
    ++items->Count;
    ItemsChanged.Enqueue();
}

}
