/*
 * Reads the closed transactions from the player's billing data, and has the payments manager try
 * to close the waiting purchases that belong to them.
 */
#include "platform/payments/BillingWrapper.h"

#include "core/AppModel.h"
#include "model/player/UserGameData.h"
#include "platform/payments/PaymentsManager.h"
#include "platform/payments/UserBillingData.h"

namespace vantrel {

bool BillingWrapperReadonly::HasData() const { return static_cast<bool>(GameData().BillingData); }

List<Ref<BillingTransactionInfo>> BillingWrapperReadonly::TransactionsToClose() const {
    // Null while there is no billing data, so callers must accept a null list.
    return HasData() ? GameData().BillingData->ClosedTransactions : nullptr;
}

void BillingWrapperReadonly::TryProcessTransactions() const {
    const auto transactions = TransactionsToClose();
    if (!transactions.IsNullOrEmpty()) AppModel::Payments().TryCloseWaitingPurchases(transactions);
}

}
