#pragma once

namespace vantrel {

class UserReadGuard;

/// Opens the lists of items that give VIP points or VIP time. These are the player's own items, or the items of the
/// black market if the player has none.
class VipItemsHelper {
public:
    static void GetPoints();
    /// Returns true if the player can activate or extend the VIP status. Extending it requires an item that the player
    /// owns, because VIP time isn't sold while the status is active.
    static bool CanActivateStatus(const UserReadGuard& user);
    static void ActivateStatus();
};

}
