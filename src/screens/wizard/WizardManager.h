#pragma once

#include <memory>

#include "core/EventSubscriber.h"
#include "screens/wizard/Wizard.h"
#include "view/shell/SingletonBehaviour.h"

namespace vantrel {

class IFormState;
class SceneObject;
class WizardPopupManager;
enum class FormType : int32_t;

/// Runs the tutorials (`Wizard`) below its node. After each event in the game, the manager checks which tutorial ends,
/// which one starts and which step comes next. Only one tutorial runs at a time. The manager informs the server about
/// completed tutorials. After a restart, the tutorial continues where it was interrupted.
///
/// Components of screens take part in tutorials. They check the current step when `ActiveWizardStepsChanged` is raised,
/// and call `MakeExplicitCall` when the player has completed the step. Use this class only on the main thread.
class WizardManager : public SingletonBehaviour<WizardManager> {
    VANTREL_OBJECT(WizardManager)
public:
    /// The last event in the game, see `WizardEvent.h`.
    class Event;

    WizardManager();
    ~WizardManager() override;

    /// Calls `onStep` each time `ActiveWizardStepsChanged` is raised. Also works if there is no manager yet.
    static void FollowSteps(EventSubscriber& subscriber, const Action<>& onStep);

    /// Raised when another tutorial or another step may be active.
    const EventNoExcept<> ActiveWizardStepsChanged{"WizardManager.ActiveWizardStepsChanged"};

    bool HasActiveWizard() const noexcept { return static_cast<bool>(_activeWizard); }
    /// Returns `None` if no tutorial runs.
    WizardKindId ActiveWizardId() const { return _activeWizard ? _activeWizard->Id : WizardKindId::None; }
    /// Returns the unique id of the current step, which is the tutorial's id × 1000 + the step's id. Returns -1 if
    /// there is no current step.
    int32_t ActiveWizardStepId() const { return _activeWizard ? _activeWizard->GetActiveStepUniqueId() : -1; }
    /// Returns the id that the previous step has inside the tutorial, or -1 if there was no previous step.
    int32_t LastActiveWizardStepId() const;
    /// Returns the name of the current step's voice recording, or "" if there is none.
    String GetSoundTrack() const;

    WizardPopupManager& Popup();
    /// Opens the popup of the current step again if it was closed.
    void ShowWizardPopup();

    // Completes the current step. Does nothing if `activeStepId` isn't the current step any more.
    void MakeExplicitCall(int32_t activeStepId);
    /// Checks whether the content of this screen completes the current step. Does nothing if `activeStepId` isn't the
    /// current step any more.
    void MakeExplicitFormCheckCall(int32_t activeStepId, const Link<IFormState>& form);

    /// Starts a tutorial at the step with the index `step`, without checking its start condition. Cancels the running
    /// tutorial. Returns false if the running tutorial is in `ImmutableWizards`, if the requested one is already
    /// completed, or if the player's level is too low or too high for it. Careful: in the last two cases, the running
    /// tutorial is cancelled anyway.
    bool TryForceWizardStart(WizardKindId wizard, int32_t step = 0);
    /// Starts a tutorial at the step with this unique id. If `evenCompleted` is true, the player can repeat a completed
    /// tutorial.
    bool TryForceWizardStart(int32_t stepId, bool evenCompleted);
    static WizardKindId ConvertFromSimpleId(int32_t stepId) { return WizardKindId{stepId / Wizard::UniqueIdShift}; }
    bool IsWizardFinished(WizardKindId wizard) const { return !FindNonFinished(wizard); }
    /// Returns null if the tutorial is completed or doesn't exist.
    Link<Wizard> FindNonFinished(WizardKindId id) const;
    /// Allows a completed tutorial to start again. Returns false if it isn't completed or doesn't exist.
    bool RecoverFinishedWizard(WizardKindId wizard);

