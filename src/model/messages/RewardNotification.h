#pragma once

#include "model/messages/BaseNotification.h"
#include "model/player/RewardRoom.h"

namespace vantrel {

/// The player has received a reward. What the stores had no room for is lost.
class RewardNotification : public BaseNotification {
public:
    explicit RewardNotification(const RewardRoom& room) : Room(room) {}

    /// The free space in the player's stores before the reward.
    const RewardRoom Room;
};

}
