#pragma once

#include <cstdint>
#include <optional>

#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

enum class DepositFlag : int32_t;
enum class DepositType : int32_t;

/// Something that the player can buy for real money. A quest offers it at a lower price.
class QuestDepositDiscount : public Object {
    VANTREL_OBJECT(QuestDepositDiscount)
    DepositType Type{};
    double AmountOld = 0;
    double AmountNew = 0;
    int64_t GoldMoney = 0;
    int64_t GoldMoneyBonus = 0;
    String ItemId;  // id in the store
    String ReferenceName;
    std::optional<vantrel::DepositFlag> DepositFlag;
    std::optional<int32_t> PriceId;
    std::optional<int32_t> PriceRefId;
    String Currency;

    /// Returns the discount in percent, rounded toward zero.
    int32_t DiscountPercent() const;
};

}
