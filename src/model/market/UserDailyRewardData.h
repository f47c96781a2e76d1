/*
 * Holds the daily reward program that the player is in, its start date and the dates of received
 * prizes.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

VANTREL_ENUM(DailyRewardProgramType, int32_t, None = 0, OldLoyaltyProgram = 1, Novice = 2, Regular = 3, Novice2 = 4)

class UserDailyRewardData : public Object {
    VANTREL_OBJECT(UserDailyRewardData)
    DailyRewardProgramType CurrentProgramType{};
    // Empty in a new object, whose program type is `None`.
    std::optional<DateTime> CurrentProgramStartDate;
    List<DateTime> PrizeReceivedDates;  // in ascending order
};

}
