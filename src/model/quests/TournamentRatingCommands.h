#pragma once

#include "model/quests/RatingCommands.h"
#include "model/quests/RatingManager.h"

namespace vantrel {

class RoundVictoryPointsScale;

/// Selects one of the ratings of a tournament, for example the rating of a league. `PrototypeId` is the prototype id of
/// the tournament's quest. Each command sets only the fields that it needs, and the others stay 0.
class TournamentsRatingsInput : public Object {
    VANTREL_OBJECT(TournamentsRatingsInput)
    int32_t PrototypeId = 0;
    int32_t AllianceId = 0;  // the server reads only 32 bits here
    int32_t League = 0;
    int32_t Count = 0;
    int32_t GroupId = 0;
};

/// Base class for requests that load a rating of a tournament: a list of players or alliances with their points.
/// `RatingManager` caches the rating. To read it there, first calculate its rating type, for example with
/// `RatingManager::GetUserLeagueRatingId`.
class TournamentsRatingsCmd : public RatingCmd<TournamentsRatingsCmd, TournamentsRatingsInput> {
protected:
    using RatingCmd::RatingCmd;
    /// Stores the loaded rating in `RatingManager`. The rows that are already cached can belong to an earlier
    /// tournament with the same prototype id, so they are removed. They stay if `Count` is 0, because the command then
    /// loads a single row.
    void OnOk(const Ref<RatingOutput>& output) override;
};
class GetUsersTournamentRatingCmd : public TournamentsRatingsCmd {
public:
    GetUsersTournamentRatingCmd(int32_t prototypeId, int32_t league, int32_t count);
};
class GetUserGroupsTournamentRatingCmd : public TournamentsRatingsCmd {
public:
    GetUserGroupsTournamentRatingCmd(int32_t prototypeId, int32_t league, int32_t groupId, int32_t count);
};
class GetSuperLeagueTournamentRatingCmd : public TournamentsRatingsCmd {
public:
    GetSuperLeagueTournamentRatingCmd(int32_t prototypeId, int32_t league, int32_t count);
};
class GetAlliancesTournamentRatingCmd : public TournamentsRatingsCmd {
public:
    GetAlliancesTournamentRatingCmd(int32_t league, int32_t count, int32_t prototypeId);
};
/// Loads the points of an alliance's members in a tournament. Send this command with the `QuietRequest` that
/// `RatingManager::CheckIfRatingUpdatePossible` returns. It is null if the points were loaded a short time ago.
class GetAlliancesUsersTournamentRatingCmd : public TournamentsRatingsCmd {
public:
    GetAlliancesUsersTournamentRatingCmd(int32_t count, int32_t prototypeId, int64_t allianceId);
};

/// Loads the prizes for the places in a tournament. Uses the cached prizes if there are any.
class GetTournamentRatingBonusesCmd : public GameCmd<GetTournamentRatingBonusesCmd, int32_t, TournamentPrize> {
public:
    explicit GetTournamentRatingBonusesCmd(int32_t prototypeId)
        : GameCmd("Rating.GetTournamentRatingBonuses", prototypeId) {}

protected:
    bool OnStarting() override;
    void OnOk(const Ref<TournamentPrize>& output) override;
};

// The result of an alliance in one round of a tournament. In each round, the cities of two alliances compete. "CvC"
// means "city versus city".

VANTREL_ENUM(CvCResult, int32_t, Unknown = 0, Lost = 1, Won = 2, Draw = 3, TechnicalVictory = 4,
             VictoryByOtherAllianceDeleted = 5)

/// An alliance's row in the table of a tournament that is played in rounds.
class CvCTournamentTableRecord : public Object {
    VANTREL_OBJECT(CvCTournamentTableRecord)
    int64_t AllianceId = 0;
    List<int64_t> CompetitorsAllianceIds;  // one entry for each round, also in the next list
    List<CvCResult> VictoryStatuses;
};

class GetCvCLeaguesDistributionInput : public Object {
    VANTREL_OBJECT(GetCvCLeaguesDistributionInput)
    int32_t PrototypeId = 0;
};
class GetCvCLeaguesDistributionOutput : public Object {
    VANTREL_OBJECT(GetCvCLeaguesDistributionOutput)
    // For each league: the number of its alliances, and how many of them will play the next tournament in a lower or a
    // higher league.
    Dictionary<int32_t, int32_t> LeagueToAlliancesNumber;
    Dictionary<int32_t, int32_t> LeagueToAlliancesToDowngrade;
    Dictionary<int32_t, int32_t> LeagueToAlliancesToUpgrade;
    List<Ref<const RoundVictoryPointsScale>> SummaryBonuses;
};
class GetCvCLeaguesDistributionCmd
    : public GameCmd<GetCvCLeaguesDistributionCmd, GetCvCLeaguesDistributionInput, GetCvCLeaguesDistributionOutput> {
public:
    explicit GetCvCLeaguesDistributionCmd(int32_t prototypeId);
};

class GetCvCSummaryInput : public Object {
    VANTREL_OBJECT(GetCvCSummaryInput)
    bool AddCurrentRound = false;
    int32_t PrototypeId = 0;
    int32_t League = 0;
    std::optional<int64_t> AllianceId;
    int32_t StartPosition = 0;
    int32_t Count = 0;
    bool WithPrediction = false;
};
class GetCvCSummaryOutput : public Object {
    VANTREL_OBJECT(GetCvCSummaryOutput)
    int32_t StartPosition = 0;
    List<Ref<RatingItem>> Items;
    List<Ref<AllianceNote>> AllianceNotes;
    List<Ref<CvCTournamentTableRecord>> Records;
    Dictionary<int64_t, int32_t> AllianceIdToNextLeague;
};
class GetCvCSummaryCmd : public GameCmd<GetCvCSummaryCmd, GetCvCSummaryInput, GetCvCSummaryOutput> {
public:
    explicit GetCvCSummaryCmd(const Ref<GetCvCSummaryInput>& input) : GameCmd("Rating.GetCvCSummary", input) {}

protected:
    void OnOk(const Ref<GetCvCSummaryOutput>& output) override;
};

class GetCvCTournamentTableRecordInput : public Object {
    VANTREL_OBJECT(GetCvCTournamentTableRecordInput)
    int32_t PrototypeId = 0;
    int64_t AllianceId = 0;
};
class GetCvCTournamentTableRecordOutput : public Object {
    VANTREL_OBJECT(GetCvCTournamentTableRecordOutput)
    Ref<CvCTournamentTableRecord> Record;
    List<Ref<AllianceNote>> AllianceNotes;
};
class GetCvCTournamentTableRecordCmd
    : public GameCmd<GetCvCTournamentTableRecordCmd, GetCvCTournamentTableRecordInput,
                     GetCvCTournamentTableRecordOutput> {
public:
    GetCvCTournamentTableRecordCmd(int32_t prototypeId, int64_t allianceId);

protected:
    void OnOk(const Ref<GetCvCTournamentTableRecordOutput>& output) override;
};

}
