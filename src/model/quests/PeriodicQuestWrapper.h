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

/// Reads the daily, weekly and monthly quests. Each period has a group of quests.
class PeriodicQuestWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    bool HasPeriodicQuests() const;
    /// Returns the daily, weekly or monthly group of quests, or null if there is none.
    Ref<UserPeriodicQuestGroupData> GetGroupData(PeriodicQuestGroupId groupId) const;
    Ref<UserPeriodicQuestData> PeriodicData() const;
    /// Returns when the first group ends and sets `groupId` to this group. Returns an empty value if there are no
    /// groups.
    std::optional<DateTime> GetFirstSpecialGroupDeadline(std::optional<PeriodicQuestGroupId>& groupId) const;
    /// Returns true if a group has ended, or if the player has reached the level for periodic quests and has none yet.
    bool IsRefreshDue() const;
    /// Returns the ids of closed quests that the client still knows. Returns null if there is no data.
    List<int32_t> GetKnownQuestIds() const;

    /// Returns the open and closed quests of a group. Doesn't include the additional quest for completing the whole
    /// group.
    List<Ref<QuestState>> GetAllPeriodicQuestStates(PeriodicQuestGroupId groupId) const;
    int32_t GetPeriodicQuestStatesCount(PeriodicQuestGroupId groupId,
                                        const Func<bool(const Ref<QuestState>&)>& filter = {}) const;
    /// Returns the number of completed quests whose reward wasn't claimed yet.
    int32_t GetCompletedQuestsCount(PeriodicQuestGroupId groupId) const;
    int32_t GetAllGroupsCompletedQuestsCount() const;
    /// Returns the state of a quest in its group, or an empty value if the quest isn't in the group.
    std::optional<StatePeriodicQuestId> GetStatePeriodicQuestId(const Ref<QuestState>& questState,
                                                                const Ref<UserPeriodicQuestGroupData>& groupData) const;

    // These functions return true if all quests of a group are closed, and false if the group doesn't exist.
    bool IsQuestsGroupClosed(PeriodicQuestGroupId groupId) const { return IsQuestsGroupClosed(GetGroupData(groupId)); }
    static bool IsQuestsGroupClosed(const Ref<UserPeriodicQuestGroupData>& groupData);
    bool IsAllGroupQuestsClosed() const;
    std::optional<PeriodicQuestGroupId> GetFirstUnclosedGroup() const;

    /// Returns the additional quest for completing the whole group. It can be open or closed. Returns null if there is
    /// none.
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

    /// Requests new daily, weekly or monthly quests if the time of a group is over.
    void Refresh() override;

    /// Marks a quest of a group as closed. This may complete the additional quest for the whole group.
    void AddClosedState(const Ref<QuestState>& state, QuestCategoryId questCategoryId);
    void RemoveClosedState(const QuestState& state);

private:
    const Ref<QuietRequest> _refresh = New<QuietRequest>(TimeSpan(), QuietRequest::LongPause);
};

}
