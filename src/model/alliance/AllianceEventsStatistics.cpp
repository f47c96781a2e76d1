/*
 * Registers the fields of the alliance event statistics, each under a short key. It has no logic
 * of its own.
 */
#include "model/alliance/AllianceEventsStatistics.h"

#include "base/Register.h"
#include "model/alliance/KnownAllianceData.h"
#include "model/player/UserPrize.h"

namespace vantrel {

// Keys are unique only within one type. For example, "o" is `OppositeAllianceValue` here but
// `OwnTotalScores` in `AllianceEventsStatistics`.
VANTREL_TYPE(EventStatisticsValue, Object,
    FIELD(Type, "t"),
    FIELD(CurrentAllianceValue, "c"),
    FIELD(OppositeAllianceValue, "o"),
    FIELD(CurrentAllianceValueByUsers, "cu"),
    FIELD(OppositeAllianceValueByUsers, "ou"))

VANTREL_TYPE(AllianceEventsStatistics, Object,
    FIELD(AllianceId, "i"),
    FIELD(RelationsType, "t"),
    FIELD(StartDate, "b"),
    FIELD(EndDate, "e"),
    FIELD(Values, "s"),
    FIELD(OwnTotalScores, "o"),
    FIELD(OpponentTotalScores, "d"),
    FIELD(ScoresAddedToAchievement, "p"),
    FIELD(PrizeForEveryWinnerMember, "v"))

VANTREL_TYPE(AlliancesEventData, Object,
    FIELD(ActiveEvents, "w"),
    FIELD(FinishedEvents, "c"))

}
