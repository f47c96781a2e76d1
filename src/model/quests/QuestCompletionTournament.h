/*
 * Holds the standing of a player and their alliance in one tournament: leagues, points, rating
 * places, multipliers and dates. Details about the competing alliance and the CvC summary are in
 * separate objects behind Refs, which may be empty. The only logic turns the numeric alliance tag
 * into an enum.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"

namespace vantrel {

class AllianceResources;
class AllianceTacticsBonuses;
class EventAllianceFilter;
class TournamentStatisticsItem;

VANTREL_ENUM(AllianceOverallTagType, int32_t, None = 0, KeptOwnFlag = 1)

class CompletionCompetitorAllianceData : public Object {
    VANTREL_OBJECT(CompletionCompetitorAllianceData)
    int32_t CompetitorGroupId = 0;
    // Has no value if there is no competitor, so don't take the zero points below as proof that
    // one exists.
    std::optional<int64_t> CompetitorAllianceId;
    int32_t CompetitorVictoryPoints = 0;
    int64_t CompetitorAllianceOverallPoints = 0;
};

class CompletionCvCSummaryInfo : public Object {
    VANTREL_OBJECT(CompletionCvCSummaryInfo)
    int32_t LeaguePosition = 0;
    int32_t SamePointsPosition = 0;
    int32_t InterLeaguePosition = 0;
    int64_t OverallPoints = 0;
    int32_t VictoryPoints = 0;
    // Optional, unlike the current positions above, so a missing forecast can't be mistaken for
    // position 0.
    std::optional<int32_t> NextTournamentPosition;
    std::optional<int32_t> NextTournamentEstimatedLeague;
};

/// The current results of the player and the alliance in a tournament.
class QuestCompletionTournament : public Object {
    VANTREL_OBJECT(QuestCompletionTournament)
    int32_t UserLeague = 0;  // starts at 1
    std::optional<int32_t> UserGroup;
    bool SetTournamentStats = false;
    int64_t AllianceId = 0;
    std::optional<DateTime> AllianceJoinDate;
    int32_t AllianceLeague = 0;
    int64_t AllianceMembersCount = 0;
    List<Ref<TournamentStatisticsItem>> GatheredUserPoints;
    double AllianceUserPoints = 0;
    int64_t AllianceOverallPoints = 0;
    std::optional<int64_t> AllianceOverallTag;
    int64_t OverallPoints = 0;
    std::optional<double> GlobalMissionFactor;
    std::optional<double> GlobalMissionLocalFactor;
    // Test for -1 before sorting or comparing places, or a player without a place would rank ahead
    // of the first.
    int32_t UserRatingPosition = -1;  // -1 means no place yet, also in the next two fields
    int32_t SuperLeagueRatingPosition = -1;
    int32_t AllianceRatingPosition = -1;
    double GlobalMultiplier = 0;
    double AllianceMultiplier = 0;
    DateTime TournamentStartDate;
    DateTime TournamentEndDate;
    Ref<EventAllianceFilter> AllianceFilter;
    // The namespace is needed because the member has the same name as its type.
    Ref<vantrel::AllianceResources> AllianceResources;
    Ref<vantrel::AllianceTacticsBonuses> AllianceTacticsBonuses;
    std::optional<int32_t> AllianceCitySkinTypeId;
    int32_t VictoryPoints = 0;
    Ref<CompletionCompetitorAllianceData> CompetitorAllianceData;
    Ref<CompletionCvCSummaryInfo> CvCSummaryInfo;

    // The stored tag is a number, and only its sign matters here. No value counts as 0, so a
    // missing tag, 0 and -3 all give None, while 1 and 250 both give KeptOwnFlag.
    AllianceOverallTagType GetAllianceOverallTagType() const noexcept {
        return AllianceOverallTag.value_or(0) > 0 ? AllianceOverallTagType::KeptOwnFlag : AllianceOverallTagType::None;
    }
};

}
