#pragma once

#include <cstdint>
#include <optional>

#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class UserPrize;
enum class SubscriptionTypeId : int32_t;

/// What the bank sells for real money, as the sign-in tells; the store adds its names and prices.
class IapProduct : public Object {
    VANTREL_OBJECT(IapProduct)
    int32_t Id = 0;
    String ReferenceName;
    String ProductId;  // in the store
    int64_t GoldMoney = 0;
    int64_t GoldMoneyBonus = 0;
    std::optional<int64_t> Topazes;
    std::optional<int64_t> TopazesBonus;
    double Amount = 0;     // US dollars
    double AmountOld = 0;  // shown crossed out
    bool IsHidden = false;
    int32_t PurchaseTier = 0;  // from 1
    int32_t Economy = 0;       // below 1: a regular offer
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
    Ref<vantrel::UserPrize> UserPrize;  // of each month
};

/// A subscription that can be bought.
class SubscriptionDto : public Object {
    VANTREL_OBJECT(SubscriptionDto)
    int32_t Id = 0;
    bool IsActiveSubscription = false;
    int32_t PeriodInMonths = 0;
    SubscriptionTypeId Type{};
    String BundleId;  // in the store
    std::optional<int32_t> Discount;
    /// The first one is shown until the store tells its own.
    List<Ref<SubscriptionsAmountDto>> Amounts;
    Ref<SubscriptionPrizeDto> Prize;
    double Amount = 0;
    String Currency;
    String Price;
};

class PricePack : public Object {
    VANTREL_OBJECT(PricePack)
    String Id;
    double Price = 0;
    std::optional<double> OldPrice;
    int32_t GoldMoney = 0;
    int32_t GoldBonus = 0;
    String Currency;
    int32_t DepositTypeVal = 0;
};

/// What the packs of an offer cost.
class PriceModel : public Object {
    VANTREL_OBJECT(PriceModel)
    int32_t Id = 0;
    int16_t DiscountPercent = 0;
    bool IsDefault = false;
    std::optional<int32_t> RefPriceId;
    std::optional<bool> IsDiscountWithoutId;
    String GroupName;
    List<Ref<PricePack>> PricePacks;
};

}
