#pragma once

#include "screens/notifications/NotificationKind.h"
#include "screens/rewards/CombinedUserPrize.h"
#include "screens/rewards/TrophyDataFactory.h"

namespace vantrel {

class RewardNotification;

/// Adds the icons of a received reward to a banner. Leaves out resources that were lost because the stores are full. If
/// everything was lost, the banner says so.
class RewardBanner {
public:
    static NotificationBanner Get(const UserReadGuard& user, const RewardNotification& notification,
                                  NotificationBanner banner, CombinedUserPrize reward,
                                  const TrophyConfiguration& configuration = {});
};

}
