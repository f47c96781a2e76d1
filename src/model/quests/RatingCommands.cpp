/*
 * Defines the requests that load ratings from the server and put the answers into shared caches.
 * The two alliance searches inherit OnOk() from RatingCmd, which passes the answer to
 * StoreRatings(). GetRatingTopCmd and GetUserRatingsCmd have their own OnOk(), because they need
 * values from the request to know where the answer belongs. Screens don't get rows from a command:
 * they read them from the RatingManager afterwards.
 */
#include "model/quests/RatingCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/map/UserNoteManager.h"
#include "model/quests/RatingManager.h"
#include "model/quests/RatingWinners.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

// A key has a meaning only within its type: "p" is Points in GetRatingTopInput, but StartPosition
// in GetRatingTopOutput.
VANTREL_TYPE(FindAllianceRatingInput, Object,
    FIELD(AllianceId, "a"),
    FIELD(Count, "c"))

VANTREL_TYPE(FindAlliancesRatingInput, Object,
    FIELD(Name, "n"),
    FIELD(IndexFrom, "f"),
    FIELD(MaxCount, "c"),
    FIELD(WithShortNames, "s"))

VANTREL_TYPE(GetRatingTopInput, Object,
    FIELD(RatingType, "t"),
    FIELD(RatingPeriod, "r"),
    FIELD(EntityId, "u"),
    FIELD(Points, "p"),
    FIELD(Move, "m"),
    FIELD(Count, "c"),
    FIELD(WithStartPosition, "w"))

VANTREL_TYPE(GetRatingTopOutput, Object,
    FIELD(TopItems, "t"),
    FIELD(AdditionalItems, "d"),
    FIELD(StartPosition, "p"),
    FIELD(UserNotes, "u"),
    FIELD(UserAlliances, "x"),
    FIELD(AllianceNotes, "a"),
    FIELD(AllianceOwners, "o"))

void StoreRatings(RatingPeriod period, const Ref<RatingOutput>& output) {
    if (output) AppModel::Ratings().Update(period, *output);
}

// Passes no period, so RatingCmd files the received rows under AllTime.
FindAllianceRatingCmd::FindAllianceRatingCmd(int64_t allianceId, int32_t count)
    : RatingCmd("Rating.FindAlliance", MakeInput<FindAllianceRatingInput>([&](auto& input) {
                    input.AllianceId = allianceId;
                    input.Count = count;
                })) {}

FindAlliancesRatingCmd::FindAlliancesRatingCmd(const String& name, int32_t indexFrom, int32_t count,
                                               bool withShortNames)
    : RatingCmd("Rating.FindAlliances", MakeInput<FindAlliancesRatingInput>([&](auto& input) {
                    input.Name = name;
                    input.IndexFrom = indexFrom;
                    input.MaxCount = count;
                    input.WithShortNames = withShortNames;
                })) {}

// WithStartPosition isn't set here and keeps its default, true. OnOk() needs the start position to
// number the rows.
GetRatingTopCmd::GetRatingTopCmd(RatingType type, RatingPeriod period, int64_t entityId, int64_t points, int32_t move,
                                 int32_t count)
    : GameCmd("Rating.GetTop", MakeInput<GetRatingTopInput>([&](auto& input) {
                  input.RatingType = type;
                  input.RatingPeriod = period;
                  input.EntityId = entityId;
                  input.Points = points;
                  input.Move = move;
                  input.Count = count;
              })) {}

/// Stores the loaded page of the rating. Also stores the public data of the players and alliances in it, so that the
/// screen can show their names.
void GetRatingTopCmd::OnOk(const Ref<GetRatingTopOutput>& output) {
    if (!output) return;
    // The answer names neither its rating nor its period, so both are taken from the request.
    const auto& asked = *Request()->Dto;
    auto& ratings = AppModel::Ratings();
    ratings.Update(asked.RatingPeriod, asked.RatingType, New<RatingTop>(output->TopItems, output->StartPosition));
    // For ratings of alliances, the server also sends a second list, which contains the size of each alliance's
    // territory. Store it as a separate rating.
    if (output->AdditionalItems)
        ratings.Update(asked.RatingPeriod, RatingType::AlliancePureTerritory,
                       New<RatingTop>(output->AdditionalItems, output->StartPosition));
    AppModel::UserNotes().Update(output->UserNotes);
    AppModel::UserNotes().Update(output->AllianceOwners);
    AppModel::AllianceNotes().Update(output->UserAlliances);
    AppModel::AllianceNotes().Update(output->AllianceNotes);
}

// Returns true to skip the request. Checking AllTime is enough, because Update() stores all three
// periods together. Both conditions must hold: with ratings loaded at 12:00 and a battle at 11:55,
// a call at 12:08 is skipped, but one at 12:11 isn't. If the battle was at 12:03, the call at
// 12:08 loads them again.
bool GetUserRatingsCmd::OnStarting() {
    const auto known = AppModel::Ratings().GetUserRating(Request()->Dto, RatingPeriod::AllTime);
    return known && known->LastUpdateTime > _changed &&
           AppModel::ServerTime().UtcNow() - known->LastUpdateTime <= RatingManager::UserRatingUpdateTimeout;
}

// The answer doesn't say whose ratings it contains, so the player's id comes from the request.
void GetUserRatingsCmd::OnOk(const Ref<UserRatingsOutput>& output) {
    if (output) AppModel::Ratings().Update(Request()->Dto, *output);
}

}
