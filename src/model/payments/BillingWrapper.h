#pragma once

#include "base/List.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BillingTransactionInfo;

class BillingWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    bool HasData() const;
    /// Returns the purchases whose items the player has already received from the game server. The store still
    /// remembers these purchases. The client must ask the store to consume them, because the player can't buy the
    /// products again before that. Can be null.
    List<Ref<BillingTransactionInfo>> TransactionsToClose() const;
    /// Closes the purchases in TransactionsToClose(): asks the store to consume them, so that the player can buy the
    /// products again.
    void TryProcessTransactions() const;
    void OnDataReplaced() override { TryProcessTransactions(); }
};

}
