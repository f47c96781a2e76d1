#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/// Says how the player can bring back troops that were lost in fights. For example, `Paid` losses cost resources, the
/// hospital can heal `Free` losses, and only the insurance of a subscription covers `PvPSubscription` losses.
VANTREL_ENUM(LossesType, int32_t, Paid = 0, Free = 1, Massacre = 2, FlagsTournament = 3, PvPSubscription = 4)

}
