#pragma once

#include "screens/boosts/JobContext.h"
#include "screens/forms/QuestStates.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

class CloseQuestContext;
class DailyQuestDescription;
enum class BlackMarketItemId : int32_t;

/// A quest of the day: it is started, runs for a while, and then its reward can be claimed.
class DailyQuestItemContext : public RefreshableContext {
    VANTREL_OBJECT(DailyQuestItemContext)
public:
    /// `BeforeComplete`: its time is up, and the server hasn't told yet.
    VANTREL_NESTED_ENUM(CurrentStateEnum, int32_t, New = 0, InProgress = 1, BeforeComplete = 2, Completed = 3)
    struct State {
        Ref<const DailyQuestDescription> Description;
        UserRef<QuestState> Quest;
        bool StartButtonEnabled;
        Ref<CloseQuestContext> Claims;
    };

    StringProperty Title, Difficulty;
    /// From 0 to 4.
    IntProperty DifficultyIndex;
    /// What kind of work it is, for the picture; from 0 on.
    IntProperty QuestType;
    /// How long it runs.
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
    Ref<CloseQuestContext> _claims;
};

/// One kind of quests of the day, as its tab tells of it.
class DailyQuestsTabContext : public SimpleContext {
    VANTREL_OBJECT(DailyQuestsTabContext)
    IntProperty NewCount;
    BoolProperty IsCompleted;
    /// One runs, and there is nothing to claim.
    BoolProperty ShowProgress;
};

/// The quests of the day: those of the player, those for members of alliances, and those for VIPs.
class DailyQuestsContext : public FormContext<DailyQuestsFormState> {
    VANTREL_OBJECT(DailyQuestsContext)
public:
    DailyQuestsContext() { TabIndex.OnChange.Subscribe(_onTab); }

    /// The kind less 1.
    IntProperty TabIndex;
    Child<DailyQuestsTabContext> Personal, Alliance, Vip;
    IntProperty QuestKind;  // the tab's `DailyQuestKind`
    BoolProperty VipsEnabled;
    Child<ContextList<DailyQuestItemContext>> Items;
    BoolProperty NoDailyQuests;
    /// The player can't have quests of that kind now.
    BoolProperty ShowAlert;
    /// Of the button to what he lacks.
    StringProperty AlertText;
    StringProperty VipTitle;
    /// When there are new ones.
    StringProperty TimerTitle, Time;
    // Items bring new ones at once.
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
