#pragma once

#include "screens/quests/QuestItemContext.h"
#include "viewmodel/FormContext.h"

namespace vantrel {

class CloseQuestContext;

/// A group of the journal, which the player folds by its heading.
class QuestsGroupContext : public SimpleContext {
    VANTREL_OBJECT(QuestsGroupContext)
public:
    StringProperty GroupTypeTitle;
    BoolProperty IsOpened;
    BoolProperty HasQuests;
    Child<ContextList<QuestItemContext>> Quests;

    void Set(const UserReadGuard& user, const List<Ref<QuestState>>& quests, const Ref<CloseQuestContext>& claims);
    void OnOpenGroup() { IsOpened.Set(!IsOpened); }
};

/// The journal: all quests by their groups, below the one that the player should do next. What he claims is sent when
/// he leaves it.
class QuestsContext : public FormContextBase {
    VANTREL_OBJECT(QuestsContext)
public:
    Child<QuestItemContext> RecommendedQuest;
    BoolProperty HasRecommendedQuest;
    Child<ContextList<QuestsGroupContext>> QuestsCollection;
    /// The last quest of the tutorial is done.
    BoolProperty TutorialCompleted;

protected:
    void Initialize(const UserReadGuard& user) override;
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    /// Those that the player finds open: what he can claim, and what he should do next. When that is done, the group
    /// after it opens.
    void OpenFirstGroups();
    void ShowWizardTarget();

    Ref<CloseQuestContext> _claims;
    int32_t _firstGroup = 0;  // with quests, after what he can claim; 0 at first
};

}
