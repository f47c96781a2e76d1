#include "model/market/UserSubscriptionData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(Subscription, Object, "Assets.Core.Model.Gameplay.Subscriptions.Subscription",
    FIELD(SubscriptionId, "i"),
    FIELD(NextSubscriptionId, "j"),
    FIELD(IsActive, "a"),
    FIELD(SubscriptionType, "s"),
    FIELD(BuyDate, "b"),
    FIELD(ExpirationDate, "e"),
    FIELD(SuspensionReason, "r"),
    FIELD(TransactionId, "t"),
    FIELD(RefundTime, "f"),
    FIELD(PurchasingPlatformId, "p"),
    FIELD(InsuranceLimit, "l"),
    FIELD(InsuranceUsed, "u"),
    FIELD(BonusesExpirationTime, "x"))

VANTREL_TYPE(UserSubscriptionData, Object, "Assets.Core.Model.Gameplay.Subscriptions.UserSubscriptionData",
    FIELD(CurrentSubscription, "s"))

}
