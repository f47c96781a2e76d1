#pragma once

#include "base/List.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class BillingTransactionInfo;

class BillingWrapperReadonly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    bool HasData() const;
    /// What the game server has credited; may be absent.
    List<Ref<BillingTransactionInfo>> TransactionsToClose() const;
    /// Ends the purchases that waited for that.
    void TryProcessTransactions() const;
    void OnDataReplaced() override { TryProcessTransactions(); }
};

class BillingWrapper : public BillingWrapperReadonly {
public:
    using BillingWrapperReadonly::BillingWrapperReadonly;
};

}
