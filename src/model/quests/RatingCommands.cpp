#include "model/quests/RatingCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserPrize.h"
#include "model/quests/RatingManager.h"
#include "model/quests/RatingWinners.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

static constinit Logger Log("RatingCommands");

VANTREL_TYPE(GetRatingInput, Object, nullptr,
    FIELD(RatingPeriod, "p"),
    FIELD(Count, "c"))

VANTREL_TYPE(FindUserRatingInput, Object, nullptr,
    FIELD(RatingPeriod, "r"),
    FIELD(UserId, "u"),
    FIELD(Count, "c"))

VANTREL_TYPE(FindAllianceRatingInput, Object, nullptr,
    FIELD(AllianceId, "a"),
    FIELD(Count, "c"))

VANTREL_TYPE(FindAlliancesRatingInput, Object, nullptr,
    FIELD(Name, "n"),
    FIELD(IndexFrom, "f"),
    FIELD(MaxCount, "c"),
    FIELD(WithShortNames, "s"))

VANTREL_TYPE(GetFriendRatingInput, Object, nullptr,
    FIELD(RatingPeriod, "p"),
    FIELD(FriendUserIds, "f"))

VANTREL_TYPE(GetLeagueRatingInput, Object, nullptr,
    FIELD(PrototypeId, "i"),
    FIELD(League, "l"),
    FIELD(Count, "c"))

VANTREL_TYPE(GetRatingTopInput, Object, nullptr,
    FIELD(RatingType, "t"),
    FIELD(RatingPeriod, "r"),
    FIELD(EntityId, "u"),
    FIELD(Points, "p"),
    FIELD(Move, "m"),
    FIELD(Count, "c"),
    FIELD(WithStartPosition, "w"))

VANTREL_TYPE(GetRatingTopOutput, Object, nullptr,
    FIELD(TopItems, "t"),
    FIELD(AdditionalItems, "d"),
    FIELD(StartPosition, "p"),
    FIELD(UserNotes, "u"),
    FIELD(UserAlliances, "x"),
    FIELD(AllianceNotes, "a"),
    FIELD(AllianceOwners, "o"))

VANTREL_TYPE(RatingPrizes, Object, nullptr,
    FIELD(RatingType, "t"),
    FIELD(Prizes, "p"))

void StoreRatings(RatingPeriod period, const Ref<RatingOutput>& output) {
    if (output) AppModel::Ratings().Update(period, *output);
}

FindUserRatingCmd::FindUserRatingCmd(int64_t userId, int32_t count, RatingPeriod period)
    : RatingCmd("Rating.FindUser", MakeInput<FindUserRatingInput>([&](auto& input) {
                    input.RatingPeriod = period;
                    input.UserId = userId;
                    input.Count = count;
                }),
                period) {}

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

GetFriendRatingCmd::GetFriendRatingCmd(RatingPeriod period, const List<int64_t>& friendUserIds)
    : RatingCmd("Rating.GetFriendRating", MakeInput<GetFriendRatingInput>([&](auto& input) {
                    input.RatingPeriod = period;
                    input.FriendUserIds = friendUserIds;
                }),
                period) {}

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

bool GetUserRatingsCmd::OnStarting() {
    const auto known = AppModel::Ratings().GetUserRating(Request()->Dto, RatingPeriod::AllTime);
    return known && known->LastUpdateTime > _changed &&
           AppModel::ServerTime().UtcNow() - known->LastUpdateTime <= RatingManager::UserRatingUpdateTimeout;
}

void GetUserRatingsCmd::OnOk(const Ref<UserRatingsOutput>& output) {
    if (output) AppModel::Ratings().Update(Request()->Dto, *output);
}

/// Stores the prizes of a rating in the cache. Returns false if the server has sent none.
static bool StorePrizes(RatingType type, const Ref<RatingPrizes>& prizes) {
    if (prizes && prizes->Prizes) {
        AppModel::Ratings().UpdatePrizes(type, prizes->Prizes);
        return true;
    }
    Log.ErrorFormat("Server not returned prizes for rating [RatingType: {0}]", type);
    return false;
}

/// Uses the cached prizes as the output if there are any. Then returns true, which ends the command successfully
/// without a request.
bool GetRatingPrizesCmd::OnStarting() {
    const auto knownPrizes = AppModel::Ratings().GetPrizes(Request()->Dto);
    if (!knownPrizes) return false;
    const auto output = New<RatingPrizes>();
    output->RatingType = Request()->Dto;
    output->Prizes = knownPrizes;
    Response()->Dto = output;
    return true;
}

void GetRatingPrizesCmd::OnOk(const Ref<RatingPrizes>& output) { StorePrizes(Request()->Dto, output); }

bool GetRatingsPrizesCmd::OnStarting() {
    return Request()->Dto.All([](RatingType type) { return static_cast<bool>(AppModel::Ratings().GetPrizes(type)); });
}

void GetRatingsPrizesCmd::OnOk(const List<Ref<RatingPrizes>>& output) {
    if (!output) return;
    for (const auto& prizes : output)
        if (!StorePrizes(prizes->RatingType, prizes)) return;
}

}
