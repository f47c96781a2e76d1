/*
 * Describes the player's current subscription: its type, dates, payment and insurance. Update()
 * takes over the values of another object and queues events for listeners, so it needs the user
 * who is being edited.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class UserEditGuard;

// The values start at 1, so a new Subscription, whose type is 0, matches none of them.
VANTREL_ENUM(SubscriptionTypeId, int32_t, Silver = 1, Gold = 2, Platinum = 3)

VANTREL_ENUM(SubscriptionSuspensionReason, int32_t, Change = 0, Cancel = 1, WaitingForExtend = 2, Refund = 3)

VANTREL_ENUM(PurchasingPlatformId, int32_t, Android = 0, Ios = 1)

class Subscription : public Object {
    VANTREL_OBJECT(Subscription)
    int32_t SubscriptionId = 0;
    std::optional<int32_t> NextSubscriptionId;
    bool IsActive = false;
    SubscriptionTypeId SubscriptionType{};
    DateTime BuyDate;
    DateTime ExpirationDate;
    // Optional because 0 already means Change, so it can't also stand for "no reason".
    std::optional<SubscriptionSuspensionReason> SuspensionReason;
    String TransactionId;
    std::optional<DateTime> RefundTime;
    // The member hides the enum of the same name, so the type needs its namespace.
    vantrel::PurchasingPlatformId PurchasingPlatformId{};
    double InsuranceLimit = 0;  // in gold, until the bonuses expire
    double InsuranceUsed = 0;
    DateTime BonusesExpirationTime;

    void Update(UserEditGuard& user, const Ref<Subscription>& other);
};

class UserSubscriptionData : public Object {
    VANTREL_OBJECT(UserSubscriptionData)
    Ref<Subscription> CurrentSubscription;

    void Update(UserEditGuard& user, const Ref<UserSubscriptionData>& other);
};

}
