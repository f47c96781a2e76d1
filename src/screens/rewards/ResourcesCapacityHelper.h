#pragma once

#include <optional>

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/List.h"
#include "base/Ref.h"
#include "base/String.h"

namespace vantrel {

class QuestState;
class Resources;
class UserPrize;
class UserReadGuard;

class ResourcesCapacityHelper {
public:
    /// Returns true if the resources fit into the stores, or if the loss is so small that the player needn't be asked.
    static bool HasRoom(const UserReadGuard& user, const Ref<const UserPrize>& prize);
    /// Informs the player about the resources of a received reward that are lost. `room` is the free space in the
    /// stores before the reward, see `ResourceWrapper::GetRoom`.
    static void ReportLoss(const Ref<const Resources>& room, const Ref<const UserPrize>& reward);
    /// Returns a warning with the resources that don't fit into the stores, or "" if nothing would be lost.
    static String GetLossWarning(const UserReadGuard& user, const Ref<const UserPrize>& prize);
    /// Returns true if the stores have enough room for the resources, or if the loss is small. Otherwise shows what
    /// would be lost and returns false. If the player wants the reward anyway, `takeAll` is called. If not, the screen
    /// for upgrading the store opens. If the reward expires, also shows `remainingTime`, so that the player doesn't
    /// wait too long.
    static bool IsEnoughResourcesCapacity(const Ref<const UserPrize>& prize, Action<> takeAll,
                                          std::optional<TimeSpan> remainingTime = {});
    /// Calls `take` and returns true if the stores have enough room for the reward, or if the loss is small. Otherwise
    /// asks the player first and returns false. `prize` can be null. `remainingTime` is the time until the reward
    /// expires, or null if it doesn't expire.
    static bool TakeReward(const Ref<const UserPrize>& prize, const Action<>& take,
                           std::optional<TimeSpan> remainingTime = {});
    /// Calls `take` if the stores have enough room for the quest's reward. Otherwise asks the player first. `chosen`
    /// contains the rewards that the player has selected.
    static void TakeReward(const Ref<QuestState>& quest, const Action<>& take, const List<int32_t>& chosen = nullptr);
    /// Returns a text for each resource of which there is at least 1, for example "840 Credits" and "200 Uranium".
    static List<String> GetAmountTexts(const Resources& resources);
    /// Returns the names of resources whose stores are full. Use this before opening a chest with unknown content.
    /// Checks only money, uranium and titanite.
    static String GetFullStores(const UserReadGuard& user);
    /// Players need screws for their outposts. Returns true if the player can't store all `screws`, so that some would
    /// be lost. In this case, asks for a confirmation and calls `action` if the player agrees. So the caller must not
    /// continue with `action` itself.
    static bool CheckIfOutOfStockScrews(const UserReadGuard& user, double screws, Action<> action);
    static bool CheckIfOutOfStockScrews(const UserReadGuard& user, const Ref<const UserPrize>& prize, Action<> action);
};

}
