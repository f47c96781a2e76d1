#include "model/market/UserSessionChestData.h"

#include "base/Register.h"
#include "model/player/UserPrize.h"

namespace vantrel {

VANTREL_TYPE(UserSessionChestData, Object, "Assets.Core.Model.Gameplay.SessionChest.UserSessionChestData",
    FIELD(CompletedChestCount, "c"),
    FIELD(NextChestFinishTime, "t"),
    FIELD(LastCompletedChestTime, "l"),
    FIELD(CompletedChestCountToday, "d"),
    FIELD(CompletedInitialSequence, "o"),
    FIELD(AvailableChestReward, "p"))

}
