/*
 * Registers the tournament result and its title, pairing each field with a short key. Many keys
 * differ by a single letter, so check them with care: "ap" is the alliance's rating position,
 * "apg" its points and "apl" the list of alliances per league. The header only forward-declares
 * UserPrize, TournamentStatisticsItem and AllianceMemberRankId, so their definitions are included
 * here.
 */
#include "model/messages/TournamentMessageInfo.h"

#include "base/Register.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/player/UserPrize.h"
#include "model/quests/TournamentStatistics.h"

namespace vantrel {

// The name is nested in the message: key "n" of the result holds the title object, and "c" inside
// it holds the text.
VANTREL_TYPE(TournamentTitleInfo, Object, FIELD(Name, "c"))

VANTREL_TYPE(TournamentMessageInfo, Object,
    FIELD(UserMessageSubType, "t"),
    FIELD(AllianceMessageSubType, "at"),
    FIELD(PureAllianceTournament, "pa"),
    FIELD(TitleInfo, "n"),
    FIELD(AllianceId, "ai"),
    FIELD(UserLeague, "ul"),
    FIELD(UserGroup, "ug"),
    FIELD(AllianceLeague, "al"),
    FIELD(UserRatingPosition, "up"),
    FIELD(SuperLeagueRatingPosition, "sp"),
    FIELD(AllianceRatingPosition, "ap"),
    FIELD(UserPointsGathered, "pg"),
    FIELD(AllianceUserPointsGathered, "aup"),
    FIELD(AlliancePointsGathered, "apg"),
    FIELD(UserRequiredPoints, "rp"),
    FIELD(GlobalMultiplier, "gm"),
    FIELD(AllianceMultiplier, "am"),
    FIELD(UserPointsBonus, "ubp"),
    FIELD(UserRatingBonus, "ubr"),
    FIELD(SuperLeagueRatingBonus, "sbr"),
    FIELD(AlliancePointsBonus, "abp"),
    FIELD(AllianceRatingBonus, "abr"),
    FIELD(HasUserPointsBonus, "hub"),
    FIELD(HasUserRatingBonus, "hur"),
    FIELD(HasGroupLeagueRatingBonus, "hgb"),
    FIELD(HasSuperLeagueRatingBonus, "hsb"),
    FIELD(HasAlliancePointsBonus, "hab"),
    FIELD(HasAllianceRatingBonus, "har"),
    FIELD(TournamentStartDate, "ts"),
    FIELD(TournamentEndDate, "te"),
    FIELD(TrialFinishExpectedDate, "tf"),
    FIELD(IsPersonalTournament, "pt"),
    FIELD(IsAllianceTournament, "it"),
    FIELD(IsMultiplierTournament, "mt"),
    FIELD(AllianceMemberRank, "ar"),
    FIELD(AlliancesPerLeague, "apl"),
    FIELD(UserLeagueAwardedMembers, "ulm"))

}
