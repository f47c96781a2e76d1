#include "screens/notifications/RewardBanner.h"

#include "model/messages/RewardNotification.h"
#include "model/player/UserPrize.h"
#include "services/text/Localized.h"

namespace vantrel {

/// Adds the icons of a received reward to a banner. Resources that don't fit into the player's stores are lost, so they
/// aren't shown. If the whole reward was lost, returns a banner that says that the stores are full.
NotificationBanner RewardBanner::Get(const UserReadGuard& user, const RewardNotification& notification,
                                     NotificationBanner banner, CombinedUserPrize reward,
                                     const TrophyConfiguration& configuration) {
    if (const auto prize = reward.Prize) {
        reward.Prize = notification.Room.Limit(*prize);  // `Room` is the free storage before the reward
        // A reward can also allow the player more robberies. These need no room in a store, so they are never lost.
        const bool isAllLost = reward.Prize->IsEmpty() && !prize->IsEmpty() && reward.Robberies == 0;
        if (isAllLost) return {.Text = Localized("forms-sectorResBuildingClicker-storageIsFull")};
    }
    banner.Rewards = TrophyDataFactory::Make(user, reward, configuration);
    return banner;
}

}
