#pragma once

namespace vantrel {

class UserReadGuard;

/// Checks whether the navigation buttons must show a hint.
class NavigationNews {
public:
    /// Returns true if an item on the black market that the player can buy has a discount.
    static bool HasDiscount(const UserReadGuard& user);
    /// Returns true if troops have a discount.
    static bool HasTroopsDiscount(const UserReadGuard& user);
};

}
