#pragma once

#include <cstdint>
#include <optional>

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/List.h"
#include "model/player/FeatureWrapper.h"
#include "net/QuietRequest.h"

namespace vantrel {

class QuestCompletionPeriodic;
class QuestState;
class UserPeriodicQuestData;
class UserPeriodicQuestGroupData;
class UserPeriodicQuestStateData;
enum class PeriodicQuestGroupId : int32_t;
enum class QuestCategoryId : int32_t;
enum class StatePeriodicQuestId : int32_t;

/// Reads the daily, weekly and monthly quests. Each period has a group of quests, which the server replaces after the
/// group's deadline.
class PeriodicQuestWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    bool HasPeriodicQuests() const;
    /// Returns the daily, weekly or monthly group of quests, or null if there is none.
    Ref<UserPeriodicQuestGroupData> GetGroupData(PeriodicQuestGroupId groupId) const;
    Ref<UserPeriodicQuestData> PeriodicData() const;
    /// Returns the earliest deadline of the daily, weekly and monthly groups. Sets `groupId` to the group with this
    /// deadline. Both are empty if there are no groups.
    std::optional<DateTime> GetFirstSpecialGroupDeadline(std::optional<PeriodicQuestGroupId>& groupId) const;
    /// Returns true if it is time to request new daily, weekly or monthly quests. This is the case after the deadline
    /// of a group, or if the player has no such quests yet but has reached the level for them.
    bool IsRefreshDue() const;
    /// Returns the ids of closed quests whose definition (`Quest`) the client still has. The server doesn't send these
    /// definitions again. Returns null if the player has no daily, weekly or monthly quests.
    List<int32_t> GetKnownQuestIds() const;

    /// Returns the open and closed quests of a group. Leaves out the group's additional quest, which asks the player to
    /// close all others.
    List<Ref<QuestState>> GetAllPeriodicQuestStates(PeriodicQuestGroupId groupId) const;
    int32_t GetPeriodicQuestStatesCount(PeriodicQuestGroupId groupId,
                                        const Func<bool(const Ref<QuestState>&)>& filter = {}) const;
    /// Returns the number of completed quests whose reward wasn't claimed yet.
    int32_t GetCompletedQuestsCount(PeriodicQuestGroupId groupId) const;
    int32_t GetAllGroupsCompletedQuestsCount() const;
    /// Returns whether a quest of this group is new, active, completed or closed. Returns an empty value if the quest
    /// isn't in the group.
    std::optional<StatePeriodicQuestId> GetStatePeriodicQuestId(const Ref<QuestState>& questState,
                                                                const Ref<UserPeriodicQuestGroupData>& groupData) const;

    // These functions return true if all quests of a group are closed, and false if the group doesn't exist.
    bool IsQuestsGroupClosed(PeriodicQuestGroupId groupId) const { return IsQuestsGroupClosed(GetGroupData(groupId)); }
    static bool IsQuestsGroupClosed(const Ref<UserPeriodicQuestGroupData>& groupData);
    bool IsAllGroupQuestsClosed() const;
    std::optional<PeriodicQuestGroupId> GetFirstUnclosedGroup() const;

    /// Returns the additional quest of a group, which asks the player to close all others. This quest can itself be
    /// open or closed. Returns null if the group has none.
    Ref<QuestState> GetPerformPackQuestState(PeriodicQuestGroupId groupId) const;
    bool IsPerformPackExistsAndComplete(PeriodicQuestGroupId groupId) const;

    // A quest's filter can require certain types of troops, targets, resources and so on. These functions return the
    // first one of their kind, or an empty value if there is none.
    static std::optional<int32_t> GetRequiredTechnologyTypeId(const QuestCompletionPeriodic& completion);
    static std::optional<int32_t> GetRequiredTroopTypeId(const QuestCompletionPeriodic& completion);
    static std::optional<int32_t> GetRequiredAllianceHelpTypeId(const QuestCompletionPeriodic& completion);
    static std::optional<int32_t> GetRequiredTargetTypeId(const QuestCompletionPeriodic& completion);
    static std::optional<int32_t> GetRequiredResourceTypeId(const QuestCompletionPeriodic& completion);
    static List<int32_t> GetRequiredResourceTypeIds(const QuestCompletionPeriodic& completion);
    static std::optional<int32_t> GetRequiredQuestCategoryId(const QuestCompletionPeriodic& completion);
    static std::optional<int32_t> GetRequiredQuestGroupId(const QuestCompletionPeriodic& completion);

protected:
    /// Returns the quest's entry in its group, or null if it isn't in a group.
    Ref<UserPeriodicQuestStateData> FindEntry(const QuestState& state) const;
};

class PeriodicQuestWrapper : public PeriodicQuestWrapperReadOnly {
public:
    using PeriodicQuestWrapperReadOnly::PeriodicQuestWrapperReadOnly;

    /// Requests new daily, weekly or monthly quests from the server if IsRefreshDue() returns true.
    void Refresh() override;

    /// Marks a quest as closed in its group. This also counts for the group's additional quest, which asks the player
    /// to close all others.
    void AddClosedState(const Ref<QuestState>& state, QuestCategoryId questCategoryId);
    void RemoveClosedState(const QuestState& state);

private:
    const Ref<QuietRequest> _refresh = New<QuietRequest>(TimeSpan(), QuietRequest::LongPause);
};

}
