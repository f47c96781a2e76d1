#pragma once

#include "screens/quests/QuestProgressContext.h"
#include "screens/quests/QuestTransferContexts.h"
#include "screens/rewards/TrophyItemContext.h"

namespace vantrel {

class CloseQuestContext;
class Quest;

/// What the picture of a quest shows.
class QuestIconContext : public SimpleContext {
    VANTREL_OBJECT(QuestIconContext)
public:
    VANTREL_NESTED_ENUM(QuestGeneralIconTypes, int32_t, Building = 0, Technology = 1, Troops = 2, Achievement = 3,
                        DragonAbility = 4, DynamicMine = 5, Generals = 6)
    IntProperty GeneralIconTypeId;
    /// Of that kind: a type of building, technology, troops or ability, a statistic.
    IntProperty IconIndex;
    /// That a building has to reach; 0 for others.
    IntProperty Level;
    /// A `QuestCategoryIconType`.
    IntProperty CategoryIconId;

    void Set(const UserReadGuard& user, const Quest& quest, const QuestState& state);
};

/// An open quest in a list: what it asks for and gives, how far it is, and the way to it or to its reward.
class QuestItemContext : public RefreshableContext {
    VANTREL_OBJECT(QuestItemContext)
public:
    struct Params {
        UserRef<QuestState> Quest;
        /// Gathers what is claimed; null where nothing can be.
        Ref<CloseQuestContext> Claims;
    };

    IntProperty QuestPrototypeId;
    StringProperty Title, DeadlineTimeTitle, DeadlineTimeValue, ButtonText;
    /// It ends at some time.
    BoolProperty IsTemporary;
    /// Its reward can be claimed.
    BoolProperty IsCompleted;
    BoolProperty IsFailed;
    BoolProperty IsHighlightedQuest;
    /// The tutorial points at it.
    BoolProperty IsWizardTarget;
    Child<QuestIconContext> Icon;
    Child<QuestProgressContext> Progress;
    Child<VantrelQuestTransferContext> QuestTransfer;
    Child<ContextList<TrophyItemContext>> RewardsList;

    void Set(const UserReadGuard& user, const Params& params);
    /// Goes where it can be done.
    void Click();
    void OnOpenQuestInfo();
    /// Or puts away one that has failed.
    void OnClaimReward();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void ShowDeadline(const QuestState& state);

    Params _params;
};

}
