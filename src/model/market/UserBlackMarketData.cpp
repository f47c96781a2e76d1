#include "model/market/UserBlackMarketData.h"

#include "base/Register.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(BmiBox, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.Data.BmiBox",
    FIELD(Count, "c"),
    FIELD(ExpiryDates, "e"))

VANTREL_TYPE(UserBlackMarketData, Object, "Assets.Core.Model.Gameplay.Shop.BlackMarket.UserBlackMarketData",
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

void UserBlackMarketData::Update(UserEditGuard& user, const Ref<UserBlackMarketData>& other) {
    auto boxes = BoxesItems;
    const auto purchases = PurchaseCountById;
    UpdatableUtils::UpdateAll(user, boxes, other->BoxesItems);
    UpdatableUtils::CopyMembers(*this, *other);
    BoxesItems = boxes;
    PurchaseCountById = purchases;
    user.BlackMarket().ItemsChanged.Enqueue();
}

}
