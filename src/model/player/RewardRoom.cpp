/*
 * Works out the free space for resources and screws, and lowers a copy of a reward to it.
 */
#include "model/player/RewardRoom.h"

#include <algorithm>

#include "base/Number.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"

namespace vantrel {

// A player can own more screws than the limit. With a limit of 100 and 120 owned, the room is 0
// and not -20, which would make the reward negative.
RewardRoom::RewardRoom(const UserReadGuard& user)
    : _resources(user.Resources().GetRoom()),
      _screws(std::max(user.ExternalBuildings().GetCommandCenterScrewsLimit() - user.ExternalBuildings().GetScrews(),
                       0.0)) {}

Ref<UserPrize> RewardRoom::Limit(const UserPrize& prize) const {
    const auto taken = prize.Clone();
    if (taken->Resources && _resources) taken->Resources->ThresholdMax(*_resources);
    if (taken->ExternalBuildingScrews && _screws)
        taken->ExternalBuildingScrews = std::min(*taken->ExternalBuildingScrews, ToInt32(*_screws));
    return taken;
}

}
