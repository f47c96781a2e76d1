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
class QuestCompletionByAbility;
class QuestCompletionByBattle;
class QuestCompletionByBuilding;
class QuestCompletionByClient;
class QuestCompletionByDrawingOrTechnology;
class QuestCompletionByStats;
class QuestCompletionByTechnology;
class QuestCompletionByTroops;
class QuestCompletionByTroopsTier;
class QuestCompletionDaily;
class QuestCompletionDynamicMine;
class QuestCompletionGenerals;
class QuestCompletionGeneralsMonster;
class QuestCompletionGuaranteedReward;
class QuestCompletionPeriodic;
class QuestCompletionRaidLocation;
class QuestCompletionTournament;
class QuestState;
class RewardUndoState;
class UserPrize;
class UserQuestDataDaily;
class UserQuestDataDiscount;
enum class DailyQuestKind : int32_t;
enum class QuestCategoryId : int32_t;
enum class QuestCompletionByClientCode : int32_t;
enum class StatsTypeId : int32_t;

/// The quests that are open for the player, and what the client knows of quests. What isn't there is null.
class QuestWrapperReadOnly : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;
    using States = List<Ref<QuestState>>;

    const UserEvent<> StatesChanged{"QuestWrapper.QuestStatesChanged"};
    const UserEvent<> DiscountStatesChanged{"QuestWrapper.DiscountStatesChanged"};
    const UserEvent<> DailyQuestsChanged{"QuestWrapper.DailyQuestsChanged"};
    const UserEvent<Ref<QuestState>> QuestStateChanged{"QuestWrapper.QuestStateChanged"};

    // Quests as all players get them.
    Ref<const Quest> GetQuestById(int32_t questId) const { return _quests.GetValueOrDefault(questId); }
    Ref<const Quest> GetByPrototype(int32_t prototypeId) const;
    /// Whether the quest is known; the player may not have it open.
    bool HasOpenStateByPrototype(int32_t prototypeId) const { return GetByPrototype(prototypeId) != nullptr; }
    /// For the server, which sends the others.
    List<int32_t> GetKnownQuestsIds() const;

    /// Never absent.
    States OpenedStates() const;
    Ref<QuestState> GetStateByQuestId(int32_t questId) const;
    bool HasOpenState(int32_t questId) const { return GetStateByQuestId(questId) != nullptr; }
    Ref<QuestState> GetStateByPrototype(int32_t prototypeId) const;
    /// Those that wait for something the player does on the screens.
    States ClientStates() const;
    States StatesWithDeadline() const;
    /// The current step of the raids' story.
    Ref<QuestState> RaidStoryState() const;
    // Those that ask for an account.
    Ref<QuestState> OrvandiIdState() const;
    Ref<QuestState> FacebookIdState() const;
    Ref<QuestState> BindAccountState() const;

    /// The server ends quests: what it ended before its conditions were met has failed.
    bool IsCompleted(const QuestState& state) const;
    bool IsFailed(const QuestState& state) const;
    bool IsCompletionsCompleted(const QuestState& state) const;
    /// Whether it is over, in one way or the other. One without a deadline counts as that.
    bool IsCompletedByDeadline(const Ref<QuestState>& state) const;
    /// Below zero after the deadline; absent without one.
    static std::optional<TimeSpan> LeftTimeToDeadLine(const QuestState& state);
    /// Whether the server wants it to be shown on this kind of device.
    static bool IsQuestCompatibleWithPlatform(const Quest& quest);
    static bool IsDynamicGift(const QuestState& state);
    static bool IsVariaCategory(const QuestState& state);

    // The first condition of a kind.
    static Ref<QuestCompletion> GetCompletion(const QuestState& state,
                                              const Func<bool(const QuestCompletion&)>& filter);
    /// One where nothing is built yet goes first.
    static Ref<QuestCompletionByBuilding> GetCompletionByBuilding(const QuestState& state);
    static Ref<QuestCompletionByStats> GetCompletionByStats(const QuestState& state);
    static Ref<QuestCompletionDaily> GetCompletionByDaily(const QuestState& state);
    static Ref<QuestCompletionByClient> GetCompletionByClient(const QuestState& state);
    static Ref<QuestCompletionByAbility> GetCompletionByAbility(const QuestState& state);
    static Ref<QuestCompletionGenerals> GetCompletionByGenerals(const QuestState& state);
    static Ref<QuestCompletionGeneralsMonster> GetCompletionByGeneralsMonster(const QuestState& state);
    static Ref<QuestCompletionDynamicMine> GetCompletionByDynamicMine(const QuestState& state);
    static Ref<QuestCompletionByTroops> GetCompletionByTroops(const QuestState& state);
    static Ref<QuestCompletionTournament> GetCompletionByTournament(const QuestState& state);
    static Ref<QuestCompletionByTechnology> GetCompletionByTechnology(const QuestState& state);
    static Ref<QuestCompletionByDrawingOrTechnology> GetCompletionByDrawingOrTechnology(const QuestState& state);
    static Ref<QuestCompletionRaidLocation> GetCompletionByRaidLocation(const QuestState& state);
    static Ref<QuestCompletionByBattle> GetCompletionByBattle(const QuestState& state);
    static Ref<QuestCompletionPeriodic> GetCompletionPeriodic(const QuestState& state);
    static Ref<QuestCompletionByTroopsTier> GetCompletionByTroopsTier(const QuestState& state);
    static Ref<QuestCompletionGuaranteedReward> GetCompletionGuaranteedReward(const QuestState& state);
    /// What an achievement counts.
    static std::optional<StatsTypeId> GetAchievementType(const QuestState& state);
    static bool CheckAchievementType(const QuestState& state, StatsTypeId typeId);

    /// What the player gets for a quest, with his choices if they are complete; null for nothing.
    static Ref<const UserPrize> GetBonuses(const Quest& quest, const QuestState& state,
                                           const List<int32_t>& selectedIds);
    Ref<const UserPrize> GetBonuses(const QuestState& state, const List<int32_t>& selectedIds) const;
    /// Only what was chosen.
    static Ref<UserPrize> GetSelectedBonuses(const QuestState& state, const List<int32_t>& selectedIds);
    /// For the screens: the choices, complete or not, where the quest leaves some.
    static Ref<const UserPrize> GetEarnedBonuses(const Quest& quest, const QuestState& state,
                                                 const List<int32_t>& selectedIds);

    // What the player has completed before.
    List<int32_t> CompletedFluentQuests() const;
    bool HasCompletedAchievement(int32_t typeId) const;
    bool HasCompletedFutureWizard(int32_t prototypeId) const;
    int32_t GetCompletedTutorialQuestsAmount() const;
    bool IsWizardCompleted(int32_t wizardId) const;

    Ref<UserQuestDataDiscount> DiscountData() const;

    // Quests of the day.
    Ref<UserQuestDataDaily> DailyQuestData() const;
    bool IsDailyState(const QuestState& state) const;
    bool IsDailyIndividualState(const QuestState& state) const;
    bool IsDailyAllianceState(const QuestState& state) const;
    bool IsDailyVipState(const QuestState& state) const;
    int32_t GetDailyQuestCountByKind(DailyQuestKind kind) const;
    bool IsCompletedAllDaily() const;
    /// Completed ones that the player could claim.
    int32_t ClosedDailyQuestsCount() const;
    /// No more of them until the player claims some.
    bool IsClosedDailyLimitReached() const;
    bool IsFirstDailyRefresh() const;
    /// It is time for new ones.
    bool IsDailyRefreshDue() const;
    std::optional<DateTime> GetNextDailyQuestsTime() const;
    /// Whether the player can get new ones later today, and when.
    bool ShouldScheduleQuestNotification() const;
    DateTime GetTimeForQuestNotification() const;

    // Lists for the screens. Those of one category come by weight, without quests that end at some time, and without
    // completed ones unless it says so.
    States GetQuests(QuestCategoryId category, bool needCompletedState) const;
    States GetTutorialQuests() const;
    States GetConstructionQuests() const;
    States GetResearchQuests() const;
    States GetGeneralsWizardQuests() const;
    States GetAbilityQuests() const;
    States GetDynamicMineQuests(bool needCompletedState) const;
    States GetWizardQuests() const;
    States GetWizardProgressQuests() const;  // with completed ones
    States GetFeaturesQuests() const;
    States GetGiftQuests() const;
    States GetBlackMarketQuests() const;
    States GetGiftBoxesQuests() const;
    States GetDragonWizardQuests() const;
    States GetOpenedStoryQuests() const;
    States GetTemporaryQuests(bool considerCompleted) const;
    States GetVariaQuests() const;
    States GetClientQuests() const;
    States GetCompletedQuests() const;
    States GetGiftStates() const;
    States GetGeneralsStates() const;
    States GetDailyQuests() const;
    States GetSortedDailyQuests() const;
    /// The one for raid locations of any kind.
    Ref<QuestState> GetRaidLocactionState() const;
    /// For the main screen.
    States GetSortedVantrelQuests() const;
    /// The next one of each kind.
    States GetSortedAchievementQuests() const;
    Ref<QuestState> GetMinLevelAchievement(const States& states, StatsTypeId typeId) const;
    Ref<QuestState> GetRecommendedQuest() const;
    static bool IsRecommneded(const Ref<QuestState>& state, const Ref<const Quest>& quest);

