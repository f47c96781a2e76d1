#pragma once

#include "base/List.h"
#include "model/payments/StoreCmd.h"

namespace vantrel {

class Purchase;
class ValidatePurchasesCmd;

/// Asks the billing service to check purchases from the store. Accepted purchases wait in the `PaymentsManager` until
/// the game server has given the player their items.
class ProcessPayCmd : public StoreCmd<ProcessPayCmd> {
public:
    /// `receipt` is Apple's receipt for all purchases. It is null on Android, where each purchase has its own
    /// signature.
    ProcessPayCmd(const List<Ref<Purchase>>& purchases, const String& receipt);
    ~ProcessPayCmd() override;

    Ref<ProcessPayCmd> DisableErrorPopup();
    void Execute() override;

private:
    Ref<ValidatePurchasesCmd> _processCmd;
};

}
