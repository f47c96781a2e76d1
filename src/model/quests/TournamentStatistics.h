#pragma once

#include <cstdint>

#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

enum class TournamentStatsType : int32_t;

class TournamentStatisticsItem : public Object {
    VANTREL_OBJECT(TournamentStatisticsItem)
    TournamentStatsType StatsType{};
    double Value = 0;

    TournamentStatisticsItem() = default;
    TournamentStatisticsItem(TournamentStatsType statsType, double value) : StatsType(statsType), Value(value) {}
};

/// The points that the player has earned in a tournament, as the server has calculated them.
class TournamentStatistics : public Object {
    VANTREL_OBJECT(TournamentStatistics)
    int32_t PrototypeId = 0;
    int64_t QuestId = 0;
    List<Ref<TournamentStatisticsItem>> Statistics;
};

}
