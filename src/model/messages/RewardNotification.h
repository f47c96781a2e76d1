#pragma once

#include "model/messages/BaseNotification.h"

namespace vantrel {

class Resources;

/// The player got a reward, all that his stores took of it.
class RewardNotification : public BaseNotification {
public:
    explicit RewardNotification(const Ref<const Resources>& room) : Room(room) {}

    /// That the stores had before it; null for enough.
    const Ref<const Resources> Room;
};

}
