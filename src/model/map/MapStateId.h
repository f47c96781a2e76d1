#pragma once

#include "base/Enum.h"

namespace vantrel {

/// The state of a player's base on the world map.
VANTREL_ENUM(MapStateId, int32_t, Active = 0, ActiveMoving = 1, InactiveLocked = 2, InactiveFree = 3)
/// The state of a player's base on the second version of the world map.
VANTREL_ENUM(MapV2StateId, int32_t, Active = 0, ActiveMoving = 1, Removing = 2, Inactive = 3)

}
