#include "screens/quests/MainSceneQuestsContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "screens/forms/RewardStates.h"
#include "screens/quests/QuestsFilterHelper.h"
#include "screens/quests/QuestsHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(MainSceneQuestsContext, RefreshableContext, "Assets.Mobile.ViewModel.MainScene.MainSceneQuestsContext",
    FIELD(Title), FIELD(HasRecommendedQuest), FIELD(RecommendedPrototypeId), FIELD(CompletedTitle),
    FIELD(QuestTransfer), METHOD(OnClaimReward))

void MainSceneQuestsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Quests().StatesChanged);
    Subscriber.Enable(user.Quests().QuestStateChanged);
}

/// Returns a quest whose reward can be collected, or null.
static Ref<QuestState> FindCollectable(const UserReadGuard& user) {
    return QuestsFilterHelper::GetCompletedQuests(user).FirstOrDefault(
        [&](const auto& state) { return !user.Quests().IsFailed(*state); });
}

/// Shows the first quest whose reward can be collected, or otherwise the recommended quest. If the player has already
/// opened the completed quest without collecting the reward, shows both quests.
void MainSceneQuestsContext::Refresh(const UserReadGuard& user) {
    const auto& quests = user.Quests();
    auto recommended = quests.GetRecommendedQuest();
    const auto completed = FindCollectable(user);
    const bool isRewardNew = completed && completed->QuestId != _lastOpenedQuestId;  // the player hasn't opened it yet
    // If an earlier quest of a beginner has an uncollected reward, don't recommend a quest. Collecting the reward opens
    // the quest that the beginner should do next.
    const bool mustCollectFirst = recommended && QuestsFilterHelper::IsEarlierRewardWaiting(user, *recommended);
    if (isRewardNew || mustCollectFirst) recommended = nullptr;
    const auto quest = recommended ? quests.GetQuestById(recommended->QuestId) : nullptr;
    HasRecommendedQuest.Set(quest != nullptr);
    RecommendedPrototypeId.Set(quest ? quest->PrototypeId : 0);
    if (quest) {
        Title.Set(QuestsHelper::GetQuestTitle(user, *quest, *recommended));
        QuestTransfer->Set(user, UserRef(user, recommended));
    }
    const auto completedQuest = completed ? quests.GetQuestById(completed->QuestId) : nullptr;
    CompletedTitle.Set(completedQuest ? QuestsHelper::GetQuestTitle(user, *completedQuest, *completed) : String(""));
}

void MainSceneQuestsContext::OnClaimReward() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    const auto quest = FindCollectable(user);
    if (!quest) return;
    AppViewModel::Popups()->Open(PopupType::QuestRewardPopup, New<QuestRewardPopupState>(UserRef(user, quest)));
    _lastOpenedQuestId = quest->QuestId;
    MarkAsDirty();
}

}
