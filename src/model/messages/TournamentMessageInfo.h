/*
 * Holds the outcome of a tournament as plain data, with separate leagues, rating positions, points
 * and prizes for the player and the alliance. Nothing is calculated here, so related fields, such
 * as a prize and its flag, agree only if whoever fills the object keeps them consistent.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

class TournamentStatisticsItem;
class UserPrize;
enum class AllianceMemberRankId : int32_t;

// The numbers are part of the message format, so existing ones must keep their meaning.
VANTREL_ENUM(TournamentUserMessageSubType, int32_t, Default = -1, MaxAward = 1, NotMaxAward = 2, WithoutAward = 3)

VANTREL_ENUM(TournamentAllianceMessageSubType, int32_t, Default = -1, MaxAward = 1, SomeAward = 2, NoAward = 3,
             ConsolationAward = 4)

class TournamentTitleInfo : public Object {
    VANTREL_OBJECT(TournamentTitleInfo)
    String Name;

    // Turns a null name into an empty text, so the result can be shown directly.
    String ToString() const override { return Name.IsNull() ? "" : Name; }
};

/// The result of a tournament for the player and the alliance.
class TournamentMessageInfo : public Object {
    VANTREL_OBJECT(TournamentMessageInfo)
    TournamentUserMessageSubType UserMessageSubType{};
    // The braces give 0, not Default, which is -1. Until a value is set, the field matches none of
    // the named values.
    TournamentAllianceMessageSubType AllianceMessageSubType{};
    bool PureAllianceTournament = false;
    Ref<TournamentTitleInfo> TitleInfo;
    std::optional<int64_t> AllianceId;
    int32_t UserLeague = 0;
    // Optional, unlike the leagues, so a missing group can be told from group 0.
    std::optional<int32_t> UserGroup;
    int32_t AllianceLeague = 0;
    int32_t UserRatingPosition = 0;
    int32_t SuperLeagueRatingPosition = 0;
    int32_t AllianceRatingPosition = 0;
    List<Ref<TournamentStatisticsItem>> UserPointsGathered;
    double AllianceUserPointsGathered = 0;
    int64_t AlliancePointsGathered = 0;
    int32_t UserRequiredPoints = 0;
    double GlobalMultiplier = 0;
    double AllianceMultiplier = 0;
    Ref<UserPrize> UserPointsBonus;
    Ref<UserPrize> UserRatingBonus;
    Ref<UserPrize> SuperLeagueRatingBonus;
    Ref<UserPrize> AlliancePointsBonus;
    Ref<UserPrize> AllianceRatingBonus;
    // The six flags are stored, not derived from the prizes above. HasGroupLeagueRatingBonus is
    // the only one without a prize field of the same name.
    bool HasUserPointsBonus = false;
    bool HasUserRatingBonus = false;
    bool HasGroupLeagueRatingBonus = false;
    bool HasSuperLeagueRatingBonus = false;
    bool HasAlliancePointsBonus = false;
    bool HasAllianceRatingBonus = false;
    DateTime TournamentStartDate;
    DateTime TournamentEndDate;
    std::optional<DateTime> TrialFinishExpectedDate;
    bool IsPersonalTournament = false;
    bool IsAllianceTournament = false;
    bool IsMultiplierTournament = false;
    AllianceMemberRankId AllianceMemberRank{};
    List<int32_t> AlliancesPerLeague;
    int64_t UserLeagueAwardedMembers = 0;
};

}