protected:
    void SetUp() override;

    /// The open quests that are known and meet the test.
    States FindStates(const Func<bool(const QuestState&, const Quest&)>& test) const;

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

    void AddCompletedWizard(int32_t wizardId);
    void RemoveCompletedWizard(int32_t wizardId);

    // Give a quest's reward, as far as the client can, and take it back.
    Ref<RewardUndoState> AddReward(const Quest& quest, const QuestState& state, const List<int32_t>& selectedIds);
    void RemoveReward(const RewardUndoState& rewardState, const Quest& quest, const QuestState& state,
                      const List<int32_t>& selectedIds);

    void MarkQuestAsRead(int64_t questId);
    void MarkQuestsAsRead(const List<int64_t>& questIds);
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
    /// Asks for new quests of the day, whether it is time or not.
    void RefreshDaily();

private:
    void RefreshDailyQuests();
    void RefreshDynamicMineQuests();
    void RefreshQuestsWithDeadline();
    void RefreshAccountQuests();
    /// Not too often, for the server may see it differently.
    static void TryComplete(const Ref<QuietRequest>& request, const Ref<QuestState>& state,
                            QuestCompletionByClientCode code);
    void SetUp() override;
    void UpdateGlobalEvents();

    static Ref<QuietRequest> NewRequest() { return New<QuietRequest>(TimeSpan(), QuietRequest::LongPause); }

    const Ref<QuietRequest> _dailyRefresh = NewRequest(), _dynamicMines = NewRequest(), _deadlines = NewRequest(),
                            _orvandiId = NewRequest(), _facebookId = NewRequest(), _bindAccount = NewRequest();
};

}
