/*
 * Carries out what tutorial steps do besides showing their explanation, such as setting
 * animations, reordering nodes and opening or closing screens. Lists with one entry per step are
 * read at `ActiveStepIndex()`. Two classes can also complete a step: `WizardPopupActionElement`
 * after its external command, and `WizardActionPanelHelper` when the panel reports that it is
 * open.
 */
#include "extras/wizard/WizardClients.h"

#include "base/Register.h"
#include "engine/animation/Animator.h"
#include "screens/scene/actionpanel/ActionPanelView.h"
#include "view/binding/CommandBindings.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(WizardAnimationClient, WizardStepClient, FIELD(Animator), FIELD(States))
VANTREL_TYPE(WizardTransitHelper, WizardStepClient, FIELD(RunStep))
VANTREL_TYPE(WizardTargetSibling, WizardStepClient, FIELD(Targets))
VANTREL_TYPE(WizardPopupActionElement::ActionDescription, Object, FIELD(Actions))
VANTREL_TYPE(WizardPopupActionElement, WizardStepClient,
    FIELD(Actions), FIELD(ExternalCallback), FIELD(OnlyOnClick), FIELD(DoActionIfIsNotActiveElement))
VANTREL_TYPE(WizardOnEventCancellerClient, Component, FIELD(RunOnSteps), FIELD(Stage))
VANTREL_TYPE(WizardActionPanelHelper, WizardStepClient, FIELD(ActionPanel))

void WizardAnimationClient::RunImplementation(const Action<>&) {
    if (!Animator || !Animator->IsEnabled() || !States || ActiveStepIndex() >= States.Count()) return;
    const auto& state = *States[ActiveStepIndex()];
    Animator->SetInteger(state.Name, state.IntegerValue);
}

void WizardTransitHelper::RunImplementation(const Action<>&) {
    WizardManager::Instance()->TryForceWizardStart(RunStep, /*evenCompleted=*/false);
}

void WizardTargetSibling::RunImplementation(const Action<>&) {
    // The ascending order matters. For siblings C, B, A and the targets A, B, C, the first move
    // gives A, C, B and the second A, B, C. Each move leaves the nodes already placed before it
    // where they are.
    for (int32_t i = 0; Targets && i < Targets.Count(); ++i)
        if (Targets[i]) Targets[i]->SetSiblingIndex(i);
}

void WizardPopupActionElement::OnPointerClick(PointerEvent& event) {
    // The end of a drag doesn't count as a tap. `RunOnSteps` is checked here only if `OnlyOnClick`
    // is set.
    if (!event.dragging && (!OnlyOnClick || IsWizardAtStep(RunOnSteps))) DoAction();
}

/// Runs the action that `Actions` contains for the current step, for example opens a screen. If there is an
/// `ExternalCallback`, first runs its command and completes the step. The action is then the one of the new step.
void WizardPopupActionElement::DoAction() const {
    const auto isPointedAt = [](const auto& element) { return element->IsEnabled() && element->TargetSet(); };
    // If the assistant points at this node, do nothing, because `WizardPopupActiveElement` handles the tap.
    if (DoActionIfIsNotActiveElement && Node()->GetAll<WizardPopupActiveElement>().Any(isPointedAt)) return;
    if (ExternalCallback) {
        // `done` is fetched before the command runs, because the command may itself change the
        // state of the tutorial.
        const auto done = DoneWithStep();
        ExternalCallback->OnClick();
        done();
    }
    // The index is checked only now, because `done` may have moved the tutorial on. If it goes
    // from 0 to 1, `Actions[1]` runs. If no entry belongs to the new step, or this component is no
    // longer active, nothing more happens.
    if (!Actions || ActiveStepIndex() < 0 || ActiveStepIndex() >= Actions.Count() || !IsActive()) return;
    const auto& codeAndScreen = Actions[ActiveStepIndex()]->Actions;
    if (codeAndScreen.IsNullOrEmpty()) return;
    // The first number is the code and the second the screen type. {2, 7} opens the popup of type
    // 7, and {1} closes the forms. A missing type counts as 0, with which the codes that need a
    // type do nothing.
    const int32_t screenType = codeAndScreen.Count() > 1 ? codeAndScreen[1] : 0;
    const auto forms = AppViewModel::Forms();
    const auto popups = AppViewModel::Popups();
    switch (Code{codeAndScreen[0]}) {
    case Code::OpenForm: return screenType ? forms->Open(FormType{screenType}) : void();
    case Code::CloseForms: return forms->Close();
    case Code::OpenPopup: return screenType ? popups->Open(PopupType{screenType}) : void();
    case Code::ClosePopup: return screenType ? popups->Close(PopupType{screenType}) : void();
    case Code::CloseAllPopups: return popups->CloseAllPopups();
    case Code::OpenPreviousForm: return forms->OpenPrevious();
    case Code::CancelWizard: return WizardManager::Instance() ? WizardManager::Instance()->CancelWizard() : void();
    }
}

void WizardOnEventCancellerClient::CancelAt(PipelineStep stage) const {
    if (stage == Stage && IsWizardAtStep(RunOnSteps)) WizardManager::Instance()->CancelWizard();
}

// Closing the panel first means that the player has to open it to complete the step.
void WizardActionPanelHelper::RunImplementation(const Action<>&) { ActionPanel->ClosePanel(); }
// `_onPanel` is a member so that `OnDisabled` can unsubscribe the same action that was subscribed
// here.
void WizardActionPanelHelper::OnEnabled() { ActionPanel->OnStateChanged.Subscribe(_onPanel); }
void WizardActionPanelHelper::OnDisabled() {
    // The panel may already be gone when this node is disabled.
    if (ActionPanel) ActionPanel->OnStateChanged.Unsubscribe(_onPanel);
}
void WizardActionPanelHelper::OnPanel(bool isOpened) {
    // Closing the panel is ignored, including the closing by `RunImplementation`. A negative index
    // means that no step of this client is active, so opening the panel then completes nothing.
    if (isOpened && ActiveStepIndex() >= 0) OnRunFinished();
}

}
