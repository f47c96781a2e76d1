#pragma once

#include "base/List.h"
#include "model/payments/StoreCmd.h"

namespace vantrel {

class Purchase;
class ValidatePurchasesCmd;

/// Asks the billing service to check subscriptions from the store. Accepted ones are closed in the store at once,
/// without waiting for the game server.
class ProcessSubscriptionCmd : public StoreCmd<ProcessSubscriptionCmd> {
public:
    /// If `purchases` is empty, the billing service reads the subscriptions from the receipt again.
    ProcessSubscriptionCmd(const List<Ref<Purchase>>& purchases, const String& receipt);
    ~ProcessSubscriptionCmd() override;

    void Execute() override;

private:
    Ref<ValidatePurchasesCmd> _cmd;
};

}
