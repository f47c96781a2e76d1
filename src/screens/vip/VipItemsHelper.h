#pragma once

namespace vantrel {

class UserReadGuard;

/// The ways to the items that bring VIP points and time: the player's own, or those on the black market.
class VipItemsHelper {
public:
    static void GetPoints();
    /// Or make it last longer, which needs an item: more time isn't sold meanwhile.
    static bool CanActivateStatus(const UserReadGuard& user);
    static void ActivateStatus();
};

}
