/*
 * Holds a player's progress through chests: counters, times and the reward that is ready. The
 * counters start at 0, and the class has no logic.
 */
#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

class UserPrize;

class UserSessionChestData : public Object {
    VANTREL_OBJECT(UserSessionChestData)
    int32_t CompletedChestCount = 0;
    DateTime NextChestFinishTime;
    DateTime LastCompletedChestTime;
    int32_t CompletedChestCountToday = 0;
    bool CompletedInitialSequence = false;
    Ref<UserPrize> AvailableChestReward;  // content of the chest that can be opened now
};

}
