#pragma once

#include "base/Enum.h"

namespace vantrel {

/// State of a player's base on the world map.
VANTREL_ENUM(MapStateId, int32_t, Active = 0, ActiveMoving = 1, InactiveLocked = 2, InactiveFree = 3)

}
