#pragma once

#include "screens/forms/QuestStates.h"
#include "screens/market/MarketFormContext.h"
#include "screens/quests/QuestTransferContexts.h"
#include "screens/rewards/TrophyItemContext.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

class CloseQuestContext;
class UserPeriodicQuestGroupData;
enum class PeriodicQuestGroupId : int32_t;

/// A row for a daily, weekly or monthly quest.
class PeriodicQuestItemContext : public RefreshableContext {
    VANTREL_OBJECT(PeriodicQuestItemContext)
public:
    struct Params {
        UserRef<QuestState> Quest;
        /// True if the reward was already collected.
        bool IsClosed;
        Ref<CloseQuestContext> Claims;
    };

    IntProperty QuestId;
    StringProperty Name;
    /// Contains a `PeriodicQuestIcon`.
    IntProperty IconId;
    BoolProperty IsCompleted, IsClosed;
    IntProperty CompletedCount, RequiredCount;
    FloatProperty ProgressValue;
    BoolProperty ProgressVisibility;
    Child<ContextList<TrophyItemContext>> RewardsList;
    Child<VantrelQuestTransferContext> QuestTransfer;

    void Set(const UserReadGuard& user, const Params& params);
    /// Collects the reward. If the quest isn't completed yet, opens the screen where the player can do it.
    void OnClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    static void Claim(const Ref<CloseQuestContext>& claims, const Ref<QuestState>& state);

    Params _params;
};

/// A group of periodic quests. There is an additional reward for completing all of them.
class PeriodicQuestsGroupContext : public RefreshableContext {
    VANTREL_OBJECT(PeriodicQuestsGroupContext)
public:
    StringProperty Name;
    BoolProperty HasGroupQuest;
    IntProperty CompletedCount, RequiredCount;
    /// `IsCompleted` is true if the reward can be collected, and `IsClosed` if it was already collected.
    BoolProperty IsCompleted, IsClosed;
    StringProperty TimerText;
    Child<ContextList<TrophyItemContext>> Trophies;

    /// Shows a group of quests. `group` is null if the player has no quests of this kind.
    void Set(const UserReadGuard& user, const Ref<UserPeriodicQuestGroupData>& group);
    void ClaimReward();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void ShowProgress(const UserReadGuard& user, const UserPeriodicQuestGroupData& group,
                      const Ref<QuestState>& groupQuest);

    UserRef<UserPeriodicQuestGroupData> _group;
    UserRef<QuestState> _groupQuest;
};

/// The screen with the daily, weekly and monthly quests. Each group has its own tab.
class PeriodicQuestsContext : public FormContext<PeriodicQuestsFormState> {
    VANTREL_OBJECT(PeriodicQuestsContext)
public:
    PeriodicQuestsContext() { TabIndex.OnChange.Subscribe(_onTab); }

    /// The `PeriodicQuestGroupId` of the open tab, minus 1.
    IntProperty TabIndex;
    // The number of rewards that can be collected.
    IntProperty AvailableDailyRewardCount, AvailableWeeklyRewardCount, AvailableMonthlyRewardCount;
    Child<PeriodicQuestsGroupContext> GroupQuestInfo;
    Child<ContextList<PeriodicQuestItemContext>> Quests;
    /// True if there is an item that completes a quest of this group. The screen then offers this item.
    BoolProperty HasAutocompletePanel;
    Child<MarketOfferContext> AutocompleteItem;
    /// True while the player selects the quest to complete with the item.
    BoolProperty IsAutoCompleteInProgress;

    void OnApplyItemClicked() { IsAutoCompleteInProgress.Set(true); }
    void OnAutocompleteQuestClicked(int32_t questId);

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    PeriodicQuestGroupId Group() const { return PeriodicQuestGroupId{TabIndex + 1}; }
    void OnTab();
    /// Returns false if no item can complete a quest of this group now.
    bool ShowItem(const UserReadGuard& user);

    Ref<CloseQuestContext> _claims;
    bool _isTabChosen = false;
    const Action<> _onTab{this, &PeriodicQuestsContext::OnTab};
};

}
