#pragma once

#include "screens/forms/QuestStates.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class PeriodicQuestCompleteItemContext : public Context {
    VANTREL_OBJECT(PeriodicQuestCompleteItemContext)
    StringProperty Title;
    IntProperty IconId;
    BoolProperty IsQuestDone;
};

/// Opens after a daily, weekly or monthly quest is completed. Lists all quests of this group, and has a button that
/// leads to the rewards.
class PeriodicQuestCompletePopupContext : public PopupContextRefreshable<PeriodicQuestCompleteState> {
    VANTREL_OBJECT(PeriodicQuestCompletePopupContext)
    Child<ContextList<PeriodicQuestCompleteItemContext>> QuestsItems;
    IntProperty QuestGroupId;

    void OnToRewardClick();
    void OnClosed() override;

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
