#pragma once

#include "base/Enum.h"

namespace vantrel {

/// The state of a player's base on the first version of the world map. On this version, a base can only move to the
/// place of an inactive player. `InactiveFree` means that the place is available, and `InactiveLocked` that it is
/// unavailable.
VANTREL_ENUM(MapStateId, int32_t, Active = 0, ActiveMoving = 1, InactiveLocked = 2, InactiveFree = 3)
/// The state of a player's base on the second version of the world map. On this version, a base can move to any free
/// cell. The server decides which version is used.
VANTREL_ENUM(MapV2StateId, int32_t, Active = 0, ActiveMoving = 1, Removing = 2, Inactive = 3)

}
