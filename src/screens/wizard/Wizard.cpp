/*
 * Runs a tutorial as a sequence of steps, of which at most one is current. The caller passes the
 * player's data and a checker for the latest event, and the conditions decide whether the tutorial
 * starts, moves on or ends. `SetStep` is the one place that changes the current step, and the
 * steps open and close the shared popup themselves. `_isRunning` is separate from the current
 * step, because a tutorial can run before its first step is shown.
 */
#include "screens/wizard/Wizard.h"

#include "base/Register.h"
#include "core/LogManager.h"
#include "screens/wizard/WizardManager.h"
#include "screens/wizard/WizardPopupManager.h"
#include "services/text/Localized.h"

namespace vantrel {

static constinit Logger Log("Wizard");

VANTREL_TYPE(WizardStep, Object,
    FIELD(Id), FIELD(State), FIELD(CancelCondition), FIELD(FinishCondition), FIELD(Conditions), FIELD(NextSteps))
VANTREL_TYPE(Wizard, Component,
    FIELD(Id), FIELD(AffectedByUserSkip), FIELD(RemoveAfterStart), FIELD(WithRemoteStart),
    FIELD(ResetStatesAfterFinish), FIELD(WizardsWillCompleteBySkipCurrent), FIELD(WizardsWillCompleteByFinishCurrent),
    FIELD(StartCondition), FIELD(FinishCondition), FIELD(CancelCondition), FIELD(Steps), FIELD(ConstrainedByLevel),
    FIELD(LevelForAutoFinish))

void WizardStep::Activate() {
    if (_isActive) return;
    // An invisible step opens no popup but still becomes active, so its conditions are checked as
    // usual.
    if (State->IsVisible()) WizardManager::Instance()->Popup().OpenSync(CopyState());
    _isActive = true;
}

void WizardStep::Deactivate(bool forceClose) {
    if (!_isActive) return;
    if (forceClose || !State->NotClosePopupAfterStep) WizardManager::Instance()->Popup().CloseSync();
    _isActive = false;
}

std::optional<int32_t> WizardStep::TryJumpToNextStep(const UserReadGuard& user, WizardCondition::IChecker& event) {
    if (!Conditions) return {};
    // Conditions before the fulfilled one are evaluated too, so their `All` parts can remember
    // progress. Later ones aren't evaluated. If only `Conditions[1]` applies and `NextSteps` is
    // [2, 5], the result is 5. `NextSteps` needs an entry for each condition.
    for (int32_t i = 0; i < Conditions.Count(); ++i) {
        if (!WizardCondition::Applies(Conditions[i], user, event)) continue;
        // Must happen before the caller activates the next step. Otherwise this would close the
        // popup of the new step.
        Deactivate(/*forceClose=*/false);
        return NextSteps[i];
    }
    return {};
}

Ref<WizardStepUIState> WizardStep::CopyState() const {
    const auto copy = State->MakeCopy();
    // Only the copy gets the localized text. `State` keeps the key for the next activation.
    copy->Text = String::IsNullOrEmpty(State->Text) ? String("") : Localized(State->Text);
    return copy;
}

String WizardStep::GetSoundTrackName() const { return _isActive ? State->SoundTrack : String(""); }

void WizardStep::ResetInternalStates() {
    if (!Conditions) return;
    for (const auto& condition : Conditions) WizardCondition::ResetConditionStates(condition);
}

int32_t Wizard::GetActiveStepUniqueId() const {
    // The ids are unique only while step ids stay below 1000: step 1002 of tutorial 7 would get
    // 8002, like step 2 of tutorial 8.
    return _currentActiveStep ? static_cast<int32_t>(Id) * UniqueIdShift + _currentActiveStep->Id : -1;
}

void Wizard::SetStep(const Ref<WizardStep>& step) {
    // Doesn't deactivate the old step, so this must be done before the call.
    _lastActiveStep = std::exchange(_currentActiveStep, step);
    if (step) step->Activate();
}

bool Wizard::TryStart(const UserReadGuard& user, WizardCondition::IChecker& event, bool activate) {
    // A running tutorial returns before `StartCondition` is evaluated, so what that condition
    // remembers doesn't change.
    if (_isRunning || !WizardCondition::Applies(StartCondition, user, event) || Steps.IsNullOrEmpty()) return false;
    // Without `activate`, the tutorial runs with no current step. `CheckSteps` and `TryFinish`
    // then return false until a step is set.
    if (activate) Activate();
    return _isRunning = true;
}

void Wizard::ForceStart(int32_t step) {
    const Ref first(Steps[step]);
    _isRunning = true;
    SetStep(first);
}

void Wizard::ForceStepSet(int32_t step) {
    const Ref next(Steps[step]);
    // If `step` is already the current one, this lets `SetStep` activate it again.
    if (_currentActiveStep) _currentActiveStep->Deactivate(/*forceClose=*/false);
    SetStep(next);
}

bool Wizard::CheckSteps(const UserReadGuard& user, WizardCondition::IChecker& event) {
    if (Steps.IsNullOrEmpty() || !_currentActiveStep) return false;
    const auto next = _currentActiveStep->TryJumpToNextStep(user, event);
    if (!next) return false;
    // `NextSteps` holds ids, so the step is searched by `Id` and not by index. If none matches,
    // the tutorial keeps running without a current step.
    SetStep(Steps.FirstOrDefault([&](const Ref<WizardStep>& step) { return step->Id == *next; }));
    if (!_currentActiveStep)
        Log.ErrorFormat("Couldn't find step ID = {0} for Wizard = {1}", *next, static_cast<int32_t>(Id));
    return _currentActiveStep != nullptr;
}

bool Wizard::IsFinishedByCondition(const UserReadGuard& user, WizardCondition::IChecker& event) const {
    return WizardCondition::Applies(FinishCondition, user, event);
}

bool Wizard::TryFinish(const UserReadGuard& user, WizardCondition::IChecker& event) {
    if (!_isRunning || !_currentActiveStep) return false;
    // This is the step's condition. The one of the whole tutorial is checked in
    // `IsFinishedByCondition`.
    if (!WizardCondition::Applies(_currentActiveStep->FinishCondition, user, event)) return false;
    Stop();
    return true;
}

bool Wizard::TryCancel(const UserReadGuard& user, WizardCondition::IChecker& event) {
    const auto& condition = _currentActiveStep ? _currentActiveStep->CancelCondition : CancelCondition;
    return _isRunning && WizardCondition::Applies(condition, user, event) && ForceCancel();
}

bool Wizard::ForceCancel() {
    if (!_isRunning) return false;
    Stop();
    return true;
}

void Wizard::Stop() {
    if (_currentActiveStep) {
        // No step follows that could reuse the popup, so it closes even with
        // `NotClosePopupAfterStep`.
        _currentActiveStep->Deactivate(/*forceClose=*/true);
        SetStep(nullptr);
    }
    _isRunning = false;
}

void Wizard::ResetWizardInitialConditions() {
    for (const auto& condition : {StartCondition, FinishCondition, CancelCondition})
        WizardCondition::ResetConditionStates(condition);
}

void Wizard::ResetWizardInternalStates(bool withFinish) {
    if (!Steps) return;
    for (const auto& step : Steps) {
        step->ResetInternalStates();
        if (withFinish) step->ResetInternalFinishStates();
    }
}

}
