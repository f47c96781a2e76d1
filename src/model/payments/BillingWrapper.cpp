#include "model/payments/BillingWrapper.h"

#include "core/AppModel.h"
#include "model/payments/PaymentsManager.h"
#include "model/payments/UserBillingData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"

namespace vantrel {

VANTREL_USER_PART(BillingWrapper, BillingData)

bool BillingWrapperReadonly::HasData() const { return static_cast<bool>(GameData().BillingData); }

List<Ref<BillingTransactionInfo>> BillingWrapperReadonly::TransactionsToClose() const {
    return HasData() ? GameData().BillingData->ClosedTransactions : nullptr;
}

void BillingWrapperReadonly::TryProcessTransactions() const {
    const auto transactions = TransactionsToClose();
    if (!transactions.IsNullOrEmpty()) AppModel::Payments().TryCloseWaitingPurchases(transactions);
}

}
