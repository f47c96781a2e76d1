#pragma once

#include "screens/notifications/NotificationKind.h"
#include "screens/rewards/CombinedUserPrize.h"
#include "screens/rewards/TrophyDataFactory.h"

namespace vantrel {

class RewardNotification;

/// Creates banners with the icons of a received reward. Resources that don't fit into the player's stores are lost, so
/// they aren't shown.
class RewardBanner {
public:
    static NotificationBanner Get(const UserReadGuard& user, const RewardNotification& notification,
                                  NotificationBanner banner, CombinedUserPrize reward,
                                  const TrophyConfiguration& configuration = {});
};

}
