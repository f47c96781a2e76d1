#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/// The groups in which the player's mail is shown: letters, and reports by what they tell.
VANTREL_ENUM(AdviserTypeId, int32_t,
             None = 0,  // letters
             Vantrel = 1,  // battles
             Trade = 2,
             Diplomatic = 3,
             Scientific = 4,
             Administrative = 5,
             GeneralsMonster = 6)  // the player's own attacks on monsters

}
