/*
 * Registers statistics and their items; the keys "p" and "s" name different fields in each type.
 */
#include "model/quests/TournamentStatistics.h"

#include "base/Register.h"
#include "model/quests/TournamentStatsType.h"

namespace vantrel {

VANTREL_TYPE(TournamentStatisticsItem, Object,
    FIELD(StatsType, "s"),
    FIELD(Value, "p"))

VANTREL_TYPE(TournamentStatistics, Object,
    FIELD(PrototypeId, "p"),
    FIELD(QuestId, "q"),
    FIELD(Statistics, "s"))

}
