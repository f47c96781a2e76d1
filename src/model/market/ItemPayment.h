#pragma once

#include "model/economy/Payment.h"

namespace vantrel {

enum class BlackMarketItemId : int32_t;
enum class ErrorCode : int32_t;

/// Pays for an action with a black market item. The player already has the item or buys it for this action. Use this
/// class in the same way as `Payment`.
class ItemPayment {
public:
    ItemPayment(BlackMarketItemId typeId, bool buy, FirebaseItemCategory category, int64_t analyticsId = -1) noexcept
        : _typeId(typeId), _buy(buy), _payment(category, analyticsId) {}

    /// Throws an exception with this code and message if the player doesn't have the item.
    void Require(const UserReadGuard& user, ErrorCode missingItem, const char* message);
    Action<UserEditGuard&> Pay(UserEditGuard& user) const;
    /// Reports the purchase to the analytics.
    void Report() const;

private:
    const BlackMarketItemId _typeId;
    const bool _buy;
    Payment _payment;
};

}
