/*
 * Registers the player's daily reward program and its dates under short keys.
 */
#include "model/market/UserDailyRewardData.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(UserDailyRewardData, Object,
    FIELD(CurrentProgramType, "t"),
    FIELD(CurrentProgramStartDate, "l"),
    FIELD(PrizeReceivedDates, "d"))

}
