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

/// The packs of quests for a day, a week and a month.
class PeriodicQuestWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    bool HasPeriodicQuests() const;
    /// Null when there is none.
    Ref<UserPeriodicQuestGroupData> GetGroupData(PeriodicQuestGroupId groupId) const;
    Ref<UserPeriodicQuestData> PeriodicData() const;
    /// When the first pack is over, and which one that is. Absent without packs.
    std::optional<DateTime> GetFirstSpecialGroupDeadline(std::optional<PeriodicQuestGroupId>& groupId) const;
    /// The time of a pack is over, or the player has reached the level for the first ones.
    bool IsRefreshDue() const;
    /// Closed ones that the client still knows; absent without packs.
    List<int32_t> GetKnownQuestIds() const;

    /// The quests of a pack, open or closed, without the one for the pack itself.
    List<Ref<QuestState>> GetAllPeriodicQuestStates(PeriodicQuestGroupId groupId) const;
    int32_t GetPeriodicQuestStatesCount(PeriodicQuestGroupId groupId,
                                        const Func<bool(const Ref<QuestState>&)>& filter = {}) const;
    /// Those that wait to be closed.
    int32_t GetCompletedQuestsCount(PeriodicQuestGroupId groupId) const;
    int32_t GetAllGroupsCompletedQuestsCount() const;
    /// Null when the state isn't in the pack.
    std::optional<StatePeriodicQuestId> GetStatePeriodicQuestId(const Ref<QuestState>& questState,
                                                                const Ref<UserPeriodicQuestGroupData>& groupData) const;

    // A pack that isn't there isn't closed.
    bool IsQuestsGroupClosed(PeriodicQuestGroupId groupId) const { return IsQuestsGroupClosed(GetGroupData(groupId)); }
    static bool IsQuestsGroupClosed(const Ref<UserPeriodicQuestGroupData>& groupData);
    bool IsAllGroupQuestsClosed() const;
    std::optional<PeriodicQuestGroupId> GetFirstUnclosedGroup() const;

    /// The quest for the pack itself, open or closed; null without one.
    Ref<QuestState> GetPerformPackQuestState(PeriodicQuestGroupId groupId) const;
    bool IsPerformPackExistsAndComplete(PeriodicQuestGroupId groupId) const;

    // What the quest's filter asks for first; absent when it doesn't.
    static std::optional<int32_t> GetRequiredTechnologyTypeId(const QuestCompletionPeriodic& completion);
    static std::optional<int32_t> GetRequiredTroopTypeId(const QuestCompletionPeriodic& completion);
    static std::optional<int32_t> GetRequiredAllianceHelpTypeId(const QuestCompletionPeriodic& completion);
    static std::optional<int32_t> GetRequiredTargetTypeId(const QuestCompletionPeriodic& completion);
    static std::optional<int32_t> GetRequiredResourceTypeId(const QuestCompletionPeriodic& completion);
    static List<int32_t> GetRequiredResourceTypeIds(const QuestCompletionPeriodic& completion);
    static std::optional<int32_t> GetRequiredQuestCategoryId(const QuestCompletionPeriodic& completion);
    static std::optional<int32_t> GetRequiredQuestGroupId(const QuestCompletionPeriodic& completion);

protected:
    /// Of the pack that the state belongs to; null when it isn't in one.
    Ref<UserPeriodicQuestStateData> FindEntry(const QuestState& state) const;
};

class PeriodicQuestWrapper : public PeriodicQuestWrapperReadOnly {
public:
    using PeriodicQuestWrapperReadOnly::PeriodicQuestWrapperReadOnly;

    /// Asks for packs when there are to be new ones.
    void Refresh() override;

    /// The player closed a quest of a pack, which may count for the pack itself.
    void AddClosedState(const Ref<QuestState>& state, QuestCategoryId questCategoryId);
    void RemoveClosedState(const QuestState& state);

private:
    const Ref<QuietRequest> _refresh = New<QuietRequest>(TimeSpan(), QuietRequest::LongPause);
};

}
