#include "screens/wizard/views/WizardClients.h"

#include "base/Register.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/Waits.h"
#include "screens/scene/sectorview/SectorBuildingView.h"
#include "screens/scene/sectorview/SectorView.h"
#include "screens/wizard/WizardPopupManager.h"
#include "screens/wizard/WizardSound.h"
#include "screens/wizard/views/WizardPopup.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(WizardClient, Component)
VANTREL_TYPE(WizardStepClient, WizardClient, FIELD(RunOnSteps))
VANTREL_TYPE(WizardActivityStepClient, WizardStepClient, FIELD(Target), FIELD(Component), FIELD(Invert))
VANTREL_TYPE(WizardInvokeOnStepClient, CommandBinding, FIELD(RunOnSteps))
VANTREL_TYPE(WizardPopupActiveElement, WizardStepClient,
    FIELD(Target), FIELD(Hint), FIELD(AllowOnlyClick), FIELD(DenyClick), FIELD(PointerTemplate), FIELD(Arrow),
    FIELD(Paddings))
VANTREL_TYPE(WizardPopupClickHandler, Component, FIELD(Action))
VANTREL_TYPE(WizardStepSectorMoveClient, WizardStepClient,
    FIELD(SectorView), FIELD(Targets), FIELD(TargetObject), FIELD(TweenZoom), FIELD(TargetZoomValue), FIELD(SkipFrames))
VANTREL_TYPE(WizardTabClient, WizardStepClient, FIELD(TabManager), FIELD(Action), FIELD(TargetTab), FIELD(TabToSwitch))
VANTREL_TYPE(WizardOfferClose, Component, FIELD(Wizards))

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

void WizardStepSectorMoveClient::RunImplementation(const Action<>& done) { StartRoutine(MoveLater(done)); }

Link<UUISectorBuildingView> WizardStepSectorMoveClient::FindView() const {
    if (!Targets) return nullptr;
    return Targets.FirstOrDefault(
        [&](const auto& view) { return view && (Targets.Count() == 1 || !view->Building()); });
}

/// Waits for `SkipFrames` frames. Then moves the camera to a building slot, or to `TargetObject` if there is no
/// suitable slot. When the camera has arrived, the assistant points at the target.
Routine WizardStepSectorMoveClient::MoveLater(Action<> done) {
    for (int32_t i = 0; i < SkipFrames; ++i) co_yield nullptr;
    const auto view = FindView();
    const auto target = view ? view->Node() : TargetObject;
    if (!SectorView || !target) co_return;
    const Action<> arrived = [this, done, target] {
        done();
        // Some steps only show a place and end here. Others wait for the player to tap the target, so point at it.
        if (ActiveStepIndex() >= 0) WizardPopup::SetTarget(target);
    };
    if (view)
        SectorView->InitMovingToTarget(view, arrived, /*needPointer=*/false, TweenZoom, TargetZoomValue);
    else
        SectorView->SectorCamera->MoveCameraWithTweener(target->Transform()->Position(), arrived, TweenZoom,
                                                        TargetZoomValue);
}

void WizardTabClient::RunImplementation(const vantrel::Action<>&) {
    if (Action == ActionType::SwitchTab) TabManager->SetSelectedIndex(TabToSwitch);
}

void WizardTabClient::OnDisabled() {
    if (TabManager) TabManager->OnSelectedIndexChanged.Unsubscribe(_onTab);
}

/// Called when the player opens another tab. If this isn't `TargetTab`, cancels the tutorial or hides the assistant,
/// depending on `Action`. If the player has come back to `TargetTab`, `ShowOnlyForCurrentTab` shows the assistant
/// again.
void WizardTabClient::HandleTab() const {
    // `SwitchTab` only selects a tab when the step starts. After that, the player may change the tab freely.
    if (Action == ActionType::SwitchTab || !IsWizardAtStep(RunOnSteps)) return;
    const auto& manager = WizardManager::Instance();
    const bool isBack = TabManager->SelectedIndex() == TargetTab;
    if (isBack) {
        if (Action == ActionType::ShowOnlyForCurrentTab) manager->ShowWizardPopup();
    } else if (Action == ActionType::CancelWizard) {
        manager->CancelWizard();
    } else {
        manager->Popup().CloseSync();
    }
}

void WizardOfferClose::WhenEnabled() {
    const auto& manager = WizardManager::Instance();
    if (manager && manager->HasActiveWizard() && Wizards && Wizards.Contains(manager->ActiveWizardId()))
        AppViewModel::ModalPopups()->Close(PopupType::TriggerPopup);
}

}