    /// Ends the current tutorial. It can start again later.
    void CancelWizard();
    /// Called when the player wants to skip the current tutorial. Asks for a confirmation if the tutorial is in
    /// `SkipConfirmationList`.
    void TrySkipWizard();
    /// Ends the current tutorial and marks it as completed, so it doesn't start again.
    void FinishWizard();
    /// Activates another step of the current tutorial. `requiredStepId` is the index of the step, or its unique id if
    /// `convertToSimpleId` is true.
    void MakeForceStepCall(int32_t requiredStepId, bool convertToSimpleId);

    /// Call this when the content of a screen has changed, because a tutorial may be waiting for the new content.
    void OnFormStateChanged(const Link<IFormState>& formState);
    static void HandleFinalWizardCompletion();

    /// The player's state may have changed when one of these screens changes. So tutorials are then compared with the
    /// whole state, and not only with the change of the screen.
    List<FormType> FormsWithInitialCheck;
    /// Tutorials that can't be replaced by another one while they run.
    List<WizardKindId> ImmutableWizards;
    /// Tutorials that can start automatically while another one runs.
    List<WizardKindId> WizardsWithForceStart;
    /// If the connection fails during one of these tutorials, the player must sign in again and can't just retry.
    List<WizardKindId> WizardsWithForceRelogin;
    List<WizardKindId> SkipConfirmationList;
    /// The player's daily rewards start after this tutorial.
    WizardKindId TutorialFinalWizardId = WizardKindId::Tutorial_11_Outro;

protected:
    bool DestroyOnLoad() const override { return true; }
    void WhenEnabled() override;
    void WhenStarted() override;
    void EachFrame() override;
    void WhenDisabled() override;

private:
    /// The parts of the screen's state that don't raise an event for each change. They are compared in each frame.
    struct ScreenState {
        bool IsFormOpened = false;
        int32_t SceneMode = 0;
        bool IsTowersMode = false;
    };
    static ScreenState GetScreenState();

    /// Raises `ActiveWizardStepsChanged`.
    void RaiseStepsChanged();
    /// Starts, continues or ends a tutorial if `_currentEvent` fulfils its condition. Then resets the event.
    void ProcessEvent();
    /// Checks all tutorials against the player's current state, because any condition may be fulfilled now.
    void CheckState();
    /// Checks the tutorials repeatedly until nothing changes any more.
    void CheckUntilStable(const UserReadGuard& user);
    // The next four functions return true if a tutorial or a step has changed.
    bool TryCheck(const UserReadGuard& user);
    bool CheckActiveWizardsForEnd(const UserReadGuard& user);
    bool CheckWizardsForStart(const UserReadGuard& user);
    bool CheckActiveWizardForCancel(const UserReadGuard& user);
    bool MayStart(const UserReadGuard& user, const Wizard& wizard) const;

    void StartFirst(const UserReadGuard& user);
    void SaveWizardLocalData() const;
    static void RemoveWizardLocalData();
    bool TryLoadWizardLocalData(const UserReadGuard& user);

    void SkipWizard();
    void OnWizardFinished(const List<WizardKindId>& ids);
    void FinishWizards(const List<WizardKindId>& ids);
    /// If the running tutorial is in `WizardsWithForceRelogin`, the player must sign in again after a failed
    /// connection. Otherwise the player can retry.
    void UpdateRetryPermission() const;

    void SortNonFinished();

    Link<Wizard> _activeWizard;
    List<Link<Wizard>> _nonFinishedWizards = List<Link<Wizard>>::New();
    const std::unique_ptr<Event> _currentEvent;
    Ref<WizardPopupManager> _popup;
    bool _wizardWasSkipped = false;
    /// True if all tutorials were already completed at the start. The manager then doesn't subscribe to any events.
    bool _isIdle = false;
    // Each time `ActiveWizardStepsChanged` is raised, it gets a new number. Its handlers can raise it again.
    // `_lastRaise` is the newest number, and `_currentRaise` is the number whose handlers are running.
    int32_t _lastRaise = 0, _currentRaise = 0;
    ScreenState _screen;
    EventSubscriber _subscriber;
};

}
