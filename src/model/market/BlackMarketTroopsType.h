#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class Resources;
enum class TroopsTypeId : int32_t;

VANTREL_ENUM(ExtraFavoriteUsersBoostTypeId, int32_t, BoostValue1 = 1)

class BlackMarketTroopsType : public Object {
    VANTREL_OBJECT(BlackMarketTroopsType)
    vantrel::TroopsTypeId TroopsTypeId{};
    int64_t MinCount = 0;
    int64_t MaxCount = 0;
    Ref<const Resources> Price;
    std::optional<DateTime> SaleToDateTime;
    std::optional<bool> SaleProhibited;

    /// Returns the smallest number of troops in one purchase.
    int32_t LeastCount() const;
};

class ExtraFavoriteUsersBoostType : public Object {
    VANTREL_OBJECT(ExtraFavoriteUsersBoostType)
    ExtraFavoriteUsersBoostTypeId TypeId{};
    Ref<const Resources> Price;
    int32_t BoostValue = 0;
};

/// The configuration of a purchase limit for a group of items. It can also limit the time of the sale.
class PurchaseBlackMarketItemGroupLimit : public Object {
    VANTREL_OBJECT(PurchaseBlackMarketItemGroupLimit)
    int32_t TotalLimit = 0;
    List<int32_t> BlackMarketItemIds;
    List<int32_t> EffectTypeIds;
    std::optional<DateTime> From;
    std::optional<DateTime> To;
    int32_t Level = 0;
};

}
