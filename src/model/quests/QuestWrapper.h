#pragma once

#include <cstdint>
#include <optional>

#include "base/Action.h"
#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "core/UserEvent.h"
#include "model/player/FeatureWrapper.h"
#include "net/QuietRequest.h"

namespace vantrel {

class Quest;
class QuestCompletion;
class QuestCompletionByBuilding;
class QuestState;
class RewardUndoState;
class UserPrize;
class UserQuestDataDaily;
class UserQuestDataDiscount;
enum class DailyQuestKind : int32_t;
enum class QuestCategoryId : int32_t;
enum class QuestCompletionByClientCode : int32_t;
enum class StatsTypeId : int32_t;

/// The player's open quests and the quest definitions that the client knows. Functions return null if nothing is
/// found.
class QuestWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
    using States = List<Ref<QuestState>>;

    const UserEvent<> StatesChanged{"QuestWrapper.QuestStatesChanged"};
    const UserEvent<> DiscountStatesChanged{"QuestWrapper.DiscountStatesChanged"};
    const UserEvent<> DailyQuestsChanged{"QuestWrapper.DailyQuestsChanged"};
    const UserEvent<Ref<QuestState>> QuestStateChanged{"QuestWrapper.QuestStateChanged"};

    // GetQuestById() and GetByPrototype() return the definition of a quest, which doesn't contain the player's
    // progress. They return null if the client doesn't know the quest.
    Ref<const Quest> GetQuestById(int32_t questId) const { return _quests.GetValueOrDefault(questId); }
    Ref<const Quest> GetByPrototype(int32_t prototypeId) const;
    /// Returns true if the client has the definition of a quest with this prototype id. The player may have closed the
    /// quest, or not have opened it yet.
    bool IsKnownPrototype(int32_t prototypeId) const { return GetByPrototype(prototypeId) != nullptr; }
    /// Returns the ids of the open quests whose definition the client has. The client sends these ids to the server,
    /// which then sends only the other definitions.
    List<int32_t> GetKnownQuestsIds() const;

    /// Returns the player's open quests. Never null.
    States OpenedStates() const;
    Ref<QuestState> GetStateByQuestId(int32_t questId) const;
    bool HasOpenState(int32_t questId) const { return GetStateByQuestId(questId) != nullptr; }
    Ref<QuestState> GetStateByPrototype(int32_t prototypeId) const;
    /// Returns the quests that ask the player to do something on a screen, for example to open the mail. Only the
    /// client knows when this is done.
    States ClientStates() const;
    States StatesWithDeadline() const;
    /// Returns the quest for the player's current step in the raid story, which is a series of raids.
    Ref<QuestState> RaidStoryState() const;
    // The following functions return the open quest that asks the player to create or link an account.
    Ref<QuestState> OrvandiIdState() const;
    Ref<QuestState> FacebookIdState() const;
    Ref<QuestState> BindAccountState() const;

    // The server ends a quest when its conditions are met, or when its time is over. If the conditions are met, the
    // quest is completed. Otherwise it has failed.
    bool IsCompleted(const QuestState& state) const;
    bool IsFailed(const QuestState& state) const;
    bool AreConditionsMet(const QuestState& state) const;
    /// Returns true if the quest is over: it is completed, or its deadline has passed. Call this only for quests with a
    /// deadline, because the result is true for all others.
    bool IsCompletedByDeadline(const Ref<QuestState>& state) const;
    /// Returns the time until the quest's deadline. It is negative after the deadline, and empty if there is no
    /// deadline.
    static std::optional<TimeSpan> LeftTimeToDeadLine(const QuestState& state);
    /// Returns true if the quest may be shown on this kind of device.
    static bool IsQuestCompatibleWithPlatform(const Quest& quest);
    static bool IsDynamicGift(const QuestState& state);
    static bool IsVariaCategory(const QuestState& state);

