#pragma once

#include <cstdint>

#include "base/Object.h"

namespace vantrel {

/// Limits for contacts with other players. For example, these are the number of favourite players, and how many
/// robberies and caravans are allowed in a certain time.
class StaticKnownUsersData : public Object {
    VANTREL_OBJECT(StaticKnownUsersData)
    int32_t MatesLimit = 0;
    int32_t EnemiesLimit = 0;
    int32_t ClanEnemiesLimit = 0;
    int32_t FavoriteUsersLimit = 0;
    int32_t MaxExtraFavoriteUsersLimit = 0;
    int32_t UserRobberyLimit = 0;
    double RobberyCountUpdateHours = 0;
    double MinRobbedResourcesPercentage = 0;
    double UserResourcesFlowLimit = 0;
    int32_t UserResourceFlowLimitPeriodDays = 0;
    int32_t ResourcesFlowItemsLimit = 0;
    int32_t ResourceCaravansUserDailyLimit = 0;
    int32_t ResourceCaravansTotalDailyLimit = 0;
    int32_t DrawingCaravansTotalDailyLimit = 0;
    int32_t MaxCaravansCapacityBoost = 0;
    int32_t MissileStrikesLimit = 0;
    double MissileCountUpdateHours = 0;
};

}
