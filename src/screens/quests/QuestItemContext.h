#pragma once

#include "screens/quests/QuestProgressContext.h"
#include "screens/quests/QuestTransferContexts.h"
#include "screens/rewards/TrophyItemContext.h"

namespace vantrel {

class CloseQuestContext;
class Quest;

/// The content of a quest's icon.
class QuestIconContext : public Context {
    VANTREL_OBJECT(QuestIconContext)
public:
    VANTREL_NESTED_ENUM(QuestGeneralIconTypes, int32_t, Building = 0, Technology = 1, Troops = 2, Achievement = 3,
                        DragonAbility = 4, DynamicMine = 5, Generals = 6)
    IntProperty GeneralIconTypeId;
    /// Selects one of the pictures of the type `GeneralIconTypeId`. For example, if this type is `Building`, the index
    /// is the building's type id.
    IntProperty IconIndex;
    /// The required level of a building. 0 for other quests.
    IntProperty Level;
    /// Contains a `QuestCategoryIconType`.
    IntProperty CategoryIconId;

    void Set(const UserReadGuard& user, const Quest& quest, const QuestState& state);
};

/// A row for an open quest, with its progress and reward. A button opens the screen where the player can do the quest.
class QuestItemContext : public RefreshableContext {
    VANTREL_OBJECT(QuestItemContext)
public:
    struct Params {
        UserRef<QuestState> Quest;
        /// If the player claims several rewards, this object sends them to the server in one request. Null if the
        /// player can't claim rewards in this list.
        Ref<CloseQuestContext> Claims;
    };

    IntProperty QuestPrototypeId;
    StringProperty Title, DeadlineTimeTitle, DeadlineTimeValue, ButtonText;
    /// True if the quest has a time limit.
    BoolProperty IsTemporary;
    /// True if the reward can be collected.
    BoolProperty IsCompleted;
    BoolProperty IsFailed;
    BoolProperty IsHighlightedQuest;
    /// True if the tutorial points at this quest.
    BoolProperty IsWizardTarget;
    Child<QuestIconContext> Icon;
    Child<QuestProgressContext> Progress;
    Child<VantrelQuestTransferContext> QuestTransfer;
    Child<ContextList<TrophyItemContext>> RewardsList;

    void Set(const UserReadGuard& user, const Params& params);
    /// Opens the screen where the player can do the quest.
    void Click();
    void OnOpenQuestInfo();
    /// Collects the reward. If the quest has failed, removes it.
    void OnClaimReward();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;

private:
    void ShowDeadline(const QuestState& state);

    Params _params;
};

}
