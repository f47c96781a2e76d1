#pragma once

#include <cstdint>
#include <optional>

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
    /// Nothing that the analytics count.
    Payment() noexcept = default;
    explicit Payment(FirebaseItemCategory category, int64_t itemId = -1) noexcept
        : _category(category), _itemId(itemId) {}

    /// Throws unless the player can pay that, and when it has no price.
    void Require(const UserReadGuard& user, Ref<const Resources> price, const char* message);
    /// Where it's left to the server whether the player can pay.
    void SetPrice(Ref<const Resources> price) noexcept { _price = std::move(price); }
    /// Nothing when the server alone knows the price. Gives how to take it back.
    Action<UserEditGuard&> Pay(UserEditGuard& user) const;
    /// With what the server charged, and tells the analytics.
    void Settle(UserEditGuard& user, const Ref<Resources>& charged);
    /// Only tells the analytics: the state came from the server.
    void Report() const;

private:
    const std::optional<FirebaseItemCategory> _category;
    const int64_t _itemId = -1;
    Ref<const Resources> _price;
};

}
