#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/// The groups of the player's mail. Letters from players are one group. Reports from the server are grouped by topic.
VANTREL_ENUM(AdviserTypeId, int32_t,
             None = 0,  // letters from players
             Vantrel = 1,  // battle reports
             Trade = 2,
             Diplomatic = 3,
             Scientific = 4,
             Administrative = 5,
             GeneralsMonster = 6)  // reports of the player's own attacks on monsters

}
