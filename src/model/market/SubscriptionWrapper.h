#pragma once

#include <atomic>

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"
#include "model/player/INormalizable.h"

namespace vantrel {

class Subscription;

class SubscriptionWrapper : public Implements<FeatureWrapper, INormalizable> {
public:
    using Implements::Implements;

    const UserEvent<> OnChanged{"SubscriptionWrapper.OnChanged"};
    const UserEvent<> OnStatusChanged{"SubscriptionWrapper.OnStatusChanged"};

    /// Returns the player's last subscription, or null if there has never been one.
    Ref<Subscription> Current() const;
    bool IsActive() const;
    /// Returns true if the player has the best subscription that the store offers.
    bool IsMaxSubscription() const;
    /// Returns true if the subscription was cancelled but is still valid until the end of its period.
    bool IsSubscriptionCancelled() const;
    /// Returns true if the insurance still contains at least this amount of gold.
    bool HasEnoughInsurance(double goldMoney) const;

    /// True if subscriptions are offered to this player. The sign-in sets this.
    std::atomic<bool> ExposureEnabled = false;

    /// Returns the next event that is due at `time`, or null if there is none. An event is the end of a bonus period or
    /// of the subscription.
    Ref<INEvent> GetNextEvent(UserEditGuard& user, DateTime time) override;

    void UseInsurance(double goldMoney);
    void UndoUseInsurance(double goldMoney) { UseInsurance(-goldMoney); }

    // Give the player the items of a bonus period, and take the unused ones back when the period ends.
    void GivePrizeFor(const Subscription& subscription);
    void WithdrawPrizeFor(const Subscription& subscription);
};

}
