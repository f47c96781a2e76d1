#pragma once

#include "screens/controls/GlobalEventItems.h"
#include "screens/quests/QuestTransferContexts.h"

namespace vantrel {

/// The quests and events on the main screen: what the player is to do next, and the ways to all others.
class MainSceneQuestsContext : public RefreshableContext {
    VANTREL_OBJECT(MainSceneQuestsContext)
public:
    StringProperty Title;  // of the recommended quest
    BoolProperty HasRecommendedQuest, HasDailyQuests, HasPeriodicQuests, ShowGlobalEventButton;
    IntProperty RecommendedPrototypeId;  // 0 for none
    // Whose rewards wait.
    IntProperty CompletedCount, PeriodicCount;
    Child<GlobalEventControlContext> GlobalEventButton;
    Child<VantrelQuestTransferContext> QuestTransfer;

    void OnClick();
    void OnDailyClick();
    void OnPeriodicClick();
    /// Of the first completed quest.
    void OnClaimReward();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowEvents(const UserReadGuard& user);
    const Action<> _refresh{this, &MainSceneQuestsContext::MarkAsDirty};
};

}
