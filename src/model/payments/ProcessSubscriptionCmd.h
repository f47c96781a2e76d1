#pragma once

#include "base/List.h"
#include "model/payments/StoreCmd.h"

namespace vantrel {

class Purchase;
class ValidatePurchasesCmd;

/// Has the billing service check subscriptions that the store has sold. Those that it accepts are closed at once.
class ProcessSubscriptionCmd : public StoreCmd<ProcessSubscriptionCmd> {
public:
    /// Without purchases, the billing service reads the subscriptions from the receipt anew.
    ProcessSubscriptionCmd(const List<Ref<Purchase>>& purchases, const String& receipt);
    ~ProcessSubscriptionCmd() override;

    void Execute() override;

private:
    Ref<ValidatePurchasesCmd> _cmd;
};

}
