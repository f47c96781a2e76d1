#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Enum.h"
#include "model/alliance/KnownAllianceData.h"
#include "model/alliance/NotesLoadingCmd.h"

/// \file
/// Commands that load the public data of wars and other events between alliances.

namespace vantrel {

class EventStatisticsValue;
class UserNote;

VANTREL_ENUM(AllianceEventsOrder, int32_t, View = 0, Desc = 1, Asc = 2)

class AlliancesPublicEventInfo : public Object {
    VANTREL_OBJECT(AlliancesPublicEventInfo)
    KnownAllianceType RelationsType{};
    DateTime StartDate;
    std::optional<DateTime> FinishDate;
    List<Ref<EventStatisticsValue>> Values;
    double FirstAllianceScores = 0;
    double SecondAllianceScores = 0;
    int64_t SearchScores = 0;  // the sort key of events
};

class AllianceEvent : public Object {
    VANTREL_OBJECT(AllianceEvent)
    int64_t FirstAllianceId = 0;
    int64_t SecondAllianceId = 0;
    Ref<AlliancesPublicEventInfo> PublicEventInfo;
    bool IsFromAttackWindow = false;
};

class EventsFilter : public Object {
    VANTREL_OBJECT(EventsFilter)
    std::optional<KnownAllianceType> EventType;
    std::optional<bool> Active;
    std::optional<bool> LastWeek;

    /// Returns true if an event of this type matches the filter. Doesn't check `LastWeek`, because the function doesn't
    /// get the date of the event.
    bool ConditionFit(KnownAllianceType eventType, bool active) const {
        return EventType.value_or(eventType) == eventType && Active.value_or(active) == active;
    }
};

/// The position in the list of events at which the next page starts.
class EventsPosition : public Object {
    VANTREL_OBJECT(EventsPosition)
    std::optional<KnownAllianceType> EventType;
    std::optional<bool> Active;
    int64_t MinScores = 0;
    int64_t MaxScores = 0;
};

class GetAllianceEventsInput : public Object {
    VANTREL_OBJECT(GetAllianceEventsInput)
    AllianceEventsOrder Order{};
    Ref<EventsFilter> Filter;
    Ref<EventsPosition> Position;
    int32_t Count = 0;
};

class GetAllianceEventsOutput : public Object {
    VANTREL_OBJECT(GetAllianceEventsOutput)
    List<Ref<AllianceEvent>> Events;
    Ref<EventsPosition> PositionForward;
    Ref<EventsPosition> PositionBackward;
    bool ContainsMoreItems = false;
    std::optional<bool> NotInitialized;
};

class GetAllianceEventsCmd
    : public NotesLoadingCmd<GetAllianceEventsCmd, GetAllianceEventsInput, GetAllianceEventsOutput> {
public:
    GetAllianceEventsCmd(AllianceEventsOrder order, int32_t count, const Ref<EventsFilter>& filter,
                         const Ref<EventsPosition>& position);
    void Execute() override;

protected:
    Ref<GetNotesCmd> FindMissingNotes(const GetAllianceEventsOutput& output) const override;
};

/// An alliance that is looking for another alliance for a relation, such as a war.
class AllianceEventProposalSearchItem : public Object {
    VANTREL_OBJECT(AllianceEventProposalSearchItem)
    int64_t AllianceId = 0;
    Ref<KnownAllianceProposal> Proposal;
    int64_t SearchKey = 0;
};

class GetAllianceProposalsInput : public Object {
    VANTREL_OBJECT(GetAllianceProposalsInput)
    int64_t AllianceId = 0;
    double AllianceRating = 0;
    int64_t RatingMin = 0;
    int64_t RatingMax = 0;
    int32_t Count = 0;
};

class GetAllianceProposalsOutput : public Object {
    VANTREL_OBJECT(GetAllianceProposalsOutput)
    List<Ref<AllianceEventProposalSearchItem>> Items;
    int64_t MinValue = 0;  // the lowest search key on this page
    int64_t MaxValue = 0;
    bool ContainsMoreForward = false;
    bool ContainsMoreBack = false;
};

class GetAllianceProposalsCmd
    : public NotesLoadingCmd<GetAllianceProposalsCmd, GetAllianceProposalsInput, GetAllianceProposalsOutput> {
public:
    /// Loads alliances that are looking for a relation, such as a war. The first constructor finds alliances whose
    /// rating is similar to `allianceRating`. The second constructor finds alliances between two ratings.
    GetAllianceProposalsCmd(int64_t allianceId, double allianceRating, int32_t count);
    GetAllianceProposalsCmd(int64_t maxRating, int64_t minRating, int32_t count);
    void Execute() override;

protected:
    Ref<GetNotesCmd> FindMissingNotes(const GetAllianceProposalsOutput& output) const override;
};

class EnemyUserStatistics : public Object {
    VANTREL_OBJECT(EnemyUserStatistics)
    int64_t UserId = 0;
    int64_t AllianceId = 0;
    double Points = 0;
};

class EnemyAllianceItem : public Object {
    VANTREL_OBJECT(EnemyAllianceItem)
    List<int64_t> MemberIds;
    Dictionary<int32_t, Dictionary<int64_t, double>> UsersByStatsType;  // by `WarStatisticsType`, then by user id
};

class GetAllianceEnemyUserStatisticsInput : public Object {
    VANTREL_OBJECT(GetAllianceEnemyUserStatisticsInput)
    int64_t AllianceId = 0;
    int64_t KnownAllianceRevision = 0;
};

class GetAllianceEnemyUserStatisticsOutput : public Object {
    VANTREL_OBJECT(GetAllianceEnemyUserStatisticsOutput)
    Dictionary<int64_t, Ref<EnemyUserStatistics>> EnemyUsers;
    Dictionary<int64_t, Ref<EnemyAllianceItem>> AllianceItems;
    List<Ref<UserNote>> UserNotes;
};

/// Loads statistics about what members of hostile alliances have done to the player's alliance.
class GetAllianceEnemyUserStatisticsCmd
    : public GameCmd<GetAllianceEnemyUserStatisticsCmd, GetAllianceEnemyUserStatisticsInput,
                     GetAllianceEnemyUserStatisticsOutput> {
public:
    GetAllianceEnemyUserStatisticsCmd();

protected:
    void OnOk(const Ref<GetAllianceEnemyUserStatisticsOutput>& output) override;
};

}
