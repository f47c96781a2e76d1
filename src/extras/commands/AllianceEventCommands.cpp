/*
 * Loads pages of alliance events, alliances that seek a relation, and statistics about enemy
 * users. The two paged commands work in steps: the constructor fills `Dto`, Execute() hands it to
 * an inner command that carries the server's method name, and FindMissingNotes() turns the
 * alliance ids in the output into a request for alliance data that isn't cached. The statistics
 * command has no such follow-up: it takes its input from the current user, and OnOk() stores the
 * user notes it receives.
 */
#include "extras/commands/AllianceEventCommands.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceEventsStatistics.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/map/UserNoteManager.h"
#include "model/player/UserReadGuard.h"

namespace vantrel {

// The short keys are separate for each type: `f` is FinishDate here, but FirstAllianceId in
// AllianceEvent.
VANTREL_TYPE(AlliancesPublicEventInfo, Object,
    FIELD(RelationsType, "t"),
    FIELD(StartDate, "s"),
    FIELD(FinishDate, "f"),
    FIELD(Values, "v"),
    FIELD(FirstAllianceScores, "o"),
    FIELD(SecondAllianceScores, "d"),
    FIELD(SearchScores, "r"))

VANTREL_TYPE(AllianceEvent, Object,
    FIELD(FirstAllianceId, "f"),
    FIELD(SecondAllianceId, "s"),
    FIELD(PublicEventInfo, "e"),
    FIELD(IsFromAttackWindow, "a"))

VANTREL_TYPE(EventsFilter, Object,
    FIELD(EventType, "t"),
    FIELD(Active, "a"),
    FIELD(LastWeek, "w"))

VANTREL_TYPE(EventsPosition, Object,
    FIELD(EventType, "t"),
    FIELD(Active, "a"),
    FIELD(MinScores, "l"),
    FIELD(MaxScores, "h"))

VANTREL_TYPE(GetAllianceEventsInput, Object,
    FIELD(Order, "o"),
    FIELD(Filter, "f"),
    FIELD(Position, "p"),
    FIELD(Count, "c"))

VANTREL_TYPE(GetAllianceEventsOutput, Object,
    FIELD(Events, "e"),
    FIELD(PositionForward, "p"),
    FIELD(PositionBackward, "b"),
    FIELD(ContainsMoreItems, "m"),
    FIELD(NotInitialized, "n"))

VANTREL_TYPE(AllianceEventProposalSearchItem, Object,
    FIELD(AllianceId, "i"),
    FIELD(Proposal, "p"),
    FIELD(SearchKey, "k"))

VANTREL_TYPE(GetAllianceProposalsInput, Object,
    FIELD(AllianceId, "a"),
    FIELD(AllianceRating, "x"),
    FIELD(RatingMin, "l"),
    FIELD(RatingMax, "h"),
    FIELD(Count, "c"))

VANTREL_TYPE(GetAllianceProposalsOutput, Object,
    FIELD(Items, "i"),
    FIELD(MinValue, "l"),
    FIELD(MaxValue, "h"),
    FIELD(ContainsMoreForward, "f"),
    FIELD(ContainsMoreBack, "b"))

VANTREL_TYPE(EnemyUserStatistics, Object,
    FIELD(UserId, "u"),
    FIELD(AllianceId, "a"),
    FIELD(Points, "p"))

VANTREL_TYPE(EnemyAllianceItem, Object,
    FIELD(MemberIds, "u"),
    FIELD(UsersByStatsType, "s"))

VANTREL_TYPE(GetAllianceEnemyUserStatisticsInput, Object,
    FIELD(AllianceId, "i"),
    FIELD(KnownAllianceRevision, "r"))

VANTREL_TYPE(GetAllianceEnemyUserStatisticsOutput, Object,
    FIELD(EnemyUsers, "e"),
    FIELD(AllianceItems, "a"),
    FIELD(UserNotes, "n"))

namespace {

class GetEventsCmd : public GameCmd<GetEventsCmd, GetAllianceEventsInput, GetAllianceEventsOutput> {
public:
    explicit GetEventsCmd(const Ref<GetAllianceEventsInput>& input) : GameCmd("GetAllianceEvents", input) {}
};

class GetProposalsCmd : public GameCmd<GetProposalsCmd, GetAllianceProposalsInput, GetAllianceProposalsOutput> {
public:
    explicit GetProposalsCmd(const Ref<GetAllianceProposalsInput>& input)
        : GameCmd("Alliance.GetProposalSearchItems", input) {}
};

/// Creates a request for the public data of these alliances and of their leaders. Leaves out data that is already
/// cached. Returns null if nothing is missing.
Ref<GetNotesCmd> GetMissingAllianceNotes(const List<int64_t>& allianceIds) {
    return GetNotesCmd::ForUnknown(nullptr, allianceIds);
}
}

/// Creates the request for one page of the list of wars and other events between alliances. The page starts at
/// `position`, or at the beginning of the list if `position` is null.
GetAllianceEventsCmd::GetAllianceEventsCmd(AllianceEventsOrder order, int32_t count, const Ref<EventsFilter>& filter,
                                           const Ref<EventsPosition>& position)
    : NotesLoadingCmd("GetAllianceEventsCmd") {
    Dto = MakeInput<GetAllianceEventsInput>([&](auto& input) {
        input.Order = order;
        input.Count = count;
        input.Filter = filter;
        input.Position = position;
    });
}

void GetAllianceEventsCmd::Execute() {
    Begin();
    Run(New<GetEventsCmd>(Dto));
}

// Collects the ids of both sides of the events, first sides before second sides. For the events 1
// against 2 and 1 against 3 the list is 1, 1, 2, 3: duplicates aren't removed here. Without a list
// of events the result is null, the same as when no data is missing.
Ref<GetNotesCmd> GetAllianceEventsCmd::FindMissingNotes(const GetAllianceEventsOutput& output) const {
    if (!output.Events) return nullptr;
    auto ids = output.Events.Select(&AllianceEvent::FirstAllianceId);
    ids.AddRange(output.Events.Select(&AllianceEvent::SecondAllianceId));
    return GetMissingAllianceNotes(ids);
}

// Leaves RatingMin and RatingMax at 0, because this search starts from the alliance's own rating.
GetAllianceProposalsCmd::GetAllianceProposalsCmd(int64_t allianceId, double allianceRating, int32_t count)
    : NotesLoadingCmd("GetAllianceProposalsCmd") {
    Dto = MakeInput<GetAllianceProposalsInput>([&](auto& input) {
        input.AllianceId = allianceId;
        input.AllianceRating = allianceRating;
        input.Count = count;
    });
}

// The maximum comes before the minimum. The type of the second argument selects the constructor:
// an int64_t selects this one, a double the other. With the id 7 and the rating 1500 both passed
// as int64_t, the input would get RatingMax 7 and RatingMin 1500.
GetAllianceProposalsCmd::GetAllianceProposalsCmd(int64_t maxRating, int64_t minRating, int32_t count)
    : NotesLoadingCmd("GetAllianceProposalsCmd") {
    Dto = MakeInput<GetAllianceProposalsInput>([&](auto& input) {
        input.RatingMax = maxRating;
        input.RatingMin = minRating;
        input.Count = count;
    });
}

void GetAllianceProposalsCmd::Execute() {
    Begin();
    Run(New<GetProposalsCmd>(Dto));
}

Ref<GetNotesCmd> GetAllianceProposalsCmd::FindMissingNotes(const GetAllianceProposalsOutput& output) const {
    return output.Items ? GetMissingAllianceNotes(output.Items.Select(&AllianceEventProposalSearchItem::AllianceId))
                        : nullptr;
}

// Reads the alliance's id and revision when the command is created, not when it is sent. An object
// that is kept for later would still carry the old values.
GetAllianceEnemyUserStatisticsCmd::GetAllianceEnemyUserStatisticsCmd()
    : GameCmd("Alliance.GetEnemyUserStatistics", MakeInput<GetAllianceEnemyUserStatisticsInput>([&](auto& input) {
                  const auto user = AppModel::ReadUser();
                  input.AllianceId = user.Alliance().Id();
                  input.KnownAllianceRevision = user.Alliance().Revision();
              })) {
    // This can't move into the initializer above, because Request() belongs to the base class,
    // which must be constructed first.
    Request()->SetSegment(AppModel::ReadUser().Alliance().SegmentId());
}

// Stores only the user notes in the shared manager. EnemyUsers and AllianceItems stay in the
// output. A null output changes nothing.
void GetAllianceEnemyUserStatisticsCmd::OnOk(const Ref<GetAllianceEnemyUserStatisticsOutput>& output) {
    if (output) AppModel::UserNotes().Update(output->UserNotes);
}

}
