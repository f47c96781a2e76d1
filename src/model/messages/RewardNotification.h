#pragma once

#include "model/messages/BaseNotification.h"
#include "model/player/RewardRoom.h"

namespace vantrel {

/// The player has received a reward. Resources that don't fit into the player's stores are lost.
class RewardNotification : public BaseNotification {
public:
    explicit RewardNotification(const RewardRoom& room) : Room(room) {}

    /// The free space in the player's stores before the reward. The game shows only the part of the reward that fits
    /// into it.
    const RewardRoom Room;
};

}
