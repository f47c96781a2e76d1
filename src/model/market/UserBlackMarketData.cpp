#include "model/market/UserBlackMarketData.h"

#include "base/Register.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketNotifications.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/messages/NotificationWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"

namespace vantrel {

VANTREL_TYPE(BmiBox, Object,
    FIELD(Count, "c"),
    FIELD(ExpiryDates, "e"))

VANTREL_TYPE(UserBlackMarketData, Object,
    FIELD(LastItemId, "l"),
    FIELD(StrategyTroopsPurchasesCount, "sc"),
    FIELD(TroopsPurchasesCount, "tc"),
    FIELD(DrawingsPurchasesCount, "dc"),
    FIELD(BuildingsPurchasesCount, "bc"),
    FIELD(CaravansCapacityPurchasesCount, "cc"),
    FIELD(BoughtCountBySceneObjectTypeId, "a"),
    FIELD(CountByBlackMarketPackType, "pt"),
    FIELD(PurchaseCountById, "c"),
    FIELD(BmiDataVersion, "bdv"),
    FIELD(BoxesItems, "bmi"))

int32_t BmiBox::GetActiveCount(DateTime time) const {
    if (ExpiryDates.IsNullOrEmpty()) return Count;
    return ExpiryDates.Count([time](DateTime expiry) { return expiry > time; });
}

List<DateTime> BmiBox::GetActiveExpiryDates(DateTime time) const {
    if (!ExpiryDates) return nullptr;
    return ExpiryDates.Where([time](DateTime expiry) { return expiry > time; });
}

/// Notifies the player if `items` contains more bonus packs than before. Does nothing for other items.
static void NotifyOfNewPack(UserEditGuard& user, int32_t typeId, int32_t countBefore, const BmiBox& items) {
    if (items.GetActiveCount(user.RawGameData()->NormalizationTime) <= countBefore) return;
    const auto item = StaticBlackMarketData::Find(typeId);
    if (item && item->StaticBonusPackData)
        user.Notifications().EnqueueSide(
            New<StaticBonusItemReceivedNotification>(static_cast<BlackMarketItemId>(typeId)));
}

/// Replaces the data about the player's items by a newer version from the server, and notifies the player of new bonus
/// packs. `PurchaseCountById` keeps its old value: after the sign-in, the client itself counts the purchases.
void UserBlackMarketData::Update(UserEditGuard& user, const Ref<UserBlackMarketData>& other) {
    // CopyMembers() replaces all members. So first store the two members that it mustn't replace, and put them back
    // afterwards. UpdateAll() merges the new items into `itemsByType`.
    auto itemsByType = BoxesItems;
    const auto purchases = PurchaseCountById;
    const auto onAdded = [](UserEditGuard& user, int32_t typeId, const auto& items) {
        NotifyOfNewPack(user, typeId, /*countBefore=*/0, *items);
    };
    const auto onRemoved = [](const auto&...) {};
    const auto onUpdated = [](UserEditGuard& user, int32_t typeId, const auto& oldItems, const auto& newItems) {
        const int32_t countBefore = oldItems->GetActiveCount(user.RawGameData()->NormalizationTime);
        NotifyOfNewPack(user, typeId, countBefore, *newItems);
    };
    UpdatableUtils::UpdateAll(user, itemsByType, other->BoxesItems, onAdded, onRemoved, onUpdated);
    UpdatableUtils::CopyMembers(*this, *other);
    BoxesItems = itemsByType;
    PurchaseCountById = purchases;
    user.BlackMarket().ItemsChanged.Enqueue();
}

}
