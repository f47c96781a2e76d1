#include "screens/quests/MainSceneQuestsContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/map/MapWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/PeriodicQuestWrapper.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/FormsHelper.h"
#include "screens/forms/RewardStates.h"
#include "screens/quests/QuestsFilterHelper.h"
#include "screens/quests/QuestsHelper.h"
#include "screens/tournaments/GlobalEventsHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(MainSceneQuestsContext, RefreshableContext, "Assets.Mobile.ViewModel.MainScene.MainSceneQuestsContext",
    FIELD(Title), FIELD(HasRecommendedQuest), FIELD(HasDailyQuests), FIELD(HasPeriodicQuests),
    FIELD(ShowGlobalEventButton), FIELD(RecommendedPrototypeId), FIELD(CompletedCount), FIELD(PeriodicCount),
    FIELD(GlobalEventButton), FIELD(QuestTransfer), METHOD(OnClick), METHOD(OnDailyClick), METHOD(OnPeriodicClick),
    METHOD(OnClaimReward))

void MainSceneQuestsContext::Subscribe(const UserReadGuard& user) {
    Subscriber.Enable(user.Quests().StatesChanged);
    Subscriber.Enable(user.Quests().QuestStateChanged);
    Subscriber.Enable(user.Map().OnMapPosChanged);
}

void MainSceneQuestsContext::Refresh(const UserReadGuard& user) {
    const auto& quests = user.Quests();
    const auto recommended = quests.GetRecommendedQuest();
    const auto quest = recommended ? quests.GetQuestById(recommended->QuestId) : nullptr;
    HasRecommendedQuest.Set(quest != nullptr);
    RecommendedPrototypeId.Set(quest ? quest->PrototypeId : 0);
    if (quest) {
        Title.Set(QuestsHelper::GetQuestTitle(user, *quest, *recommended));
        QuestTransfer->Set(user, UserRef(user, recommended));
    }
    CompletedCount.Set(QuestsFilterHelper::GetCompletedQuests(user).Count());
    HasDailyQuests.Set(quests.OpenedStates().Any(
        [&](const auto& state) { return QuestWrapper::GetCompletionByDaily(*state) != nullptr; }));
    HasPeriodicQuests.Set(user.PeriodicQuests().HasPeriodicQuests());
    PeriodicCount.Set(user.PeriodicQuests().GetAllGroupsCompletedQuestsCount());
    ShowEvents(user);
}

void MainSceneQuestsContext::ShowEvents(const UserReadGuard& user) {
    const auto summary = FormsHelper::CheckCanOpenEventForm(user) ? GlobalEventsHelper::GetGlobalEventData(user)
                                                                  : GlobalEventsHelper::Summary{};
    if (summary.Shown) summary.Shown->SetCallback(_refresh);
    GlobalEventButton->Set(summary.ActiveEventsCount, summary.CompletedEventsCount, summary.Shown);
    ShowGlobalEventButton.Set(summary.Shown != nullptr);
}

void MainSceneQuestsContext::OnClick() { AppViewModel::Forms()->Open(FormType::QuestsForm); }
void MainSceneQuestsContext::OnDailyClick() { AppViewModelOf<IFormOpener>::Impl()->OpenDailyQuestsForm(); }
void MainSceneQuestsContext::OnPeriodicClick() { AppViewModelOf<IFormOpener>::Impl()->OpenPeriodicQuestsForm(); }

void MainSceneQuestsContext::OnClaimReward() {
    const auto user = AppModel::ReadUserOrUseCurrent();
    const auto quest = QuestsFilterHelper::GetCompletedQuests(user).FirstOrDefault();
    if (quest)
        AppViewModel::Popups()->Open(PopupType::QuestRewardPopup, New<QuestRewardPopupState>(UserRef(user, quest)));
}

}
