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

/// The price of a player's action. The player pays before the server has answered. If the server has charged another
/// price, the payment is corrected afterwards:
///
///     _payment.Require(user, user.Shop().GetPrice(type, 1, true), "Not enough resources");  // Validate
///     AddUndo(_payment.Pay(user));                                                            // PreEdit
///     _payment.Settle(user, output->Price);                                                  // Edit
///     _payment.Report();                                                                      // Finish
///
/// Leave out `Settle` if the server's answer contains no price, and `Report` if the payment has no category.
class Payment {
public:
    /// Creates a payment that isn't reported to the analytics.
    Payment() noexcept = default;
    /// The analytics get the name of the category. For a new kind of payment, add one to the end of the enum.
    explicit Payment(FirebaseItemCategory category, int64_t itemId = -1) noexcept
        : _category(category), _itemId(itemId) {}

    /// Sets the price. Throws if the price is null, or if the player can't pay it.
    void Require(const UserReadGuard& user, Ref<const Resources> price, const char* message);
    /// Stores the price without checking if the player can pay it. Use this if only the server checks it.
    void SetPrice(Ref<const Resources> price) noexcept { _price = std::move(price); }
    /// Subtracts the price from the player's resources. Returns the step that undoes this. Does nothing if no price was
    /// set.
    Action<UserEditGuard&> Pay(UserEditGuard& user) const;
    /// Subtracts the given price from the player's resources. Returns the step that undoes this.
    static Action<UserEditGuard&> Pay(UserEditGuard& user, Ref<const Resources> price);
    /// Corrects the payment to the price that the server has charged. Logs an error if the client has computed another
    /// price. If `charged` is null, the client's price stays.
    void Settle(UserEditGuard& user, const Ref<Resources>& charged);
    /// Reports the payment to the analytics.
    void Report() const;

private:
    const std::optional<FirebaseItemCategory> _category;
    const int64_t _itemId = -1;
    Ref<const Resources> _price;
};

}
