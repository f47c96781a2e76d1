/*
 * Sorts troops by group and by kind: the group decides, for example, the size limit of a training
 * order, and the kind separates attacking, defensive and recon troops.
 */
#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/* Tables keyed by int32_t are read with these numbers, so renumbering a group breaks those
   lookups. */
VANTREL_ENUM(TroopsGroupId, int32_t, Infantry = 0, Infantry2 = 1, Artillery = 2, Artillery2 = 3, Armoured = 4,
             Armoured2 = 5, Aerospace = 6, Aerospace2 = 7, Robots = 8, Bugs = 9, Strategy = 10, IncubatorUnits = 11,
             IncubatorUnits2 = 12, Rift = 13, Missile = 20, Traps = 21, FutureInfantry = 30, FutureArmoured = 31,
             FutureArtillery = 32, FutureAerospace = 33, FutureRobots = 34, TacticalBuilding = 80, DefensiveUnits = 109,
             DefensiveUnits2 = 110, SpecialForceUnits = 111, SpecialForceUnits2 = 112, AdditionalOrders_Start = 1000,
             FutureUnits1 = 1001, FutureUnits2 = 1002)

VANTREL_ENUM(TroopsKindId, int32_t, Attacking = 0, Defensive = 1, Recon = 2, All = 3)

}
