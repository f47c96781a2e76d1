#pragma once

#include "base/Action.h"
#include "base/List.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class QuestState;
class UserPrize;
class UserReadGuard;

class ResourcesCapacityHelper {
public:
    /// The stores have room for all that matters of its resources.
    static bool HasRoom(const UserReadGuard& user, const Ref<const UserPrize>& prize);
    /// False when the stores are too small for a good part of the resources: the player is shown what would be lost,
    /// and `takeAll` runs if he goes on all the same. Otherwise he is led to the stores.
    static bool IsEnoughResourcesCapacity(const Ref<const UserPrize>& prize, Action<> takeAll);
    /// The reward of a quest, with what the player has chosen of it: `take` runs at once, or after that.
    static void TakeReward(const Ref<QuestState>& quest, const Action<>& take, const List<int32_t>& chosen = nullptr);
    /// The names of those that have no room at all, for who may get something that isn't known yet.
    static String GetFullStores(const UserReadGuard& user);
    /// True when the player has no room for all of the screws: he is told so, and `action` runs if he goes on.
    static bool CheckIfOutOfStockScrews(const UserReadGuard& user, double screws, Action<> action);
    static bool CheckIfOutOfStockScrews(const UserReadGuard& user, const Ref<const UserPrize>& prize, Action<> action);
};

}
