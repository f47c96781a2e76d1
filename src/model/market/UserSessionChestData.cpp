/*
 * Links the members of the player's chest progress to short keys. Each key must stay unique within
 * the type.
 */
#include "model/market/UserSessionChestData.h"

#include "base/Register.h"
#include "model/player/UserPrize.h"

namespace vantrel {

VANTREL_TYPE(UserSessionChestData, Object,
    FIELD(CompletedChestCount, "c"),
    FIELD(NextChestFinishTime, "t"),
    FIELD(LastCompletedChestTime, "l"),
    FIELD(CompletedChestCountToday, "d"),
    FIELD(CompletedInitialSequence, "o"),
    FIELD(AvailableChestReward, "p"))

}
