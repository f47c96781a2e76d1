#include "screens/wizard/views/WizardClients.h"

#include "base/Register.h"
#include "engine/animation/Animator.h"
#include "engine/layout/RectTransform.h"
#include "screens/wizard/WizardPopupManager.h"
#include "screens/wizard/WizardSound.h"
#include "screens/wizard/views/WizardPopup.h"
#include "view/binding/families/CommandBindings.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(WizardClient, Component, nullptr)
VANTREL_WIZARD_CLIENT(WizardStepClient, WizardClient, FIELD(RunOnSteps))
VANTREL_WIZARD_CLIENT(WizardActivityStepClient, WizardStepClient, FIELD(Target), FIELD(Component), FIELD(Invert))
VANTREL_WIZARD_CLIENT(WizardInvokeOnStepClient, CommandBinding, FIELD(RunOnSteps))
VANTREL_WIZARD_CLIENT(WizardAnimationClient, WizardStepClient, FIELD(Animator), FIELD(States))
VANTREL_WIZARD_CLIENT(WizardTransitHelper, WizardStepClient, FIELD(RunStep))
VANTREL_WIZARD_CLIENT(WizardTargetSibling, WizardStepClient, FIELD(Targets))
VANTREL_WIZARD_CLIENT(WizardPopupActiveElement, WizardStepClient, FIELD(Target), FIELD(Hint), FIELD(AllowOnlyClick),
                      FIELD(DenyClick), FIELD(PointerTemplate), FIELD(Arrow), FIELD(Paddings))
VANTREL_TYPE(WizardPopupActionElement::ActionDescription, Object, nullptr, FIELD(Actions))
VANTREL_WIZARD_CLIENT(WizardPopupActionElement, WizardStepClient,
    FIELD(Actions), FIELD(ExternalCallback), FIELD(OnlyOnClick), FIELD(DoActionIfIsNotActiveElement))
VANTREL_WIZARD_CLIENT(WizardPopupClickHandler, Component, FIELD(Action))
VANTREL_WIZARD_CLIENT(WizardOnEventCancelerClient, Component, FIELD(RunOnSteps), FIELD(Stage))

bool IsWizardAtStep(const List<int32_t>& steps) {
    const auto& manager = WizardManager::Instance();
    return manager && steps && manager->ActiveWizardStepId() >= 0 && steps.Contains(manager->ActiveWizardStepId());
}

void WizardClient::WhenEnabled() {
    WizardManager::FollowSteps(_subscriber, {this, &WizardClient::WizardChanged});
    if (WizardManager::Instance()) WizardChanged();
    OnEnabled();
}

void WizardClient::WhenDisabled() {
    _subscriber.Unsubscribe();
    OnDisabled();
}

/// Calls `RunImplementation` if the tutorial has reached one of this component's steps. Otherwise calls
/// `HandleWrongStep`. If no tutorial is running, calls `ProcessIfNoWizards` first.
void WizardStepClient::WizardChanged() {
    if (RunOnSteps.IsNullOrEmpty()) return;
    const int32_t step = WizardManager::Instance() ? WizardManager::Instance()->ActiveWizardStepId() : -1;
    if (step < 0) ProcessIfNoWizards();
    _activeStepIndex = RunOnSteps.IndexOf(step);
    if (_activeStepIndex < 0)
        HandleWrongStep();
    else
        RunImplementation(DoneWithStep());
}

Action<> WizardStepClient::DoneWithStep() {
    return [step = WizardManager::Instance() ? WizardManager::Instance()->ActiveWizardStepId() : -1] {
        if (const auto& manager = WizardManager::Instance()) manager->MakeExplicitCall(step);
    };
}

void WizardActivityStepClient::Apply(bool value) const {
    if (Target)
        Target->SetActive(value != Invert);
    else if (Component)
        Component->SetEnabled(value != Invert);
}

void WizardInvokeOnStepClient::Bind() {
    CommandBinding::Bind();
    ReportStep();
}

void WizardInvokeOnStepClient::WhenEnabled() {
    WizardManager::FollowSteps(_subscriber, {this, &WizardInvokeOnStepClient::ReportStep});
    CommandBinding::WhenEnabled();
}

void WizardInvokeOnStepClient::WhenDisabled() {
    _subscriber.Unsubscribe();
    CommandBinding::WhenDisabled();
}

void WizardInvokeOnStepClient::ReportStep() {
    if (!RunOnSteps.IsNullOrEmpty() && IsBound()) InvokeCommandWithArgs({Value::Of(IsWizardAtStep(RunOnSteps))});
}

void WizardAnimationClient::RunImplementation(const Action<>&) {
    if (!Animator || !Animator->IsEnabled() || !States || ActiveStepIndex() >= States.Count()) return;
    const auto& state = *States[ActiveStepIndex()];
    Animator->SetInteger(state.Name, state.IntegerValue);
}

