#pragma once

#include "model/messages/RewardNotification.h"

namespace vantrel {

enum class AchievementTypeId : int32_t;

/// The server has sent the player's free gifts to friends.
class FreeGiftSentNotification : public BaseNotification {};

/// The player has received a reward for inviting friends.
class ViralityRewardReceivedNotification : public RewardNotification {
public:
    explicit ViralityRewardReceivedNotification(AchievementTypeId typeId, const RewardRoom& room = {})
        : RewardNotification(room), TypeId(typeId) {}

    const AchievementTypeId TypeId;
};

}
