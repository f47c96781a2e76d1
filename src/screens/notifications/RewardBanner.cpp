#include "screens/notifications/RewardBanner.h"

#include "model/messages/RewardNotification.h"
#include "model/player/UserPrize.h"
#include "services/text/Localized.h"

namespace vantrel {

/// Adds the reward to a notification. Shows only what has fitted into the player's storage.
NotificationBanner RewardBanner::Get(const UserReadGuard& user, const RewardNotification& notification,
                                     NotificationBanner banner, CombinedUserPrize reward,
                                     const TrophyConfiguration& configuration) {
    if (const auto prize = reward.Prize) {
        reward.Prize = notification.Room.Limit(*prize);
        if (reward.Prize->IsEmpty() && !prize->IsEmpty() && reward.Robberies == 0)
            return {.Text = Localized("forms-sectorResBuildingClicker-storageIsFull")};
    }
    banner.Rewards = TrophyDataFactory::Make(user, reward, configuration);
    return banner;
}

}