void WizardTransitHelper::RunImplementation(const Action<>&) {
    WizardManager::Instance()->TryForceWizardStart(RunStep, /*evenCompleted=*/false);
}

void WizardTargetSibling::RunImplementation(const Action<>&) {
    for (int32_t i = 0; Targets && i < Targets.Count(); ++i)
        if (Targets[i]) Targets[i]->SetSiblingIndex(i);
}

void WizardPopupActiveElement::RunImplementation(const Action<>&) {
    _targetSet = true;
    const auto target = Target ? Target : Node();
    if (!AllowOnlyClick) WizardPopup::SetTarget(target);
    if (PointerTemplate && !_instance) AddPointer(target);
}

void WizardPopupActiveElement::HandleWrongStep() {
    _targetSet = false;
    if (_instance) _instance->DestroyNow();
}

/// Adds a marker to the element which the player should tap. The marker gets the size of the element.
void WizardPopupActiveElement::AddPointer(const Link<SceneNode>& target) {
    _instance = PointerTemplate->Clone(target);
    const auto children = _instance->Children();
    // The first child is always visible. The others are arrows in different directions, and `Arrow` is the index of the
    // one to show. If `Arrow` is 0, all stay as they are in the template.
    const bool showsOneArrow = Arrow > 0 && Arrow < children.Count();
    for (int32_t i = 1; showsOneArrow && i < children.Count(); ++i) children[i]->SetActive(i == Arrow);
    _instance->SetLayerOfAll(Node()->Layer());
    _instance->Transform()->SetLocalPosition({});
    _instance->Transform()->SetLocalRotation({});
    if (auto* rectangle = RectTransform::Of(_instance.Get()); rectangle && RectTransform::Of(target.Get())) {
        rectangle->SetAnchorMin({0, 0});
        rectangle->SetAnchorMax({1, 1});
        rectangle->SetOffsetMin({static_cast<float>(Paddings->Left), static_cast<float>(Paddings->Bottom)});
        rectangle->SetOffsetMax({static_cast<float>(-Paddings->Right), static_cast<float>(-Paddings->Top)});
    }
}

void WizardPopupActiveElement::OnPointerClick(PointerEvent& event) {
    if (event.dragging || DenyClick) return;
    const bool wasPointedAt = std::exchange(_targetSet, false);
    if (wasPointedAt) OnRunFinished();
}

void WizardPopupActionElement::OnPointerClick(PointerEvent& event) {
    if (!event.dragging && (!OnlyOnClick || IsWizardAtStep(RunOnSteps))) DoAction();
}

/// Runs the action that `Actions` contains for the current step, for example opens a screen. If there is an
/// `ExternalCallback`, first runs its command and completes the step. The action is then the one of the new step.
void WizardPopupActionElement::DoAction() const {
    const auto isPointedAt = [](const auto& element) { return element->IsEnabled() && element->TargetSet(); };
    // If the assistant points at this node, do nothing, because `WizardPopupActiveElement` handles the tap.
    if (DoActionIfIsNotActiveElement && Node()->GetAll<WizardPopupActiveElement>().Any(isPointedAt)) return;
    if (ExternalCallback) {
        const auto done = DoneWithStep();
        ExternalCallback->OnClick();
        done();
    }
    if (!Actions || ActiveStepIndex() < 0 || ActiveStepIndex() >= Actions.Count() || !IsActive()) return;
    const auto& codeAndScreen = Actions[ActiveStepIndex()]->Actions;
    if (codeAndScreen.IsNullOrEmpty()) return;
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

/// Handles a tap on a button of the assistant's popup.
void WizardPopupClickHandler::OnClick() const {
    const auto manager = WizardManager::Instance();
    if (!manager) return;
    // All actions except `GoOn` stop the voice. After `GoOn`, it stops when the next step starts.
    const auto& voice = WizardSoundClient::Instance();
    if (voice && ActionType{Action} != ActionType::GoOn) voice->Stop();
    switch (ActionType{Action}) {
    case ActionType::CloseAndGoOn:
        manager->Popup().CloseSync();
        return manager->MakeExplicitCall(manager->ActiveWizardStepId());
    case ActionType::GoOn: return manager->MakeExplicitCall(manager->ActiveWizardStepId());
    case ActionType::Skip: return manager->TrySkipWizard();
    case ActionType::Close: return manager->Popup().Close();
    case ActionType::CheckForm:
        return manager->MakeExplicitFormCheckCall(manager->ActiveWizardStepId(), AppViewModel::Forms()->CurrentForm());
    }
}

void WizardOnEventCancelerClient::CancelAt(PipelineStep stage) const {
    if (stage == Stage && IsWizardAtStep(RunOnSteps)) WizardManager::Instance()->CancelWizard();
}

}
