#include "model/payments/UserBillingData.h"

#include "base/Equality.h"
#include "base/Register.h"
#include "model/payments/BillingWrapper.h"
#include "model/player/UserEditGuard.h"

namespace vantrel {

VANTREL_TYPE(BillingTransactionInfo, Object,
    FIELD(ClientTransactionId, "i"),
    FIELD(Date, "d"))

VANTREL_TYPE(UserBillingData, Object,
    FIELD(ClosedTransactions, "c"))

bool BillingTransactionInfo::Equals(const Object& other) const {
    if (&other.GetType() != &ThisType) return false;
    const auto& info = static_cast<const BillingTransactionInfo&>(other);
    return ClientTransactionId == info.ClientTransactionId && Date == info.Date;
}

int32_t BillingTransactionInfo::GetHashCode() const {
    return static_cast<int32_t>(HashOf(ClientTransactionId)) * 397 ^ static_cast<int32_t>(HashOf(Date.Ticks()));
}

void UserBillingData::Update(UserEditGuard& user, const Ref<UserBillingData>& other) {
    ClosedTransactions = other->ClosedTransactions;
    user.Billing().TryProcessTransactions();
}

}
