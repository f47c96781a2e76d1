#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/// The groups of lost troops. Each group has its own way to bring the troops back.
VANTREL_ENUM(LossesType, int32_t, Paid = 0, Free = 1, Massacre = 2, FlagsTournament = 3, PvPSubscription = 4)

}
