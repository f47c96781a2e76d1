#pragma once

#include "base/List.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BillingTransactionInfo;

class BillingWrapperReadonly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    bool HasData() const;
    /// Returns the purchases that the game server has credited to the player. Can be null.
    List<Ref<BillingTransactionInfo>> TransactionsToClose() const;
    /// Closes the purchases whose items the player has already received from the game server.
    void TryProcessTransactions() const;
    void OnDataReplaced() override { TryProcessTransactions(); }
};

class BillingWrapper : public BillingWrapperReadonly {
public:
    using BillingWrapperReadonly::BillingWrapperReadonly;
};

}
