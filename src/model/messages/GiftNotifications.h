#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

enum class AchievementTypeId : int32_t;

/// The server took the player's free gifts to friends.
class FreeGiftSentNotification : public BaseNotification {};

/// The player was rewarded for inviting friends.
class ViralityRewardReceivedNotification : public BaseNotification {
public:
    explicit ViralityRewardReceivedNotification(AchievementTypeId typeId) : TypeId(typeId) {}

    const AchievementTypeId TypeId;
};

}
