#include "screens/notifications/RewardBanner.h"

#include "model/messages/RewardNotification.h"
#include "model/player/UserPrize.h"
#include "services/text/Localized.h"

namespace vantrel {

/// Adds the icons of a received reward to a banner. Leaves out resources that were lost because the stores are full. If
/// everything was lost, returns a banner that says so.
NotificationBanner RewardBanner::Get(const UserReadGuard& user, const RewardNotification& notification,
                                     NotificationBanner banner, CombinedUserPrize reward,
                                     const TrophyConfiguration& configuration) {
    if (const auto prize = reward.Prize) {
        reward.Prize = notification.Room.Limit(*prize);  // `Room` is the free storage before the reward
        // Additional robberies are also a reward. They need no room in a store, so they are never lost.
        const bool isAllLost = reward.Prize->IsEmpty() && !prize->IsEmpty() && reward.Robberies == 0;
        if (isAllLost) return {.Text = Localized("forms-sectorResBuildingClicker-storageIsFull")};
    }
    banner.Rewards = TrophyDataFactory::Make(user, reward, configuration);
    return banner;
}

}
