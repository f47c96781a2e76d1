#pragma once

#include "base/Enum.h"

namespace vantrel {

/// State of a player's base on the world map.
VANTREL_ENUM(MapStateId, int32_t, Active = 0, ActiveMoving = 1, InactiveLocked = 2, InactiveFree = 3)
/// The same on the second version of the map.
VANTREL_ENUM(MapV2StateId, int32_t, Active = 0, ActiveMoving = 1, Removing = 2, Inactive = 3)

}
