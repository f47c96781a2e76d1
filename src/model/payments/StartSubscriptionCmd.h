#pragma once

#include "base/Enum.h"
#include "model/payments/StoreCmd.h"

namespace vantrel {

class CheckSubscriptionCmd;
class ProcessSubscriptionEditorCmd;
class StartSubscriptionBaseCmd;
class Subscription;
class SubscriptionDto;

/// Where the player was shown the subscription.
VANTREL_ENUM(OpenShopClickType, int32_t, BankButton = 200, Hospital = 1900)

/// Begins the purchase of a subscription, or the change of the current one to another plan.
class StartSubscriptionCmd : public StoreCmd<StartSubscriptionCmd> {
public:
    StartSubscriptionCmd(const Ref<SubscriptionDto>& subscription, OpenShopClickType form, const String& exposureId);
    ~StartSubscriptionCmd() override;

    void Execute() override;

private:
    void OnChecked(const CheckSubscriptionCmd& check);

    Ref<StartSubscriptionBaseCmd> _cmd;
    Ref<CheckSubscriptionCmd> _checkCmd;
};

/// Where there is no store that ends subscriptions, the billing service does: with the time that is paid for, and one
/// that ends so already at once, for the money back. Over when the player's state knows of it.
class EndSubscriptionCmd : public StoreCmd<EndSubscriptionCmd> {
public:
    explicit EndSubscriptionCmd(const Subscription& subscription);
    ~EndSubscriptionCmd() override;

    void Execute() override;

private:
    Ref<ProcessSubscriptionEditorCmd> _cmd;
};

}
