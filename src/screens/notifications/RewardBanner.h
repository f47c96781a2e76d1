#pragma once

#include "screens/notifications/NotificationKind.h"
#include "screens/rewards/CombinedUserPrize.h"
#include "screens/rewards/TrophyDataFactory.h"

namespace vantrel {

class RewardNotification;

/// Adds to a banner what the player's stores have taken of a reward, or tells that they are full.
class RewardBanner {
public:
    static NotificationBanner Get(const UserReadGuard& user, const RewardNotification& notification,
                                  NotificationBanner banner, CombinedUserPrize reward,
                                  const TrophyConfiguration& configuration = {});
};

}
