#pragma once

#include "base/List.h"
#include "model/payments/StoreCmd.h"

namespace vantrel {

class Purchase;
class ValidatePurchasesCmd;

/// Has the billing service check purchases of the store. Those that it accepts wait in the `PaymentsManager` until the
/// game server has credited them.
class ProcessPayCmd : public StoreCmd<ProcessPayCmd> {
public:
    /// The receipt is that of all purchases together, where the store has one.
    ProcessPayCmd(const List<Ref<Purchase>>& purchases, const String& receipt);
    ~ProcessPayCmd() override;

    Ref<ProcessPayCmd> DisableErrorPopup();
    void Execute() override;

private:
    Ref<ValidatePurchasesCmd> _processCmd;
};

}
