#pragma once

#include <atomic>

#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"
#include "model/player/INormalizable.h"

namespace vantrel {

class Subscription;

class SubscriptionWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnChanged{"SubscriptionWrapper.OnChanged"};
    const UserEvent<> OnStatusChanged{"SubscriptionWrapper.OnStatusChanged"};

    /// Null when the player never subscribed.
    Ref<Subscription> Current() const;
    bool IsActive() const;
    /// Whether there is no better one to buy.
    bool IsMaxSubscription() const;
    /// It goes on until its time is over.
    bool IsSubscriptionCancelled() const;
    /// Whether what is left of the insurance covers that.
    bool HasEnoughInsurance(double goldMoney) const;

    /// Whether this player is offered any, as the sign-in tells.
    std::atomic<bool> ExposureEnabled = false;
};

class SubscriptionWrapper : public Implements<SubscriptionWrapperReadOnly, INormalizable> {
public:
    using Implements::Implements;

    /// The next end of a period, or of the subscription.
    Ref<INEvent> GetNextEvent(UserEditGuard& user, DateTime time) override;

    void UseInsurance(double goldMoney);
    void UnuseInsurance(double goldMoney) { UseInsurance(-goldMoney); }

    // The items that the subscription gives for each of its periods, and those of them that weren't used.
    void GivePrizeFor(const Subscription& subscription);
    void WithdrawPrizeFor(const Subscription& subscription);
};

}
