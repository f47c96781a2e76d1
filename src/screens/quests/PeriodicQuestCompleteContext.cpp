/*
 * Fills a popup with the quests that share a group with a completed quest. Refresh() takes this
 * quest from `CurrentState` and puts its group into `QuestGroupId`, which OnToRewardClick() later
 * reads to open the form for the same group.
 */
#include "screens/quests/PeriodicQuestCompleteContext.h"

#include "base/Register.h"
#include "core/Locator.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/PeriodicQuestWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "screens/forms/FormOpener.h"
#include "screens/quests/QuestItemHelper.h"
#include "screens/quests/QuestsHelper.h"

namespace vantrel {

VANTREL_TYPE(PeriodicQuestCompleteItemContext, Context, FIELD(Title), FIELD(IconId), FIELD(IsQuestDone))
VANTREL_TYPE(PeriodicQuestCompletePopupContext, PopupContextRefreshableBase,
    FIELD(QuestsItems), FIELD(QuestGroupId), METHOD(OnToRewardClick), METHOD(ClosePopup))

void PeriodicQuestCompletePopupContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Quests().StatesChanged);
}

/// Lists the daily, weekly or monthly quests, depending on the completed quest. Completed quests come first. Closes the
/// popup if the reward was already collected or if the quests were replaced by new ones.
void PeriodicQuestCompletePopupContext::Refresh(const UserReadGuard& user) {
    const auto& completed = CurrentState->QuestState.Get(user);
    // Without a quest or a group there is nothing to list, so the popup keeps its contents and
    // stays open.
    if (!completed || !completed->PeriodicQuestGroupId) return;
    QuestGroupId.Set(*completed->PeriodicQuestGroupId);
    const auto isDone = [](const Ref<QuestState>& state) { return state->StateId == QuestStateId::Completed; };
    // Look the quest up again by its id, because the player's current quests decide whether the
    // popup is still valid.
    const auto current = user.Quests().GetStateByQuestId(completed->QuestId);
    if (!current || !isDone(current)) return ClosePopup();
    // The key is false for completed quests, and false sorts before true: done, open, done becomes
    // done, done, open.
    const auto all = user.PeriodicQuests()
                         .GetAllPeriodicQuestStates(*completed->PeriodicQuestGroupId)
                         .OrderBy([&](const auto& state) { return !isDone(state); });
    QuestsItems->Fill<PeriodicQuestCompleteItemContext>(all, [&](auto& row, const Ref<QuestState>& state) {
        const auto quest = user.Quests().GetQuestById(state->QuestId);
        // A state without a matching quest still gets a row, but with an empty title.
        row.Title.Set(quest ? QuestsHelper::GetQuestTitle(user, *quest, *state) : String(""));
        row.IconId.Set(QuestItemHelper::GetPeriodicQuestIcon(*state));
        row.IsQuestDone.Set(isDone(state));
    });
}

void PeriodicQuestCompletePopupContext::OnToRewardClick() {
    // Copy the group before closing, so that opening the form doesn't depend on the closed popup.
    const int32_t group = QuestGroupId;
    ClosePopup();
    Service<IFormOpener>()->OpenPeriodicQuestsForm(group);
}

void PeriodicQuestCompletePopupContext::OnClosed() { CurrentState->OnCloseCallback.SafeInvoke(); }

}
