#pragma once

#include "screens/quests/QuestTransferContexts.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// The quest on the main screen: what the player is to do next, and the reward for what he has done.
class MainSceneQuestsContext : public RefreshableContext {
    VANTREL_OBJECT(MainSceneQuestsContext)
public:
    StringProperty Title;  // of the recommended quest
    BoolProperty HasRecommendedQuest;
    IntProperty RecommendedPrototypeId;  // 0 for none
    Child<VantrelQuestTransferContext> QuestTransfer;
    /// Of the first quest whose reward waits; "" for none.
    StringProperty CompletedTitle;

    void OnClaimReward();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
