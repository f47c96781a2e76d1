#pragma once

#include "model/economy/Payment.h"

namespace vantrel {

enum class BlackMarketItemId : int32_t;
enum class ErrorCode : int32_t;

/// An action that uses up an item of the black market: one that the player has, or one that he buys just for it. Used
/// as `Payment`.
class ItemPayment {
public:
    ItemPayment(BlackMarketItemId typeId, bool buy, FirebaseItemCategory category, int64_t analyticsId = -1) noexcept
        : _typeId(typeId), _buy(buy), _payment(category, analyticsId) {}

    /// Throws what is given for a player without the item.
    void Require(const UserReadGuard& user, ErrorCode missingItem, const char* message);
    Action<UserEditGuard&> Pay(UserEditGuard& user) const;
    /// Tells the analytics.
    void Report() const;

private:
    const BlackMarketItemId _typeId;
    const bool _buy;
    Payment _payment;
};

}
