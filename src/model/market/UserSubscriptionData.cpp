/*
 * Links the subscription classes to short keys and merges a newer state into the existing objects.
 * The outer Update() handles the subscription and then queues the events that tell listeners about
 * it.
 */
#include "model/market/UserSubscriptionData.h"

#include "base/Register.h"
#include "model/market/SubscriptionWrapper.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(Subscription, Object,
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

VANTREL_TYPE(UserSubscriptionData, Object,
    FIELD(CurrentSubscription, "s"))

void Subscription::Update(UserEditGuard& user, const Ref<Subscription>& other) {
    // Compare before CopyMembers(), which overwrites IsActive and would hide the difference. A new
    // ExpirationDate alone queues no status event here.
    if (IsActive != other->IsActive) user.Subscriptions().OnStatusChanged.Enqueue();
    UpdatableUtils::CopyMembers(*this, *other);
}

void UserSubscriptionData::Update(UserEditGuard& user, const Ref<UserSubscriptionData>& other) {
    UpdatableUtils::Update(user, CurrentSubscription, other->CurrentSubscription,
                           [](UserEditGuard& user) { user.Subscriptions().OnStatusChanged.Enqueue(); });
    // Queued on each call, even if the new data is equal to the old.
    user.Subscriptions().OnChanged.Enqueue();
}

}
