/*
 * Loads tournament ratings, prizes and CvC tables, and shares parts of the answers with the rest
 * of the client. The rating commands have a common input type and a common OnOk(), so they differ
 * only in the server method and in the input fields they set. The prize command looks in the cache
 * in OnStarting() and fills it in OnOk(). Two of the CvC commands pass on the alliances' public
 * data, while their tables stay in the response for the caller.
 */
#include "model/quests/TournamentRatingCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/map/UserNote.h"
#include "model/quests/BonusScale.h"
#include "model/quests/Quest.h"
#include "model/quests/RatingWinners.h"

namespace vantrel {

// The same field can have different keys in different types. PrototypeId is "i" here but "p" in
// the CvC inputs, and StartPosition is "s" in the input of the CvC summary but "p" in its output.
// Don't copy a key from one type to another.
VANTREL_TYPE(TournamentsRatingsInput, Object,
    FIELD(PrototypeId, "i"),
    FIELD(AllianceId, "a"),
    FIELD(League, "l"),
    FIELD(Count, "c"),
    FIELD(GroupId, "g"))

VANTREL_TYPE(CvCTournamentTableRecord, Object,
    FIELD(AllianceId, "a"),
    FIELD(CompetitorsAllianceIds, "c"),
    FIELD(VictoryStatuses, "s"))

VANTREL_TYPE(GetCvCLeaguesDistributionInput, Object,
    FIELD(PrototypeId, "p"))

VANTREL_TYPE(GetCvCLeaguesDistributionOutput, Object,
    FIELD(LeagueToAlliancesNumber, "n"),
    FIELD(LeagueToAlliancesToDowngrade, "d"),
    FIELD(LeagueToAlliancesToUpgrade, "u"),
    FIELD(SummaryBonuses, "srv"))

VANTREL_TYPE(GetCvCSummaryInput, Object,
    FIELD(AddCurrentRound, "c"),
    FIELD(PrototypeId, "p"),
    FIELD(League, "l"),
    FIELD(AllianceId, "a"),
    FIELD(StartPosition, "s"),
    FIELD(Count, "n"),
    FIELD(WithPrediction, "r"))

VANTREL_TYPE(GetCvCSummaryOutput, Object,
    FIELD(StartPosition, "p"),
    FIELD(Items, "r"),
    FIELD(AllianceNotes, "n"),
    FIELD(Records, "t"),
    FIELD(AllianceIdToNextLeague, "l"))

VANTREL_TYPE(GetCvCTournamentTableRecordInput, Object,
    FIELD(PrototypeId, "p"),
    FIELD(AllianceId, "a"))

VANTREL_TYPE(GetCvCTournamentTableRecordOutput, Object,
    FIELD(Record, "r"),
    FIELD(AllianceNotes, "n"))

/// Creates the input that selects the rating of one league or group in a tournament.
static Ref<TournamentsRatingsInput> MakeLeagueInput(int32_t prototypeId, int32_t league, int32_t count,
                                                    int32_t groupId = 0) {
    // AllianceId isn't set and stays 0. So does GroupId unless the caller passes a group.
    const auto input = New<TournamentsRatingsInput>();
    input->PrototypeId = prototypeId;
    input->League = league;
    input->Count = count;
    input->GroupId = groupId;
    return input;
}

void TournamentsRatingsCmd::OnOk(const Ref<RatingOutput>& output) {
    // Tournament ratings are stored under AllTime, so they must be read with that period too. An
    // answer without data leaves the cache untouched.
    if (output) AppModel::Ratings().Update(RatingPeriod::AllTime, *output, Request()->Dto->Count > 0);
}

GetUsersTournamentRatingCmd::GetUsersTournamentRatingCmd(int32_t prototypeId, int32_t league, int32_t count)
    : TournamentsRatingsCmd("Rating.GetUsersTournamentRating", MakeLeagueInput(prototypeId, league, count)) {}

// The group comes before the count here, but after it in MakeLeagueInput(), where it is optional.
// Both are int32_t, so the compiler doesn't notice if they are swapped.
GetUserGroupsTournamentRatingCmd::GetUserGroupsTournamentRatingCmd(int32_t prototypeId, int32_t league, int32_t groupId,
                                                                   int32_t count)
    : TournamentsRatingsCmd("Rating.GetUserGroupsTournamentRating",
                            MakeLeagueInput(prototypeId, league, count, groupId)) {}

GetSuperLeagueTournamentRatingCmd::GetSuperLeagueTournamentRatingCmd(int32_t prototypeId, int32_t league, int32_t count)
    : TournamentsRatingsCmd("Rating.GetSuperLeagueTournamentRating", MakeLeagueInput(prototypeId, league, count)) {}

// Unlike in the commands above, the prototype id comes last. The arguments (3, 50, 700) ask for 50
// rows of league 3 in the tournament with the prototype id 700.
GetAlliancesTournamentRatingCmd::GetAlliancesTournamentRatingCmd(int32_t league, int32_t count, int32_t prototypeId)
    : TournamentsRatingsCmd("Rating.GetAlliancesTournamentRating", MakeLeagueInput(prototypeId, league, count)) {}

// Here the alliance selects the rating, so League and GroupId stay 0.
GetAlliancesUsersTournamentRatingCmd::GetAlliancesUsersTournamentRatingCmd(int32_t count, int32_t prototypeId,
                                                                           int64_t allianceId)
    : TournamentsRatingsCmd("Rating.GetAllianceUsersTournamentRating",
                            MakeInput<TournamentsRatingsInput>([&](auto& input) {
                                input.PrototypeId = prototypeId;
                                // The field has 32 bits, so the id must not be greater than
                                // 2,147,483,647.
                                input.AllianceId = static_cast<int32_t>(allianceId);
                                input.Count = count;
                            })) {}

bool GetTournamentRatingBonusesCmd::OnStarting() {
    const auto known = AppModel::Ratings().GetTournamentPrizes(Request()->Dto);
    // The response gets its own TournamentPrize object, so replacing a field in it doesn't alter
    // the cached one.
    if (known) Response()->Dto = New<TournamentPrize>(*known);
    // True means that the cached prizes already serve as the answer. On the first request for a
    // prototype id nothing is known, so this is false and the prizes are loaded.
    return static_cast<bool>(known);
}

void GetTournamentRatingBonusesCmd::OnOk(const Ref<TournamentPrize>& output) {
    // The request's data is the prototype id itself. It must be the same key that OnStarting()
    // looks up, or the cached prizes would never be found.
    if (output) AppModel::Ratings().UpdateTournamentPrizes(Request()->Dto, output);
}

// This command has no OnOk(), so nothing here stores the distribution. The caller has to take it
// from the response.
GetCvCLeaguesDistributionCmd::GetCvCLeaguesDistributionCmd(int32_t prototypeId)
    : GameCmd("Tournament.GetCvCLeaguesDistribution",
              MakeInput<GetCvCLeaguesDistributionInput>([&](auto& input) { input.PrototypeId = prototypeId; })) {}

void GetCvCSummaryCmd::OnOk(const Ref<GetCvCSummaryOutput>& output) {
    // Only the alliances' public data is shared. The rows, the records and the next leagues remain
    // in the output.
    if (output) AppModel::AllianceNotes().Update(output->AllianceNotes);
}

/// Loads one alliance's row in the table of a CvC tournament. In each round of such a tournament, two alliances compete
/// against each other.
GetCvCTournamentTableRecordCmd::GetCvCTournamentTableRecordCmd(int32_t prototypeId, int64_t allianceId)
    : GameCmd("GetCvCTournamentTableRecord", MakeInput<GetCvCTournamentTableRecordInput>([&](auto& input) {
                  input.PrototypeId = prototypeId;
                  // This input has a 64-bit field, so the id isn't narrowed as it is in the rating
                  // commands.
                  input.AllianceId = allianceId;
              })) {}

/// Stores the public data of the alliances, so that the screen can show their names.
void GetCvCTournamentTableRecordCmd::OnOk(const Ref<GetCvCTournamentTableRecordOutput>& output) {
    if (output) AppModel::AllianceNotes().Update(output->AllianceNotes);
}

}
