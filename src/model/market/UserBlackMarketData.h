#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class UserEditGuard;

/// All items of one type that the player has.
class BmiBox : public Object {
    VANTREL_OBJECT(BmiBox)
    int32_t Count = 0;  // includes expired items until they are removed
    List<DateTime> ExpiryDates;

    /// Returns how many of the items haven't expired at `time`. Some items never expire.
    int32_t GetActiveCount(DateTime time) const;
    /// Returns the expiry dates of the items that haven't expired at `time`. Returns null if the items never expire.
    List<DateTime> GetActiveExpiryDates(DateTime time) const;
};

class UserBlackMarketData : public Object {
    VANTREL_OBJECT(UserBlackMarketData)
    int64_t LastItemId = 0;
    int32_t StrategyTroopsPurchasesCount = 0;
    int32_t TroopsPurchasesCount = 0;
    int32_t DrawingsPurchasesCount = 0;
    int32_t BuildingsPurchasesCount = 0;
    int32_t CaravansCapacityPurchasesCount = 0;
    Dictionary<int32_t, int32_t> BoughtCountBySceneObjectTypeId;
    Dictionary<int32_t, int32_t> CountByBlackMarketPackType;
    Dictionary<int32_t, int32_t> PurchaseCountById;  // set only once by the server; after that, the client counts
    int32_t BmiDataVersion = 0;
    Dictionary<int32_t, Ref<BmiBox>> BoxesItems;

    void Update(UserEditGuard& user, const Ref<UserBlackMarketData>& other);
};

}
