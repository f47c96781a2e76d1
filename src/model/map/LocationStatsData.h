/*
 * Holds the statistics of a location as plain data: totals for the location itself, and a
 * dictionary with an entry per user. Both levels refer to `LocationLosses` for lost troops.
 * Numbers start at 0.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Object.h"

namespace vantrel {

class AllianceUserTroopsStats;
class Troops;

class LocationLosses : public Object {
    VANTREL_OBJECT(LocationLosses)
    double Percents = 0;
    /* Needs the namespace, because the member has the same name as the class and hides it here. */
    Ref<vantrel::Troops> Troops;
};

class LocationUserStats : public Object {
    VANTREL_OBJECT(LocationUserStats)
    int32_t BattlesCount = 0;
    int32_t OccupationCount = 0;
    int32_t OccupationSuccessfulCount = 0;
    int32_t IntelligenceCount = 0;
    int32_t IntelligenceSuccessfulCount = 0;
    int32_t DefenceCount = 0;
    int32_t DefenceSuccessfulCount = 0;
    Ref<LocationLosses> AttackLosses;
    Ref<LocationLosses> DefenceLosses;
    int32_t CollectionsCount = 0;
    double CollectedResources = 0;
    List<int32_t> ArtifactsIssued;
};

class LocationStatsData : public Object {
    VANTREL_OBJECT(LocationStatsData)
    int32_t BattlesCount = 0;
    /* These entries have their own `BattlesCount`. Nothing here derives the location's count from
       them or keeps the two in step. */
    Dictionary<int64_t, Ref<LocationUserStats>> UserStatsById;
    double AntigenGained = 0;
    double AntigenSent = 0;
    double AntigenReceived = 0;
    double AntigenSpent = 0;
    double AntigenReceivedPenalty = 0;
    Ref<Troops> TroopsMutated;
    Ref<LocationLosses> LossesFromTowerGuard;
    Dictionary<int64_t, Ref<AllianceUserTroopsStats>> UnitsStats;
    /* Empty if no time is set. */
    std::optional<DateTime> UnitsStatsNextUpdate;
};

}