    /// Returns the quest's first condition that passes the test, or null if there is none.
    static Ref<QuestCompletion> GetCompletion(const QuestState& state,
                                              const Func<bool(const QuestCompletion&)>& filter);
    /// A quest can ask for several types of buildings. Returns the first condition for which the player hasn't built
    /// anything yet, because screens show this building in the quest's icon. If there is no such condition, returns the
    /// first condition about buildings.
    static Ref<QuestCompletionByBuilding> GetCompletionByBuilding(const QuestState& state);
    /// An achievement counts one of the player's statistics, for example won attacks. Returns this statistic, or an
    /// empty value if the quest isn't about a statistic.
    static std::optional<StatsTypeId> GetAchievementType(const QuestState& state);
    static bool CheckAchievementType(const QuestState& state, StatsTypeId typeId);

    /// Returns the reward that the player gets for the quest, or null if there is none. If the player must choose
    /// between rewards, pass the choices in `selectedIds`. If a choice is missing there, returns the quest's fixed
    /// reward.
    static Ref<const UserPrize> GetBonuses(const Quest& quest, const QuestState& state,
                                           const List<int32_t>& selectedIds);
    Ref<const UserPrize> GetBonuses(const QuestState& state, const List<int32_t>& selectedIds) const;
    /// Returns only the rewards that the player has chosen. The result is empty if the player hasn't chosen any.
    static Ref<UserPrize> GetSelectedBonuses(const QuestState& state, const List<int32_t>& selectedIds);
    /// Returns the reward for display. Like GetBonuses(), but if the player hasn't made all choices yet, returns the
    /// rewards that were chosen so far.
    static Ref<const UserPrize> GetEarnedBonuses(const Quest& quest, const QuestState& state,
                                                 const List<int32_t>& selectedIds);

    List<int32_t> CompletedFluentQuests() const;
    bool HasCompletedAchievement(int32_t typeId) const;
    bool HasCompletedFutureWizard(int32_t prototypeId) const;
    int32_t GetCompletedTutorialQuestsAmount() const;
    bool IsWizardCompleted(int32_t wizardId) const;

    Ref<UserQuestDataDiscount> DiscountData() const;

    Ref<UserQuestDataDaily> DailyQuestData() const;
    bool IsDailyState(const QuestState& state) const;
    bool IsDailyIndividualState(const QuestState& state) const;
    bool IsDailyAllianceState(const QuestState& state) const;
    bool IsDailyVipState(const QuestState& state) const;
    int32_t GetDailyQuestCountByKind(DailyQuestKind kind) const;
    bool IsCompletedAllDaily() const;
    /// Returns the number of completed daily quests whose reward the player can still claim.
    int32_t UnclaimedDailyQuestsCount() const;
    /// Returns true if the player has too many unclaimed rewards. New daily quests come only after some were claimed.
    bool IsUnclaimedDailyLimitReached() const;
    bool IsFirstDailyRefresh() const;
    /// Returns true if it is time to request new daily quests.
    bool IsDailyRefreshDue() const;
    std::optional<DateTime> GetNextDailyQuestsTime() const;
    /// Returns true if the player can get more daily quests today. GetTimeForQuestNotification() returns the time at
    /// which they are ready.
    bool ShouldScheduleQuestNotification() const;
    DateTime GetTimeForQuestNotification() const;

    // Lists of open quests for the screens. Most lists contain one category of quests, sorted by weight, without
    // completed quests and without quests that have a deadline.
    States GetQuests(QuestCategoryId category, bool needCompletedState = false) const;
    States GetOpenedStoryQuests() const;
    States GetTemporaryQuests(bool considerCompleted) const;
    States GetVariaQuests() const;
    States GetClientQuests() const;
    States GetCompletedQuests() const;
    States GetGiftStates() const;
    States GetGeneralsStates() const;
    States GetDailyQuests() const;
    States GetSortedDailyQuests() const;
    /// Returns the quest that asks the player to win at any raid location.
    Ref<QuestState> GetRaidLocationState() const;
    /// Returns the quests for the main screen.
    States GetSortedVantrelQuests() const;
    /// Returns one quest for each achievement: the quest for the lowest level that the player hasn't reached.
    States GetSortedAchievementQuests() const;
    Ref<QuestState> GetMinLevelAchievement(const States& states, StatsTypeId typeId) const;
    Ref<QuestState> GetRecommendedQuest() const;
    static bool IsRecommended(const Ref<QuestState>& state, const Ref<const Quest>& quest);

