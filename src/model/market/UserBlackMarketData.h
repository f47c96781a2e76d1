#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class UserEditGuard;

/// The copies of an item that the player has.
class BmiBox : public Object {
    VANTREL_OBJECT(BmiBox)
    int32_t Count = 0;  // with those that expired, until they are removed
    List<DateTime> ExpiryDates;

    /// How many can be used at that time.
    int32_t GetActiveCount(DateTime time) const;
    /// Absent when the copies don't expire.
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
    Dictionary<int32_t, int32_t> PurchaseCountById;  // kept by the client once it has it
    int32_t BmiDataVersion = 0;
    Dictionary<int32_t, Ref<BmiBox>> BoxesItems;

    void Update(UserEditGuard& user, const Ref<UserBlackMarketData>& other);
};

}
