#pragma once

#include "screens/quests/QuestTransferContexts.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// The quest panel on the main screen. It shows a reward that can be collected, or otherwise the recommended quest.
class MainSceneQuestsContext : public RefreshableContext {
    VANTREL_OBJECT(MainSceneQuestsContext)
public:
    StringProperty Title;  // title of the recommended quest
    BoolProperty HasRecommendedQuest;
    IntProperty RecommendedPrototypeId;  // 0 if there is no recommended quest
    Child<VantrelQuestTransferContext> QuestTransfer;
    /// The title of the first quest whose reward can be collected, or "".
    StringProperty CompletedTitle;
    /// The icon for the reward of the quest in `CompletedTitle`, or "" if there is none. If the reward has several
    /// parts, this is the first one.
    StringProperty CompletedPicture;

    void OnClaimReward();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    int32_t _lastOpenedQuestId = 0;  // the last quest whose reward the player has looked at
};

}
