#pragma once

namespace vantrel {

class UserReadGuard;

/// What the ways to parts of the game tell of them.
class NavigationNews {
public:
    /// Of what the player can buy on the black market.
    static bool HasDiscount(const UserReadGuard& user);
    /// Of troops.
    static bool HasTroopsDiscount(const UserReadGuard& user);
};

}
