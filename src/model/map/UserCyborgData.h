#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

/// Data about cyborgs, which are a type of troops. To create a cyborg, the player must choose a friend, and the cyborg
/// is made from this friend. The server resets the members with `Today` in their names each day.
class UserCyborgData : public Object {
    VANTREL_OBJECT(UserCyborgData)
    List<int64_t> CyborgUserIds;  // for each cyborg of the player, the friend that it was created from
    int32_t TodayCyborgsCreatedByMe = 0;
    int32_t TodayCyborgsCreatedByOtherUsers = 0;
    List<int64_t> TodayCyborgsCreatedForUserIds;
    List<int64_t> MadeCyborgFromUserIds;  // all friends since the start of the game, without duplicates
    List<int64_t> MadeCyborgForUserIds;
};

}
