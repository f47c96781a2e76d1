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

/// The daily, weekly and monthly quests. Each period has a group of quests, which the server replaces after the
/// group's deadline.
class PeriodicQuestWrapper : public FeatureWrapper {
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
    /// Returns the ids of closed quests whose definition (`Quest`) the client still has. The client sends these ids to
    /// the server, so that the server doesn't send these definitions again. Returns null if the player has no daily,
    /// weekly or monthly quests.
    List<int32_t> GetKnownQuestIds() const;

    /// Returns the open and closed quests of a group, except its `PerformPack` quest. See GetPerformPackQuestState().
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

    // IsQuestsGroupClosed() returns true if all quests of a group are closed, and false if the group doesn't exist.
    bool IsQuestsGroupClosed(PeriodicQuestGroupId groupId) const { return IsQuestsGroupClosed(GetGroupData(groupId)); }
    static bool IsQuestsGroupClosed(const Ref<UserPeriodicQuestGroupData>& groupData);
    bool IsAllGroupQuestsClosed() const;
    std::optional<PeriodicQuestGroupId> GetFirstUnclosedGroup() const;

    /// Returns the group's `PerformPack` quest, or null if the group has none. The player completes this quest by
    /// claiming the rewards of all other quests in the group.
    Ref<QuestState> GetPerformPackQuestState(PeriodicQuestGroupId groupId) const;
    bool IsPerformPackExistsAndComplete(PeriodicQuestGroupId groupId) const;

    // A quest's filter can require certain types of troops, targets, resources and so on. The quest's text needs one of
    // them as an example. So the `GetRequired` functions return the first one, or an empty value if there is none.
    static std::optional<int32_t> GetRequiredTechnologyTypeId(const QuestCompletionPeriodic& completion);
    static std::optional<int32_t> GetRequiredTroopTypeId(const QuestCompletionPeriodic& completion);
    static std::optional<int32_t> GetRequiredAllianceHelpTypeId(const QuestCompletionPeriodic& completion);
    static std::optional<int32_t> GetRequiredTargetTypeId(const QuestCompletionPeriodic& completion);
    static std::optional<int32_t> GetRequiredResourceTypeId(const QuestCompletionPeriodic& completion);
    static List<int32_t> GetRequiredResourceTypeIds(const QuestCompletionPeriodic& completion);
    static std::optional<int32_t> GetRequiredQuestCategoryId(const QuestCompletionPeriodic& completion);
    static std::optional<int32_t> GetRequiredQuestGroupId(const QuestCompletionPeriodic& completion);

    /// Requests new daily, weekly or monthly quests from the server if IsRefreshDue() returns true.
    void Refresh() override;

    /// Marks a quest as closed after the player has claimed its reward. If the group has a `PerformPack` quest, which
    /// counts the closed quests, this quest gets a point.
    void AddClosedState(const Ref<QuestState>& state, QuestCategoryId questCategoryId);
    void RemoveClosedState(const QuestState& state);

private:
    /// Returns the quest's entry in its group, or null if it isn't in a group.
    Ref<UserPeriodicQuestStateData> FindEntry(const QuestState& state) const;

    const Ref<QuietRequest> _refresh = New<QuietRequest>(TimeSpan(), QuietRequest::LongPause);
};

}
