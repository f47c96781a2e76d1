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

/// A quest of a day, a week or a month.
class PeriodicQuestItemContext : public RefreshableContext {
    VANTREL_OBJECT(PeriodicQuestItemContext)
public:
    struct Params {
        UserRef<QuestState> Quest;
        /// The player has had its reward.
        bool IsClosed;
        Ref<CloseQuestContext> Claims;
    };

    IntProperty QuestId;
    StringProperty Name;
    /// A `PeriodicQuestIcon`.
    IntProperty IconId;
    BoolProperty IsCompleted, IsClosed;
    IntProperty CompletedCount, RequiredCount;
    FloatProperty ProgressValue;
    BoolProperty ProgressVisibility;
    Child<ContextList<TrophyItemContext>> RewardsList;
    Child<VantrelQuestTransferContext> QuestTransfer;

    void Set(const UserReadGuard& user, const Params& params);
    /// Claims the reward, or leads to where the quest can be done.
    void OnClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    static void Claim(const Ref<CloseQuestContext>& claims, const Ref<QuestState>& state);

    Params _params;
};

/// The pack of such quests as a whole, which has a reward of its own.
class PeriodicQuestsGroupContext : public RefreshableContext {
    VANTREL_OBJECT(PeriodicQuestsGroupContext)
public:
    StringProperty Name;
    BoolProperty HasGroupQuest;
    IntProperty CompletedCount, RequiredCount;
    /// The reward can be claimed, or was.
    BoolProperty IsCompleted, IsClosed;
    StringProperty TimerText;
    Child<ContextList<TrophyItemContext>> Trophies;

    /// Null for none.
    void Set(const UserReadGuard& user, const Ref<UserPeriodicQuestGroupData>& group);
    void ClaimReward();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    UserRef<UserPeriodicQuestGroupData> _group;
    UserRef<QuestState> _groupQuest;
};

/// The quests of the day, the week and the month, each on a tab.
class PeriodicQuestsContext : public FormContext<PeriodicQuestsFormState> {
    VANTREL_OBJECT(PeriodicQuestsContext)
public:
    PeriodicQuestsContext() { TabIndex.OnChange.Subscribe(_onTab); }

    /// The group less 1.
    IntProperty TabIndex;
    // How many rewards can be claimed.
    IntProperty AvailableDailyRewardCount, AvailableWeeeklyRewardCount, AvailableMonthlyRewardCount;
    Child<PeriodicQuestsGroupContext> GroupQuestInfo;
    Child<ContextList<PeriodicQuestItemContext>> Quests;
    /// An item can finish a quest of this group. Who has none buys one here.
    BoolProperty HasAutocompletePanel;
    Child<MarketOfferContext> AutocompleteItem;
    /// The player chooses which one.
    BoolProperty IsAutoCompliteInProgress;

    void OnApplyItemClicked() { IsAutoCompliteInProgress.Set(true); }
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
    /// False when no item does that now.
    bool ShowItem(const UserReadGuard& user);

    Ref<CloseQuestContext> _claims;
    bool _isTabChosen = false;
    const Action<> _onTab{this, &PeriodicQuestsContext::OnTab};
};

}
