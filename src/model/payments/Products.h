#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class UserPrize;
enum class SubscriptionTypeId : int32_t;

/// A product that the bank sells for real money. The game server sends the products with prices in US dollars. The
/// store then adds the prices in the player's currency.
class IapProduct : public Object {
    VANTREL_OBJECT(IapProduct)
    int32_t Id = 0;
    String ReferenceName;
    String ProductId;  // id in the store
    int64_t GoldMoney = 0;
    int64_t GoldMoneyBonus = 0;
    std::optional<int64_t> Topazes;
    std::optional<int64_t> TopazesBonus;
    double Amount = 0;     // in US dollars
    double AmountOld = 0;  // previous price, shown crossed out
    bool IsHidden = false;
    int32_t PurchaseTier = 0;  // starts at 1
    int32_t Economy = 0;       // below 1 for a regular offer
    bool IsBestOffer = false;
    bool IsPopularOffer = false;
    int16_t DiscountPercent = 0;
    String Price;
    String PriceCurrencyCode;
};

class SubscriptionsAmountDto : public Object {
    VANTREL_OBJECT(SubscriptionsAmountDto)
    double Amount = 0;
    String Currency;
};

class SubscriptionPrizeDto : public Object {
    VANTREL_OBJECT(SubscriptionPrizeDto)
    double InsuranceAmount = 0;
    Ref<vantrel::UserPrize> UserPrize;  // the prize for each month
};

/// A subscription that the player can buy.
class SubscriptionDto : public Object {
    VANTREL_OBJECT(SubscriptionDto)
    int32_t Id = 0;
    bool IsActiveSubscription = false;
    int32_t PeriodInMonths = 0;
    SubscriptionTypeId Type{};
    String BundleId;  // id in the store
    std::optional<int32_t> Discount;
    /// Prices from the game server. The first one is shown until the store has sent the real price. The others aren't
    /// used.
    List<Ref<SubscriptionsAmountDto>> Amounts;
    Ref<SubscriptionPrizeDto> Prize;
    double Amount = 0;
    String Currency;
    String Price;
};

}