    /// Adds or replaces quest definitions from the server. Does nothing if the list is null.
    void Update(const List<Ref<const Quest>>& quests);
    /// Removes the open quests that aren't for this client, for example those that need Facebook. Call this after a
    /// refresh has replaced the open quests.
    void OnStatesReplaced();

    /// Adds a quest to the player's open quests. Throws if it is already open.
    void AddState(const Ref<QuestState>& state);
    void RemoveState(const QuestState& state);

    void AddCompletedWizard(int32_t wizardId);
    void RemoveCompletedWizard(int32_t wizardId);

    // AddReward() gives the player the reward of a quest before the server has answered. RemoveReward() takes it back.
    Ref<RewardUndoState> AddReward(const Quest& quest, const QuestState& state, const List<int32_t>& selectedIds);
    void RemoveReward(const RewardUndoState& rewardState, const Quest& quest, const QuestState& state,
                      const List<int32_t>& selectedIds);

    void MarkQuestAsRead(int64_t questId);
    void MarkQuestsAsRead(const List<int64_t>& questIds);
    // After the player has read a quest, the client stores its id until the next request sends it to the server.
    // PurgeReadQuests() removes and returns the stored ids for this request, or returns null if there are none. If the
    // request fails, UndoPurgeReadQuests() stores them again. A new state from the server doesn't contain read marks
    // that weren't sent yet, so ApplyReadQuests() then sets them again.
    List<int64_t> PurgeReadQuests();
    void UndoPurgeReadQuests(const List<int64_t>& ids);
    void ApplyReadQuests();

    /// Calls `test` for each condition that the player hasn't met yet. When `test` returns true, stops and asks the
    /// server whether a quest is complete. `test` can also change the condition, for example to count what the player
    /// has done.
    void TryCompleteQuestCompletions(const Func<bool(QuestCompletion&)>& test);

    /// Requests new daily quests if it is time. Asks the server to end quests whose deadline has passed or whose goal
    /// was reached.
    void Refresh() override;
    /// Requests new daily quests, even if it isn't time yet.
    void RefreshDaily();

private:
    void SetUp() override;

    /// Returns the open quests that pass the test. Quests without a known definition are skipped.
    States FindStates(const Func<bool(const QuestState&, const Quest&)>& test) const;
    void RefreshDailyQuests();
    void RefreshDynamicMineQuests();
    void RefreshQuestsWithDeadline();
    void RefreshAccountQuests();
    /// Asks the server to complete a quest. If the server doesn't complete it, later calls repeat the request only a
    /// few times.
    static void TryComplete(const Ref<QuietRequest>& request, const Ref<QuestState>& state,
                            QuestCompletionByClientCode code);
    void UpdateGlobalEvents();

    static Ref<QuietRequest> NewRequest() { return New<QuietRequest>(TimeSpan(), QuietRequest::LongPause); }

    Dictionary<int32_t, Ref<const Quest>> _quests = Dictionary<int32_t, Ref<const Quest>>::New();
    /// Ids of the quests that OnStatesReplaced() has removed because they aren't for this client. The server doesn't
    /// know this, so they are still open there.
    List<int32_t> _removedStates = List<int32_t>::New();
    List<int64_t> _readQuestsIds = List<int64_t>::New();  // read marks that the server doesn't know yet

    const Ref<QuietRequest> _dailyRefresh = NewRequest(), _dynamicMinesRequest = NewRequest(),
                            _deadlinesRequest = NewRequest(), _orvandiIdRequest = NewRequest(),
                            _facebookIdRequest = NewRequest(), _bindAccountRequest = NewRequest();
};

}
