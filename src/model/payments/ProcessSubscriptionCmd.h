#pragma once

#include "base/List.h"
#include "model/payments/StoreCmd.h"

namespace vantrel {

class Purchase;
class ValidatePurchasesCmd;

/// Asks the billing service to check subscriptions that the player has bought in the store. An accepted subscription is
/// finished at once. Other purchases (`ProcessPayCmd`) also wait for the game server.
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
