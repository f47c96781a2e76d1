#include "extras/wizard/WizardFormHelpers.h"

#include "base/Register.h"
#include "engine/nodes/Waits.h"
#include "screens/wizard/WizardPopupManager.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"

namespace vantrel {

VANTREL_TYPE(SimpleWizardFormHelper::WizardTab, Object, FIELD(Tab), FIELD(RunStep))
VANTREL_TYPE(SimpleWizardFormHelper, Component,
    FIELD(TabManager), FIELD(Wizards), FIELD(CancelStartWizards), FIELD(RunWizardOnSwitchTab), FIELD(AnyTabRunStep),
    FIELD(RunOnAnyTab), FIELD(HideOnNotHandledTabs), FIELD(StartDelay))
VANTREL_TYPE(WizardTabEventHelper, Component, FIELD(TabManager), FIELD(Tabs))
VANTREL_TYPE(WizardFormHelperBinding, Binding, FIELD(ExtraPath), FIELD(ShowExtraText), FIELD(ShowGirl), FIELD(Type))
VANTREL_TYPE(FormWizardHelperSimplePopupContext, PopupContextBase, FIELD(Text), METHOD(ClosePopup))
VANTREL_TYPE(AutostartWizardHelper, WizardClient, FIELD(Wizards))
VANTREL_TYPE(WizardModeBinding, NumericBinding, FIELD(Wizards), FIELD(BegunAtOnce))
VANTREL_TYPE(WizardBooleanHelperBinding, BooleanBinding, FIELD(Action), FIELD(RunOnSteps), FIELD(HandlePropertyChanges))

void SimpleWizardFormHelper::WhenCreated() {
    if (TabManager) TabManager->OnSelectedIndexChanged.Subscribe(_onTab);
}
void SimpleWizardFormHelper::WhenDestroyed() {
    if (TabManager) TabManager->OnSelectedIndexChanged.Unsubscribe(_onTab);
}

/// Called when the player opens a tab. Calls `ProcessTab` after `StartDelay`, unless the player has opened another tab
/// meanwhile.
void SimpleWizardFormHelper::SelectedIndexChanged() {
    const int32_t change = ++_changes;
    if (StartDelay <= 0.001f) return ProcessTab();
    CallLater(StartDelay, [this, change] {
        if (change == _changes) ProcessTab();
    });
}

/// If `HideOnNotHandledTabs` is true, hides the question mark on tabs without a tutorial. If `RunWizardOnSwitchTab` is
/// true, starts the tab's tutorial unless the player has already completed it.
void SimpleWizardFormHelper::ProcessTab() {
    const int32_t tab = TabManager->SelectedIndex();
    if (HideOnNotHandledTabs && !RunOnAnyTab)
        Node()->SetActive(Wizards.Any([=](const auto& each) { return each->Tab == tab; }));
    if (RunWizardOnSwitchTab) RunTargetStep(/*evenFinished=*/false);
}

/// Starts the tutorial for the open tab. If `evenFinished` is false, starts it only if the player hasn't completed it.
void SimpleWizardFormHelper::RunTargetStep(bool evenFinished) const {
    const auto& manager = WizardManager::Instance();
    if (!manager) return;
    const int32_t tab = TabManager ? TabManager->SelectedIndex() : 0;
    const int32_t current = manager->ActiveWizardStepId();
    const bool isAlreadyExplained =
        CancelStartWizards.Any([=](const auto& each) { return each->Tab == tab && each->RunStep == current; });
    if (isAlreadyExplained) return;
    const auto start = Wizards.FirstOrDefault([=](const auto& each) { return each->Tab == tab; });
    if (!start) return;
    const auto tutorial = WizardManager::ConvertFromSimpleId(start->RunStep);
    if (!evenFinished && manager->IsWizardFinished(tutorial)) return;
    manager->TryForceWizardStart(start->RunStep, evenFinished);
}

void SimpleWizardFormHelper::OnPointerClick(PointerEvent& event) {
    if (event.dragging) return;
    if (!RunOnAnyTab) return RunTargetStep(/*evenFinished=*/true);
    if (const auto& manager = WizardManager::Instance())
        manager->TryForceWizardStart(AnyTabRunStep, /*evenCompleted=*/false);
}

void WizardTabEventHelper::WhenDestroyed() {
    if (TabManager) TabManager->OnSelectedIndexChanged.Unsubscribe(_onTab);
}
void WizardTabEventHelper::ProcessTab() { StartRoutine(TellLater(TabManager->SelectedIndex())); }
Routine WizardTabEventHelper::TellLater(int32_t tab) {
    co_yield nullptr;
    const auto form = AppViewModel::Forms()->CurrentForm();
    if (Tabs && Tabs.Contains(tab) && form && WizardManager::Instance())
        WizardManager::Instance()->OnFormStateChanged(form);
}

void WizardFormHelperBinding::RegisterPaths() {
    Binding::RegisterPaths();
    RegisterNotEmptyPath(ExtraPath);
}

/// Shows the explanation for this question mark. The properties at `Path` and `ExtraPath` contain the keys of its
/// texts.
void WizardFormHelperBinding::OnPointerClick(PointerEvent& event) {
    const auto find = [this](const BindingPath& path) {
        const auto property = path.Empty() ? FoundProperty() : FindProperty(path);
        const auto key = property ? PropertiesHelper::GetText(property) : String("");
        return String::IsNullOrEmpty(key) ? String("") : Localized(key);
    };
    if (event.dragging) return;
    const auto text = find(Path), extra = find(ExtraPath);
    // The running tutorial needs the assistant's popup, so show the texts in a simple popup.
    if (Type == ViewTypes::SimpleType || !WizardManager::Instance() || WizardManager::Instance()->HasActiveWizard()) {
        const auto all = String::IsNullOrEmpty(text) ? extra : Format("{0} \n\n {1}", text, extra);
        return AppViewModel::Popups()->Open(New<FormWizardHelperState>(all));
    }
    const auto state = New<WizardStepUIState>();
    state->Text = text;
    state->LockUi = state->ShowFullShade = state->ShowCloseButton = true;
    state->ShowExtraText = ShowExtraText;
    state->ShowGirl = ShowGirl;
    state->ExtraText = extra;
    WizardManager::Instance()->Popup().Open(state);
}

void AutostartWizardHelper::WizardChanged() {
    const auto& manager = WizardManager::Instance();
    if (manager && manager->HasActiveWizard() && Wizards && Wizards.Contains(manager->ActiveWizardId()))
        AppViewModel::Forms()->CloseSync();
}

void WizardModeBinding::ApplyNewValue(double value) {
    if (value >= 2) StartRoutine(StartLater(static_cast<int32_t>(value)));
}

/// Starts the first tutorial in `Wizards` that `mode` requests and that can start. `mode` is a sum of 2 for the first
/// tutorial, 4 for the second one, 8 for the third one, and so on.
Routine WizardModeBinding::StartLater(int32_t mode) {
    co_yield New<WaitForFrameEnd>();
    const auto& manager = WizardManager::Instance();
    for (int32_t i = 0; manager && Wizards && i < Wizards.Count(); ++i) {
        const int32_t bitOfWizard = 2 << i;  // 2, 4, 8 and so on, because the number 1 requests no tutorial
        if (!(mode & bitOfWizard) || !manager->TryForceWizardStart(Wizards[i])) continue;
        // The first step of some tutorials only waits until the player opens this screen. This has already happened, so
        // complete the step.
        const bool isFirstStepDone = BegunAtOnce && BegunAtOnce.Contains(Wizards[i]);
        if (isFirstStepDone) manager->MakeExplicitCall(manager->ActiveWizardStepId());
        break;
    }
}

void WizardBooleanHelperBinding::Bind() {
    BooleanBinding::Bind();
    WizardManager::FollowSteps(_subscriber, {this, &WizardBooleanHelperBinding::HandleWizardStep});
}

void WizardBooleanHelperBinding::Unbind() {
    BooleanBinding::Unbind();
    _subscriber.Unsubscribe();
}

void WizardBooleanHelperBinding::ApplyNewValue(bool newValue) {
    _value = newValue;
    if (HandlePropertyChanges) HandleWizardStep();
}

/// If the observed property is false while the tutorial is at one of the steps in `RunOnSteps`, completes the step or
/// cancels the tutorial, depending on `Action`.
void WizardBooleanHelperBinding::HandleWizardStep() const {
    if (_value || !IsWizardAtStep(RunOnSteps)) return;
    const auto& manager = WizardManager::Instance();
    if (Action == Actions::ExplicitCall)
        manager->MakeExplicitCall(manager->ActiveWizardStepId());
    else
        manager->CancelWizard();
}

}
