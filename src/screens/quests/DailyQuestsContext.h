#pragma once

#include "screens/boosts/JobContext.h"
#include "screens/forms/QuestStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

class CloseQuestContext;
class DailyQuestDescription;
enum class BlackMarketItemId : int32_t;

/// A row for a daily quest. The player starts it, waits until it is finished and then collects the reward.
class DailyQuestItemContext : public RefreshableContext {
    VANTREL_OBJECT(DailyQuestItemContext)
public:
    /// `BeforeComplete` means that the quest's time is over, but the server hasn't completed the quest yet.
    VANTREL_NESTED_ENUM(CurrentStateEnum, int32_t, New = 0, InProgress = 1, BeforeComplete = 2, Completed = 3)
    struct State {
        Ref<const DailyQuestDescription> Description;
        UserRef<QuestState> Quest;
        /// The key of a text that says why the player can't start the quest now. Null if the player can.
        const char* Obstacle;
        Ref<CloseQuestContext> Claims;
    };

    StringProperty Title, Difficulty;
    /// The difficulty of the quest, from 0 (`Basic`) to 4 (`Epic`).
    IntProperty DifficultyIndex;
    /// The number of the quest's picture, which depends on the type of the quest. The first picture has the number 0.
    IntProperty QuestType;
    /// The duration of the quest.
    StringProperty Time;
    IntProperty StateIndex;
    Child<JobContext> Job;
    Child<ContextList<TrophyItemContext>> Rewards;
    BoolProperty StartButtonEnabled;

    void Set(const UserReadGuard& user, const State& state);
    void OnStartQuest();
    void OnGetReward();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    UserRef<QuestState> _quest;
    const char* _obstacle = nullptr;
    Ref<CloseQuestContext> _claims;
};

/// The tab button of one kind of daily quests.
class DailyQuestsTabContext : public Context {
    VANTREL_OBJECT(DailyQuestsTabContext)
    IntProperty NewCount;
    BoolProperty IsCompleted;
    /// True if a quest is running. False if there is also a completed quest, because the tab then shows `IsCompleted`
    /// instead.
    BoolProperty ShowProgress;
};

/// The screen with the daily quests. There are personal quests, quests for members of alliances and quests for VIP
/// players.
class DailyQuestsContext : public FormContext<DailyQuestsFormState> {
    VANTREL_OBJECT(DailyQuestsContext)
public:
    DailyQuestsContext() { TabIndex.OnChange.Subscribe(_onTab); }

    /// The `DailyQuestKind` minus 1.
    IntProperty TabIndex;
    Child<DailyQuestsTabContext> Personal, Alliance, Vip;
    IntProperty QuestKind;  // contains the `DailyQuestKind` of the tab
    BoolProperty VipsEnabled;
    Child<ContextList<DailyQuestItemContext>> Items;
    BoolProperty NoDailyQuests;
    /// True if the player needs the VIP status or an alliance for quests of this kind.
    BoolProperty ShowAlert;
    /// Label of the button for getting the VIP status or joining an alliance.
    StringProperty AlertText;
    StringProperty VipTitle;
    /// `Time` is the time until new quests arrive, and `TimerTitle` is the text before it. If the player must first
    /// claim rewards, `Time` is "" and `TimerTitle` says so.
    StringProperty TimerTitle, Time;
    // `ShowReset` is true if there are items that bring new quests immediately. `HasDailyResetItems` is true if the
    // player owns one.
    BoolProperty ShowReset, HasDailyResetItems;

    void OnResetDailyQuestClick();
    void AlertAction();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    DailyQuestKind Kind() const { return DailyQuestKind{TabIndex + 1}; }
    void ShowQuests(const UserReadGuard& user);
    void ShowResetItem(const UserReadGuard& user);

    Ref<CloseQuestContext> _claims;
    const Action<> _onTab{this, &DailyQuestsContext::MarkAsDirty};
};

}
