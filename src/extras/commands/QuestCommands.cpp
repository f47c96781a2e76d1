/*
 * Connects quest and rating requests with the client's state, and registers the fields of their
 * data types. Opening a quest window changes the quest state at once and records how to undo that.
 * The two prize commands share the cache in AppModel::Ratings(): OnStarting looks there first and
 * can end the command without a request, while OnOk puts the server's answer there through
 * StorePrizes. The remaining constructors only fill in the inputs of their requests.
 */
#include "extras/commands/QuestCommands.h"

#include <cstdint>
#include <optional>

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/player/UndoStep.h"
#include "model/player/UserPrize.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/RatingManager.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

static constinit Logger Log("QuestCommands");

VANTREL_TYPE(GlobalMissionUiData, Object,
    FIELD(ObjectName, "n"),
    FIELD(ObjectDescription, "d"),
    FIELD(ObjectPictureUrl, "u"))

/// Stores that the player has opened the window of a quest, and when. The change is undone if the server refuses it.
void ProcessQuestWindowOpeningCmd::PreEdit(UserEditGuard& user, const int32_t& questId) {
    const auto state = user.Quests().GetStateByQuestId(questId);
    // An unknown quest leaves the player's state as it is, and no undo step is added.
    if (!state) return;
    // The guard is a parameter and not a capture because the undo step runs later, with the guard
    // it is given then. This way the same lambda also serves for the direct call below.
    const auto notifyChanged = [](UserEditGuard& user) { user.Quests().StatesChanged.Enqueue(); };
    AddUndo(notifyChanged);  // undo steps run in reverse order, so this runs after the state was restored
    AddUndo(Change(*state, &QuestState::IsWindowOpened, true));
    // This step is added last, so it is undone first: the time is restored, then IsWindowOpened,
    // and then the notification is sent.
    AddUndo(Change(*state, &QuestState::TimeWindowOpened, AppModel::ServerTime().UtcNow()));
    notifyChanged(user);
}

// The short field names belong to one type only. RatingPeriod is "p" here but "r" in
// FindUserRatingInput, so don't copy them from one input to another.
VANTREL_TYPE(GetRatingInput, Object,
    FIELD(RatingPeriod, "p"),
    FIELD(Count, "c"))

VANTREL_TYPE(FindUserRatingInput, Object,
    FIELD(RatingPeriod, "r"),
    FIELD(UserId, "u"),
    FIELD(Count, "c"))

VANTREL_TYPE(GetFriendRatingInput, Object,
    FIELD(RatingPeriod, "p"),
    FIELD(FriendUserIds, "f"))

VANTREL_TYPE(GetLeagueRatingInput, Object,
    FIELD(PrototypeId, "i"),
    FIELD(League, "l"),
    FIELD(Count, "c"))

VANTREL_TYPE(RatingPrizes, Object,
    FIELD(RatingType, "t"),
    FIELD(Prizes, "p"))

FindUserRatingCmd::FindUserRatingCmd(int64_t userId, int32_t count, RatingPeriod period)
    : RatingCmd("Rating.FindUser", MakeInput<FindUserRatingInput>([&](auto& input) {
                    input.RatingPeriod = period;
                    input.UserId = userId;
                    input.Count = count;
                }),
                period) {}

// The period is passed twice, inside the input and as a separate argument of RatingCmd, which also
// accepts inputs without a period. Both values must be the same.
GetFriendRatingCmd::GetFriendRatingCmd(RatingPeriod period, const List<int64_t>& friendUserIds)
    : RatingCmd("Rating.GetFriendRating", MakeInput<GetFriendRatingInput>([&](auto& input) {
                    input.RatingPeriod = period;
                    input.FriendUserIds = friendUserIds;
                }),
                period) {}

/// Stores the prizes of a rating in the cache. Returns false if the server has sent none.
static bool StorePrizes(RatingType type, const Ref<RatingPrizes>& prizes) {
    if (prizes && prizes->Prizes) {
        // The prizes are stored under the type that the caller passes, which isn't compared with
        // the type in the answer.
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
    // The caller finds the cached prizes in the same place as an answer from the server.
    Response()->Dto = output;
    return true;
}

// The result is ignored. If the server sent no prizes, the cache stays unchanged, so the next
// command for this type sends a request again.
void GetRatingPrizesCmd::OnOk(const Ref<RatingPrizes>& output) { StorePrizes(Request()->Dto, output); }

bool GetRatingsPrizesCmd::OnStarting() {
    // A single missing type is enough for a request, which then asks for the whole list. With
    // three types of which two are cached, all three are loaded again.
    return Request()->Dto.All([](RatingType type) { return static_cast<bool>(AppModel::Ratings().GetPrizes(type)); });
}

void GetRatingsPrizesCmd::OnOk(const List<Ref<RatingPrizes>>& output) {
    if (!output) return;
    // Each entry names its own rating, so the order of the answer doesn't have to match the
    // request. The loop ends at the first entry without prizes, and the entries stored before it
    // stay in the cache.
    for (const auto& prizes : output)
        if (!StorePrizes(prizes->RatingType, prizes)) return;
}

VANTREL_TYPE(GlobalEventInfo, Object,
    FIELD(GlobalEventId, "e"),
    FIELD(PrototypeIds, "p"))

VANTREL_TYPE(GetLastCvCInfoInput, Object, FIELD(AllianceId, "a"))

VANTREL_TYPE(GetLastCvCInfoOutput, Object,
    FIELD(GlobalEvent, "e"),
    FIELD(AllianceLeague, "l"))

GetAllianceInTournamentRatingCmd::GetAllianceInTournamentRatingCmd(int32_t prototypeId, int64_t allianceId)
    : TournamentsRatingsCmd("Rating.GetAllianceInTournamentRating",
                            MakeInput<TournamentsRatingsInput>([&](auto& input) {
                                input.PrototypeId = prototypeId;
                                input.AllianceId = static_cast<int32_t>(allianceId);
                            })) {}

// Without an id, AllianceId stays an empty optional and doesn't become 0.
GetLastCvCInfoCmd::GetLastCvCInfoCmd(std::optional<int64_t> allianceId)
    : GameCmd("Tournament.GetLastCvCInfo",
              MakeInput<GetLastCvCInfoInput>([&](auto& input) { input.AllianceId = allianceId; })) {}

}
