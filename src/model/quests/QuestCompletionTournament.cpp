/*
 * Registers the tournament results and the two classes nested in them, one for the competing
 * alliance and one for the CvC summary. QuestCompletionTournament refers to these through the keys
 * "cd" and "cvs", and is itself reached through the Tournament member of QuestCompletion.
 */
#include "model/quests/QuestCompletionTournament.h"

#include "base/Register.h"
#include "model/alliance/AllianceResources.h"
#include "model/config/AllianceTacticsBonuses.h"
#include "model/quests/GlobalEvent.h"
#include "model/quests/TournamentStatistics.h"

namespace vantrel {

// The key "vp" also belongs to VictoryPoints in QuestCompletionTournament. The two don't clash,
// because this object is nested under "cd" and keys need to be unique only within one type.
// Similar keys need care in the large type below: "ga" is the alliance's overall points, while
// "go" is OverallPoints and "gp" is the list of points gathered by the user.
VANTREL_TYPE(CompletionCompetitorAllianceData, Object,
    FIELD(CompetitorGroupId, "cg"),
    FIELD(CompetitorAllianceId, "ca"),
    FIELD(CompetitorVictoryPoints, "vp"),
    FIELD(CompetitorAllianceOverallPoints, "cp"))

VANTREL_TYPE(CompletionCvCSummaryInfo, Object,
    FIELD(LeaguePosition, "p"),
    FIELD(SamePointsPosition, "s"),
    FIELD(InterLeaguePosition, "i"),
    FIELD(OverallPoints, "o"),
    FIELD(VictoryPoints, "v"),
    FIELD(NextTournamentPosition, "n"),
    FIELD(NextTournamentEstimatedLeague, "e"))

VANTREL_TYPE(QuestCompletionTournament, Object,
    FIELD(UserLeague, "l"),
    FIELD(UserGroup, "g"),
    FIELD(SetTournamentStats, "ts"),
    FIELD(AllianceId, "ai"),
    FIELD(AllianceJoinDate, "aj"),
    FIELD(AllianceLeague, "al"),
    FIELD(AllianceMembersCount, "amc"),
    FIELD(GatheredUserPoints, "gp"),
    FIELD(AllianceUserPoints, "au"),
    FIELD(AllianceOverallPoints, "ga"),
    FIELD(AllianceOverallTag, "rt"),
    FIELD(OverallPoints, "go"),
    FIELD(GlobalMissionFactor, "c"),
    FIELD(GlobalMissionLocalFactor, "gl"),
    FIELD(UserRatingPosition, "rp"),
    FIELD(SuperLeagueRatingPosition, "slp"),
    FIELD(AllianceRatingPosition, "arp"),
    FIELD(GlobalMultiplier, "gm"),
    FIELD(AllianceMultiplier, "am"),
    FIELD(TournamentStartDate, "sd"),
    FIELD(TournamentEndDate, "ed"),
    FIELD(AllianceFilter, "af"),
    FIELD(AllianceResources, "ar"),
    FIELD(AllianceTacticsBonuses, "at"),
    FIELD(AllianceCitySkinTypeId, "cs"),
    FIELD(VictoryPoints, "vp"),
    FIELD(CompetitorAllianceData, "cd"),
    FIELD(CvCSummaryInfo, "cvs"))

}
