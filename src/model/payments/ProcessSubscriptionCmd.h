#pragma once

#include "base/List.h"
#include "model/payments/StoreCmd.h"

namespace vantrel {

class Purchase;
class ValidatePurchasesCmd;

/// Asks the billing service to check subscriptions that the player has bought in the store. The purchase of a
/// subscription is complete as soon as the billing service has accepted it. For other products (`ProcessPayCmd`), the
/// client also waits until the game server has given the player the items.
class ProcessSubscriptionCmd : public StoreCmd<ProcessSubscriptionCmd> {
public:
    /// `purchases` can be empty, to update the player's subscriptions on iOS. The billing service then reads them from
    /// `receipt`, Apple's receipt for all purchases.
    ProcessSubscriptionCmd(const List<Ref<Purchase>>& purchases, const String& receipt);
    ~ProcessSubscriptionCmd() override;

    void Execute() override;

private:
    Ref<ValidatePurchasesCmd> _cmd;
};

}
