#pragma once

#include "base/Enum.h"

namespace vantrel {

/// The task of a unit. The value -1 has two names: `None` is for units without a task, and `All` is used to search for
/// units with any task.
VANTREL_ENUM(TroopsOrderId, int32_t, All = -1, None = -1, Attack = 1, Robbery = 2, Occupation = 3, Intelligence = 4,
             Reinforcement = 5, MissileStrike = 6, Bunker = 7, Return = 9, ExternalSlot = 10,
             GeneralMonsterAttack = 11, Resources = 1006, Draws = 1007, Caravan = 1008, CaravanEmpty = 1009)

/// The type of object that a unit's `TargetUserId` refers to. With `UserOrLocation`, a positive id belongs to a player,
/// and a negative id to a location.
VANTREL_ENUM(MapObjectTypeId, int32_t, UserOrLocation = 0, RaidLocation = 1, GeneralMonster = 2)

}
