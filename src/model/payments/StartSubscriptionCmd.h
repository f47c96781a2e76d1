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

VANTREL_ENUM(SubscriptionNotificationType, int32_t, FirstPurchase = 1, ChangePlan = 2, Cancel = 3, Refund = 4)

/// Where there is no store that does it, the billing service ends a subscription: with the time that is paid for by
/// `Cancel`, at once by `Refund`. `ChangePlan` lets one that would end be renewed after all. Over when the player's
/// state knows of it.
class KeepOrEndSubscriptionCmd : public StoreCmd<KeepOrEndSubscriptionCmd> {
public:
    KeepOrEndSubscriptionCmd(const Subscription& subscription, SubscriptionNotificationType type);
    ~KeepOrEndSubscriptionCmd() override;

    void Execute() override;

private:
    Ref<ProcessSubscriptionEditorCmd> _cmd;
};

}
