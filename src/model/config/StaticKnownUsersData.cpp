/*
 * Registers the limits for dealings with other players under short keys.
 */
#include "model/config/StaticKnownUsersData.h"

#include "base/Register.h"

namespace vantrel {

// Similar keys are easy to mix up: in ResourceCaravansUserDailyLimit the key is rt, and in
// ResourceCaravansTotalDailyLimit it is rc. Exchanging them would swap the two limits.
VANTREL_TYPE(StaticKnownUsersData, Object,
    FIELD(MatesLimit, "f"),
    FIELD(EnemiesLimit, "e"),
    FIELD(ClanEnemiesLimit, "b"),
    FIELD(FavoriteUsersLimit, "x"),
    FIELD(MaxExtraFavoriteUsersLimit, "a"),
    FIELD(UserRobberyLimit, "r"),
    FIELD(RobberyCountUpdateHours, "ru"),
    FIELD(MinRobbedResourcesPercentage, "rp"),
    FIELD(UserResourcesFlowLimit, "u"),
    FIELD(UserResourceFlowLimitPeriodDays, "p"),
    FIELD(ResourcesFlowItemsLimit, "l"),
    FIELD(ResourceCaravansUserDailyLimit, "rt"),
    FIELD(ResourceCaravansTotalDailyLimit, "rc"),
    FIELD(DrawingCaravansTotalDailyLimit, "dt"),
    FIELD(MaxCaravansCapacityBoost, "c"),
    FIELD(MissileStrikesLimit, "m"),
    FIELD(MissileCountUpdateHours, "mu"))

}
