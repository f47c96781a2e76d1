/*
 * Hands the purchases that the player's billing data lists as closed to PaymentsManager, and does
 * so again whenever that data is replaced.
 */
#include "model/payments/BillingWrapper.h"

#include "core/AppModel.h"
#include "model/payments/PaymentsManager.h"
#include "model/payments/UserBillingData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"

namespace vantrel {

VANTREL_USER_PART(BillingWrapper, UserBillingData, "ubd")

bool BillingWrapper::HasData() const { return static_cast<bool>(GameData().Get<UserBillingData>()); }

List<Ref<BillingTransactionInfo>> BillingWrapper::TransactionsToClose() const {
    // Without billing data the result is null, which TryProcessTransactions() treats like an empty
    // list.
    return HasData() ? GameData().Get<UserBillingData>()->ClosedTransactions : nullptr;
}

void BillingWrapper::TryProcessTransactions() const {
    const auto transactions = TransactionsToClose();
    if (!transactions.IsNullOrEmpty()) AppModel::Payments().TryCloseWaitingPurchases(transactions);
}

}
