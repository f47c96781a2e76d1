#include "screens/wizard/views/WizardQuestHints.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "engine/nodes/Waits.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/wizard/WizardManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(WizardQuestButtonIndicator, Component,
    FIELD(Arrow), FIELD(DelayInSeconds), FIELD(VisibilityDuration), FIELD(RestrictByUserLevel), FIELD(IgnoredWizards),
    FIELD(TutorialQuestsPrototypes))
VANTREL_TYPE(RecommendedQuestsHelperBinding::WizardQuestPair, Object,
             FIELD(WizardId), FIELD(QuestPrototype), FIELD(AllowTransfer))
VANTREL_TYPE(RecommendedQuestsHelperBinding, NumericBinding, FIELD(Items))

bool WizardQuestButtonIndicator::CanRun() const {
    const auto manager = WizardManager::Instance();
    return !manager || !manager->HasActiveWizard() ||
           (IgnoredWizards && IgnoredWizards.Contains(manager->ActiveWizardId()));
}

bool WizardQuestButtonIndicator::IsMeantFor(const UserReadGuard& user) const {
    const auto quest = user.Quests().GetRecommendedQuest();
    return user.Experience().Level() < RestrictByUserLevel && quest &&
           TutorialQuestsPrototypes && TutorialQuestsPrototypes.Contains(quest->PrototypeId);
}

/// Points to the quest button for a while, if the player's level is low and the recommended quest belongs to the
/// tutorial. Stops when the player opens a screen or a popup.
void WizardQuestButtonIndicator::WhenEnabled() {
    if (!CanRun() || !AppModel::IsActive() || !IsMeantFor(AppModel::ReadUser())) return;
    _subscriber.Subscribe(AppViewModel::Forms()->OnFormStateChanged(), [this](const Link<IFormState>& form) {
        if (form->IsOpened()) Stop();
    });
    _subscriber.Subscribe(AppViewModel::Popups()->PopupChanged(), [this](const Link<IPopupState>&) { Stop(); });
    StartRoutine(ShowForAWhile());
}

void WizardQuestButtonIndicator::WhenDisabled() { Stop(); }

void WizardQuestButtonIndicator::Stop() {
    _subscriber.Unsubscribe();
    StopRoutines();
    if (Arrow) Arrow->SetActive(false);
}

/// Shows the arrow after a delay, and hides it after some seconds or when the player opens the map.
Routine WizardQuestButtonIndicator::ShowForAWhile() {
    const auto isMapShown = [] {
        const auto scene = MainSceneManager::Scene();
        return scene && scene->MapActive();
    };
    for (int32_t second = 0; second < DelayInSeconds + VisibilityDuration; ++second) {
        const bool isDelayOver = second == DelayInSeconds;
        if (isMapShown() || (isDelayOver && !CanRun())) break;
        if (isDelayOver && Arrow) Arrow->SetActive(true);
        co_yield New<WaitForSeconds>(1);
    }
    if (Arrow) Arrow->SetActive(false);
}

void RecommendedQuestsHelperBinding::ApplyNewValue(double value) {
    _prototype = static_cast<int32_t>(value);
    if (const auto button = Node()->Get<OnClickBinding>())
        button->SetEnabled(!Items.Any([this](const Ref<WizardQuestPair>& pair) {
            return pair->QuestPrototype == _prototype && !pair->AllowTransfer;
        }));
}

/// Starts the tutorial that belongs to the recommended quest. If it can't start, runs the button's own command instead.
void RecommendedQuestsHelperBinding::OnPointerClick(PointerEvent& event) {
    const auto pair =
        Items.FirstOrDefault([this](const Ref<WizardQuestPair>& each) { return each->QuestPrototype == _prototype; });
    if (event.dragging || !IsEnabled() || !pair) return;
    const auto manager = WizardManager::Instance();
    if (manager && manager->TryForceWizardStart(pair->WizardId)) return;
    // The tutorial can't start, so the button runs its own command from now on.
    Items.Remove(pair);
    ApplyNewValue(_prototype);  // enables `OnClickBinding` again
    // `OnClickBinding` was disabled during this tap, unless `AllowTransfer` is true. So run the command for this tap
    // too.
    const auto button = Node()->Get<OnClickBinding>();
    if (button && !pair->AllowTransfer) button->OnClick();
}

}
