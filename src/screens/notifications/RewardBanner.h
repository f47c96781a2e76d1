#pragma once

#include "screens/notifications/NotificationKind.h"
#include "screens/rewards/CombinedUserPrize.h"
#include "screens/rewards/TrophyDataFactory.h"

namespace vantrel {

class RewardNotification;

/// Adds the received reward to a banner. Resources that don't fit into the stores are left out. If the stores are full,
/// the banner says so.
class RewardBanner {
public:
    static NotificationBanner Get(const UserReadGuard& user, const RewardNotification& notification,
                                  NotificationBanner banner, CombinedUserPrize reward,
                                  const TrophyConfiguration& configuration = {});
};

}
