#pragma once

#include "model/economy/Payment.h"

namespace vantrel {

enum class BlackMarketItemId : int32_t;
enum class ErrorCode : int32_t;

/// Pays for an action that costs a black market item. If `buy` is true, the player buys the item for this action.
/// Otherwise, the player uses an item from their stock. A command calls Require() in `Validate`, Pay() in `PreEdit`,
/// and Report() after the server has answered.
class ItemPayment {
public:
    ItemPayment(BlackMarketItemId typeId, bool buy, FirebaseItemCategory category, int64_t analyticsId = -1) noexcept
        : _typeId(typeId), _buy(buy), _payment(category, analyticsId) {}

    /// Throws an exception if the player can't pay the price of the item, or doesn't have the item that should come
    /// from the stock. `missingItem` and `message` are the error code and the text for the second case.
    void Require(const UserReadGuard& user, ErrorCode missingItem, const char* message);
    Action<UserEditGuard&> Pay(UserEditGuard& user) const;
    /// Reports the purchase to the analytics. Does nothing if the player hasn't bought the item for this action.
    void Report() const;

private:
    const BlackMarketItemId _typeId;
    const bool _buy;
    Payment _payment;
};

}
