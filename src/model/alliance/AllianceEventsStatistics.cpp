#include "model/alliance/AllianceEventsStatistics.h"

#include "base/Register.h"
#include "model/alliance/KnownAllianceData.h"
#include "model/player/UserPrize.h"

namespace vantrel {

VANTREL_TYPE(EventStatisticsValue, Object, "Assets.Core.Model.Gameplay.Alliance.EventStatisticsValue",
    FIELD(Type, "t"),
    FIELD(CurrentAllianceValue, "c"),
    FIELD(OppositeAllianceValue, "o"),
    FIELD(CurrentAllianceValueByUsers, "cu"),
    FIELD(OppositeAllianceValueByUsers, "ou"))

VANTREL_TYPE(AllianceEventsStatistics, Object, "Assets.Core.Model.Gameplay.Alliance.AllianceEventsStatistics",
    FIELD(AllianceId, "i"),
    FIELD(RelationsType, "t"),
    FIELD(StartDate, "b"),
    FIELD(EndDate, "e"),
    FIELD(Values, "s"),
    FIELD(OwnTotalScores, "o"),
    FIELD(OppositTotalScores, "d"),
    FIELD(ScoresAddedToAchievement, "p"),
    FIELD(PrizeForEveryWinnerMember, "v"))

VANTREL_TYPE(AlliancesEventData, Object, "Assets.Core.Model.Gameplay.Alliance.AlliancesEventData",
    FIELD(ActiveEvents, "w"),
    FIELD(FinishedEvents, "c"))

}
