#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/Ref.h"

namespace vantrel {

class Resources;
class UserEditGuard;
class UserReadGuard;
enum class FirebaseItemCategory : int32_t;

/// What an action of the player costs. He pays before the server has answered, which may charge something else:
///
///     _payment.Require(user, user.Shop().GetPrice(type, 1, true), "Not enough resources");  // Validate
///     OnUndo(_payment.Pay(user));                                                            // PreEdit
///     _payment.Settle(user, output->Price);                                                  // Edit
class Payment {
public:
    /// The analytics count what is spent under the category.
    explicit Payment(FirebaseItemCategory category, int64_t itemId = -1) noexcept
        : _category(category), _itemId(itemId) {}

    /// Throws unless the player can pay that, and when it has no price.
    void Require(const UserReadGuard& user, Ref<const Resources> price, const char* message);
    /// Nothing when the server alone knows the price. Gives how to take it back.
    Action<UserEditGuard&> Pay(UserEditGuard& user) const;
    /// With what the server charged, and tells the analytics.
    void Settle(UserEditGuard& user, const Ref<Resources>& charged);
    /// Only tells the analytics: the state came from the server.
    void Report() const;

private:
    const FirebaseItemCategory _category;
    const int64_t _itemId;
    Ref<const Resources> _price;
};

}
