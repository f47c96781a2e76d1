#include "screens/notifications/RewardBanner.h"

#include "model/messages/RewardNotification.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "services/text/Localized.h"

namespace vantrel {

NotificationBanner RewardBanner::Get(const UserReadGuard& user, const RewardNotification& notification,
                                     NotificationBanner banner, CombinedUserPrize reward,
                                     const TrophyConfiguration& configuration) {
    if (const auto prize = reward.Prize; prize && prize->Resources && notification.Room) {
        const auto taken = prize->Clone();
        taken->Resources->ThresholdMax(*notification.Room);
        if (taken->IsEmpty() && !prize->IsEmpty() && reward.Robberies == 0)
            return {.Text = Localized("forms-sectorResBuildingClicker-storageIsFull")};
        reward.Prize = taken;
    }
    banner.Rewards = TrophyDataFactory::Make(user, reward, configuration);
    return banner;
}

}
