#pragma once

#include "base/Action.h"
#include "base/Ref.h"

namespace vantrel {

class UserPrize;
class UserReadGuard;

class ResourcesCapacityHelper {
public:
    /// True when the player has no room for all of the screws: he is told so, and `action` runs if he goes on.
    static bool CheckIfOutOfStockScrews(const UserReadGuard& user, double screws, Action<> action);
    static bool CheckIfOutOfStockScrews(const UserReadGuard& user, const Ref<const UserPrize>& prize, Action<> action);
};

}
