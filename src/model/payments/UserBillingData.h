#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class UserEditGuard;

/// A purchase whose items the player has already received from the game server.
class BillingTransactionInfo : public Object {
    VANTREL_OBJECT(BillingTransactionInfo)
    String ClientTransactionId;  // the store's order id
    DateTime Date;

    bool Equals(const Object& other) const override;
    int32_t GetHashCode() const override;
};

class UserBillingData : public Object {
    VANTREL_OBJECT(UserBillingData)
    List<Ref<BillingTransactionInfo>> ClosedTransactions;

    void Update(UserEditGuard& user, const Ref<UserBillingData>& other);
};

}
