#pragma once

#include "base/Enum.h"
#include "model/payments/StoreCmd.h"

namespace vantrel {

class CheckSubscriptionCmd;
class ProcessSubscriptionEditorCmd;
class StartSubscriptionBaseCmd;
class Subscription;
class SubscriptionDto;

/// The place in the game from which the player has come to the subscriptions.
VANTREL_ENUM(OpenShopClickType, int32_t, BankButton = 200, Hospital = 1900)

/// Starts the purchase of a subscription, or changes the plan of the current one. When the player looks at a
/// subscription, the client reports this to the server (`ReadSubscriptionCmd`). `exposureId` is the id of this report.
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

/// Cancels, refunds or renews a subscription on a machine without a store. `Cancel` ends it at the end of the paid
/// period, and `Refund` ends it at once. `ChangePlan` renews a cancelled subscription. The command finishes after the
/// player's state was updated.
class ChangeSimulatedSubscriptionCmd : public StoreCmd<ChangeSimulatedSubscriptionCmd> {
public:
    ChangeSimulatedSubscriptionCmd(const Subscription& subscription, SubscriptionNotificationType type);
    ~ChangeSimulatedSubscriptionCmd() override;

    void Execute() override;

private:
    Ref<ProcessSubscriptionEditorCmd> _cmd;
};

}
