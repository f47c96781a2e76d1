#pragma once

#include "model/messages/BaseNotification.h"
#include "model/player/RewardRoom.h"

namespace vantrel {

/// The player got a reward, all that his stores took of it.
class RewardNotification : public BaseNotification {
public:
    explicit RewardNotification(const RewardRoom& room) : Room(room) {}

    /// That the stores had before it.
    const RewardRoom Room;
};

}
