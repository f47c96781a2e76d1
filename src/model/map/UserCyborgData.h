#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

/// Troops that the player makes out of friends. What happened "today" is reset by the server.
class UserCyborgData : public Object {
    VANTREL_OBJECT(UserCyborgData)
    List<int64_t> CyborgUserIds;  // the friend behind each cyborg that the player has
    int32_t TodayCyborgsCreatedByMe = 0;
    int32_t TodayCyborgsCreatedByOtherUsers = 0;
    List<int64_t> TodayCyborgsCreatedForUserIds;
    List<int64_t> MadeCyborgFromUserIds;  // ever, each friend once
    List<int64_t> MadeCyborgForUserIds;
};

}
