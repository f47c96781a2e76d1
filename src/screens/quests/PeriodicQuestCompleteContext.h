#pragma once

#include "screens/forms/QuestStates.h"
#include "viewmodel/PopupContext.h"
#include "viewmodel/containers/ContextList.h"

namespace vantrel {

class PeriodicQuestCompleteItemContext : public SimpleContext {
    VANTREL_OBJECT(PeriodicQuestCompleteItemContext)
    StringProperty Title;
    IntProperty IconId;
    BoolProperty IsQuestDone;
};

/// A quest of the day, the week or the month is done: what else is in its group, and the way to the rewards.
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
