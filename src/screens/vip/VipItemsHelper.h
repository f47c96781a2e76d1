#pragma once

namespace vantrel {

/// The ways to the items that bring VIP points and time: the player's own, or those on the black market.
class VipItemsHelper {
public:
    static void GetPoints();
    static void ActivateStatus();
};

}
