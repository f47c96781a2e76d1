#pragma once

#include "screens/quests/QuestItemContext.h"
#include "screens/quests/QuestsFilterHelper.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

class CloseQuestContext;

/// A group of quests. A tap on its title expands or collapses it.
class QuestsGroupContext : public Context {
    VANTREL_OBJECT(QuestsGroupContext)
public:
    StringProperty GroupTypeTitle;
    /// Contains a `QuestGroup`. It selects the icon in the title.
    IntProperty Kind;
    BoolProperty IsOpened;
    BoolProperty HasQuests;
    Child<ContextList<QuestItemContext>> Quests;

    void Set(const UserReadGuard& user, const QuestsFilterHelper::Group& group, const Ref<CloseQuestContext>& claims);
    void OnOpenGroup() { IsOpened.Set(!IsOpened); }
};

/// The screen with all quests in groups. The recommended quest is at the top, and the completed quests come next.
/// Rewards that the player collects are sent to the server when the screen closes.
class QuestsContext : public FormContextBase {
    VANTREL_OBJECT(QuestsContext)
public:
    Child<QuestsGroupContext> Completed;
    Child<QuestItemContext> RecommendedQuest;
    BoolProperty HasRecommendedQuest;
    /// The groups of open quests.
    Child<ContextList<QuestsGroupContext>> QuestsCollection;
    /// True if the player has completed the quest to finish the whole tutorial.
    BoolProperty TutorialCompleted;
    /// True if there are no quests. Stays false while new quests may still arrive.
    BoolProperty IsEmpty;

    void OnOpenDailyQuests();

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void SendClaims();
    void SendEarlierRewards(const UserReadGuard& user, const QuestState& recommended);
    void OnClaimsAnswered();
    void OpenFirstGroup();
    void ShowWizardTarget();

    Ref<CloseQuestContext> _claims;
    int32_t _firstGroup = -1;  // index of the first group with open quests; -1 before the first refresh
    int32_t _notYetRecommended = 0;  // id of a quest that must wait until earlier rewards are collected, or 0
    bool _isRewardWaiting = false;  // true if the reward of an earlier quest could be collected at the last refresh
};

}
