#pragma once

#include <cstdint>

#include "base/DateTime.h"
#include "base/Object.h"
#include "base/Ref.h"

namespace vantrel {

/// The time in which the VIP level counts.
class VipState : public Object {
    VANTREL_OBJECT(VipState)
    DateTime StartTime;
    DateTime EndTime;
    int32_t ActivatorId = 0;  // the item that opened it
    bool Continue = false;  // buys the same item when it ends
};

class UserVipData : public Object {
    VANTREL_OBJECT(UserVipData)
    int32_t VipPoints = 0;
    int32_t VipLevel = 0;
    Ref<VipState> ActiveState;
    int32_t VipPointsToAdd = 0;
    int32_t VipPointsToAddNext = 0;  // with the next daily entry
    int32_t DaysInSerie = 0;
};

}
