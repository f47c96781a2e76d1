#include "model/payments/Products.h"

#include "base/Register.h"
#include "model/market/UserSubscriptionData.h"
#include "model/player/UserPrize.h"

namespace vantrel {

VANTREL_TYPE(IapProduct, Object,
    FIELD(Id, "d"),
    FIELD(ReferenceName, "n"),
    FIELD(ProductId, "i"),
    FIELD(GoldMoney, "g"),
    FIELD(GoldMoneyBonus, "b"),
    FIELD(Topazes, "tp"),
    FIELD(TopazesBonus, "tb"),
    FIELD(Amount, "a"),
    FIELD(AmountOld, "ao"),
    FIELD(IsHidden, "h"),
    FIELD(PurchaseTier, "p"),
    FIELD(Economy, "e"),
    FIELD(IsBestOffer, "bo"),
    FIELD(IsPopularOffer, "po"),
    FIELD(DiscountPercent, "dpt"),
    HIDDEN(Price),
    HIDDEN(PriceCurrencyCode))

VANTREL_TYPE(SubscriptionsAmountDto, Object,
    FIELD(Amount, "a"),
    FIELD(Currency, "c"))

VANTREL_TYPE(SubscriptionPrizeDto, Object,
    FIELD(InsuranceAmount),
    FIELD(UserPrize))

VANTREL_TYPE(SubscriptionDto, Object,
    FIELD(Id, "id"),
    FIELD(IsActiveSubscription, "as"),
    FIELD(PeriodInMonths, "pm"),
    FIELD(Type, "ty"),
    FIELD(BundleId, "bi"),
    FIELD(Discount, "di"),
    FIELD(Amounts, "am"),
    FIELD(Prize, "ps"),
    HIDDEN(Amount),
    HIDDEN(Currency),
    HIDDEN(Price))

}
