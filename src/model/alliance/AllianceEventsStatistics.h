/*
 * Holds the results of events between alliances as plain data. `AlliancesEventData` keeps active
 * and finished events in separate lists. Each event has a list of values, and each value pairs one
 * kind of statistic with the numbers of both sides, in total and by user.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class UserPrize;
// The fixed underlying type makes this declaration enough to store `RelationsType` by value.
enum class KnownAllianceType : int32_t;

// The numbers skip 14, so they can't serve as gapless indexes. None is 0, so a default
// `EventStatisticsValue::Type` matches no name.
VANTREL_ENUM(WarStatisticsType, int32_t, EnemyRaid = 1, EnemyOccupation = 2, RaidedResources = 3, UnitsDestroyed = 4,
             OffenceDestroyed = 5, DefenceDestroyed = 6, ReconUnitsDestroyed = 7, TowersDestroyed = 8,
             TowersDestroyedLevel1 = 9, TowersDestroyedLevel2 = 10, TowersDestroyedLevel3 = 11,
             TowersDestroyedLevel4 = 12, TowersDestroyedLevel5 = 13, MinesResourcesCollected = 15,
             MinesBiochipsCollected = 16, MinesGoldMoneyCollected = 17, DynamicMinesResourcesCollected = 18,
             DynamicMinesBiochipsCollected = 19, DynamicMinesGoldMoneyCollected = 20)

class EventStatisticsValue : public Object {
    VANTREL_OBJECT(EventStatisticsValue)
    WarStatisticsType Type{};
    double CurrentAllianceValue = 0;
    double OppositeAllianceValue = 0;
    Dictionary<int64_t, double> CurrentAllianceValueByUsers;
    Dictionary<int64_t, double> OppositeAllianceValueByUsers;
};

/// The statistics of a war or another event between the player's alliance and another one.
class AllianceEventsStatistics : public Object {
    VANTREL_OBJECT(AllianceEventsStatistics)
    int64_t AllianceId = 0;
    KnownAllianceType RelationsType{};
    DateTime StartDate;
    std::optional<DateTime> EndDate;
    List<Ref<EventStatisticsValue>> Values;
    // An empty score differs from a score of 0, so check it before reading.
    std::optional<double> OwnTotalScores;
    std::optional<double> OpponentTotalScores;
    std::optional<double> ScoresAddedToAchievement;
    Ref<const UserPrize> PrizeForEveryWinnerMember;
};

class AlliancesEventData : public Object {
    VANTREL_OBJECT(AlliancesEventData)
    List<Ref<AllianceEventsStatistics>> ActiveEvents;
    List<Ref<AllianceEventsStatistics>> FinishedEvents;
};

}
