#pragma once

#include <cstdint>

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"
#include "model/quests/RunningRequest.h"

namespace vantrel {

class Quest;
class QuestCompletion;
class QuestState;
class RewardUndoState;
class UserPrize;
enum class QuestCategoryId : int32_t;
enum class QuestCompletionByClientCode : int32_t;

/// The quests that are open for the player, and what the client knows of quests.
class QuestWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> StatesChanged{"QuestWrapper.QuestStatesChanged"};
    const UserEvent<> DiscountStatesChanged{"QuestWrapper.DiscountStatesChanged"};
    const UserEvent<> DailyQuestsChanged{"QuestWrapper.DailyQuestsChanged"};
    const UserEvent<Ref<QuestState>> QuestStateChanged{"QuestWrapper.QuestStateChanged"};

    /// As all players get it; null when it isn't known.
    Ref<const Quest> GetQuestById(int32_t questId) const { return _quests.GetValueOrDefault(questId); }
    /// Never absent.
    List<Ref<QuestState>> OpenedStates() const;
    /// Null when it isn't open.
    Ref<QuestState> GetStateByQuestId(int32_t questId) const;
    /// By weight, without those that end at some time.
    List<Ref<QuestState>> GetQuests(QuestCategoryId category, bool needCompletedState) const;
    /// For the server, which sends the others.
    List<int32_t> GetKnownQuestsIds() const;

    /// The server ends quests: what it ended before its conditions were met has failed.
    bool IsCompleted(const QuestState& state) const;
    bool IsFailed(const QuestState& state) const;
    bool IsCompletionsCompleted(const QuestState& state) const;

    /// What the player gets for a quest, with his choices if they are complete; null for nothing.
    static Ref<const UserPrize> GetBonuses(const Quest& quest, const QuestState& state,
                                           const List<int32_t>& selectedIds);
    /// Only what was chosen.
    static Ref<UserPrize> GetSelectedBonuses(const QuestState& state, const List<int32_t>& selectedIds);

    bool HasCompletedAchievement(int32_t typeId) const;
    /// No more quests of the day until the player claims some.
    bool IsClosedDailyLimitReached() const;
    /// Whether the player can get new daily quests later today, and when.
    bool ShouldScheduleQuestNotification() const;
    DateTime GetTimeForQuestNotification() const;

protected:
    void SetUp() override;

    Dictionary<int32_t, Ref<const Quest>> _quests = Dictionary<int32_t, Ref<const Quest>>::New();
    List<int32_t> _removedStates = List<int32_t>::New();  // open on the server, of no use here
    List<int64_t> _readQuestsIds = List<int64_t>::New();  // the server hasn't been told yet
};

class QuestWrapper : public QuestWrapperReadOnly {
public:
    using QuestWrapperReadOnly::QuestWrapperReadOnly;

    /// Adds quests that the server sent, or replaces them; an absent list changes nothing.
    void Update(const List<Ref<const Quest>>& quests);
    /// A refresh brought the open quests.
    void OnStatesReplaced();

    /// One that is open already throws.
    void AddState(const Ref<QuestState>& state);
    void RemoveState(const QuestState& state);

    // Give a quest's reward, as far as the client can, and take it back.
    Ref<RewardUndoState> AddReward(const Quest& quest, const QuestState& state, const List<int32_t>& selectedIds);
    void RemoveReward(const RewardUndoState& rewardState, const Quest& quest, const QuestState& state,
                      const List<int32_t>& selectedIds);

    void MarkQuestAsRead(int64_t questId);
    // What the server hasn't been told yet: taken out for a request, given back when that failed, and laid over a state
    // that just came. Absent when that is nothing.
    List<int64_t> PurgeReadQuests();
    void UndoPurgeReadQuests(const List<int64_t>& ids);
    void ApplyReadQuests();

    /// The player did something that quests wait for: asks the server to look at the first condition for which `test`
    /// is true. It is given all that are open, and may count in them.
    void TryCompleteQuestCompletions(const Func<bool(QuestCompletion&)>& test);

    /// Asks for new quests of the day, and to end those whose time is over or whose goal is reached.
    void Refresh() override;

private:
    void RefreshDailyQuests();
    void RefreshDynamicMineQuests();
    void RefreshQuestsWithDeadline();
    void TryCompleteOrvandiIdQuest();
    /// Not too often, for the server may see it differently.
    static void TryComplete(const Ref<RunningRequest>& request, const Ref<QuestState>& state,
                            QuestCompletionByClientCode code);
    void SetUp() override;
    void UpdateGlobalEvents();

    const Ref<RunningRequest> _dailyRefresh = New<RunningRequest>();
    const Ref<RunningRequest> _dynamicMines = New<RunningRequest>();
    const Ref<RunningRequest> _deadlines = New<RunningRequest>();
    const Ref<RunningRequest> _orvandiId = New<RunningRequest>();
};

}
