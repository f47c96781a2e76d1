#pragma once

#include "base/Enum.h"

namespace vantrel {

/// The sort orders for lists that the player can sort.
VANTREL_ENUM(SortOrder, int32_t,
    DateAsc = 1, DateDesc = 2, NameAsc = 3, NameDesc = 4, DistanceAsc = 5, DistanceDesc = 6, LevelAsc = 7,
    LevelDesc = 8)

}
