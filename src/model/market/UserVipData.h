#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

/// A VIP level gives its bonuses only for a limited time, which starts when the player uses an item. This class stores
/// the start and the end of this time.
class VipState : public Object {
    VANTREL_OBJECT(VipState)
    DateTime StartTime;
    DateTime EndTime;
    int32_t ActivatorId = 0;  // id of the item that started it
    bool Continue = false;  // true if the item is bought again at the end
};

class UserVipData : public Object {
    VANTREL_OBJECT(UserVipData)
    int32_t VipPoints = 0;
    int32_t VipLevel = 0;
    Ref<VipState> ActiveState;
    int32_t VipPointsToAdd = 0;
    int32_t VipPointsToAddNext = 0;  // points for the next day on which the player plays
    int32_t DaysInSeries = 0;
};

}
