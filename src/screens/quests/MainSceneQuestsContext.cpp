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
#include "screens/rewards/ResourcesCapacityHelper.h"
#include "screens/rewards/TrophyDataFactory.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(MainSceneQuestsContext, RefreshableContext,
    FIELD(Title), FIELD(HasRecommendedQuest), FIELD(RecommendedPrototypeId), FIELD(CompletedTitle),
    FIELD(CompletedPicture), FIELD(QuestTransfer), METHOD(OnClaimReward))

void MainSceneQuestsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Quests().StatesChanged);
    Subscriber.Enable(user.Quests().QuestStateChanged);
}

/// Returns a quest whose reward can be collected, or null.
static Ref<QuestState> FindCollectable(const UserReadGuard& user) {
    return QuestsFilterHelper::GetCompletedQuests(user).FirstOrDefault(
        [&](const auto& state) { return !user.Quests().IsFailed(*state); });
}

/// Shows the first completed quest whose reward can be collected. If there is none, shows the recommended quest. Also
/// shows the recommended quest if the reward doesn't fit into the stores, or if the player has already looked at the
/// reward but hasn't collected it.
void MainSceneQuestsContext::Refresh(const UserReadGuard& user) {
    const auto& quests = user.Quests();
    auto recommended = quests.GetRecommendedQuest();
    const auto completed = FindCollectable(user);
    const auto completedQuest = completed ? quests.GetQuestById(completed->QuestId) : nullptr;
    const auto reward = completedQuest ? QuestsHelper::GetQuestBonuses(*completedQuest, *completed) : nullptr;
    const bool isRewardNew = completed && completed->QuestId != _lastOpenedQuestId;  // the player hasn't opened it yet
    const bool canCollect = ResourcesCapacityHelper::HasRoom(user, reward);
    // Beginners must collect the rewards of their quests in order, because the next quest only opens afterwards. So
    // don't recommend a quest while the reward of an earlier one is waiting.
    const bool mustCollectFirst = recommended && QuestsFilterHelper::IsEarlierRewardWaiting(user, *recommended);
    if ((isRewardNew && canCollect) || mustCollectFirst) recommended = nullptr;
    const auto quest = recommended ? quests.GetQuestById(recommended->QuestId) : nullptr;
    HasRecommendedQuest.Set(quest != nullptr);
    RecommendedPrototypeId.Set(quest ? quest->PrototypeId : 0);
    if (quest) {
        Title.Set(QuestsHelper::GetQuestTitle(user, *quest, *recommended));
        QuestTransfer->Set(user, UserRef(user, recommended));
    }
    CompletedTitle.Set(completedQuest ? QuestsHelper::GetQuestTitle(user, *completedQuest, *completed) : String(""));
    const auto icons = TrophyDataFactory::Get(user, reward);
    CompletedPicture.Set(icons.Count() > 0 ? icons[0]->Picture : String(""));
}

void MainSceneQuestsContext::OnClaimReward() {
    const auto user = AppModel::ReadUser();
    const auto quest = FindCollectable(user);
    if (!quest) return;
    AppViewModel::Popups()->Open(PopupType::QuestRewardPopup, New<QuestRewardPopupState>(UserRef(user, quest)));
    _lastOpenedQuestId = quest->QuestId;
    MarkAsDirty();
}

}
