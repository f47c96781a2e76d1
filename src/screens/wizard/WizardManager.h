#pragma once

#include <memory>

#include "core/EventSubscriber.h"
#include "screens/wizard/Wizard.h"
#include "view/shell/SingletonBehavior.h"

namespace vantrel {

class IFormState;
class SceneObject;
class WizardPopupManager;
enum class FormType : int32_t;

/// Leads the player through the tutorials below its node: whenever something happens in the game, it looks which of
/// them ends, which begins, and which step comes next. One runs at a time. It tells the server of completed ones, and
/// goes on after a restart where the player was.
///
/// Screens take part by components that look at the current step when `ActiveWizardStepsChanged` comes, and tell by
/// `MakeExplicitCall` that the player has done it. Main thread only.
class WizardManager : public SingletonBehavior<WizardManager> {
    VANTREL_OBJECT(WizardManager)
public:
    /// What has happened; in `WizardEvent.h`.
    class Event;

    WizardManager();
    ~WizardManager() override;

    /// Has `onStep` called with each `ActiveWizardStepsChanged`, also when the manager starts later.
    static void FollowSteps(EventSubscriber& subscriber, const Action<>& onStep);

    /// Another tutorial runs, or another step; or it may be so.
    const EventNoExcept<> ActiveWizardStepsChanged{"WizardManager.ActiveWizardStepsChanged"};
    /// Whether the assistant keeps the player from the screens, after each look at the tutorials.
    const EventNoExcept<bool> WizardActivityChanged{"WizardManager.WizardActivityChanged"};

    bool HasActiveWizard() const noexcept { return static_cast<bool>(_activeWizard); }
    /// `None` when none runs.
    WizardKindId ActiveWizardId() const { return _activeWizard ? _activeWizard->Id : WizardKindId::None; }
    /// The tutorial's id × 1000 + the step's; -1 when there is no current step.
    int32_t ActiveWizardStepId() const { return _activeWizard ? _activeWizard->GetActiveStepUniqueId() : -1; }
    /// The one before, by its own id; -1 when there was none.
    int32_t LastActiveWizardStepId() const;
    bool IsWizardAssistantShown() const;
    /// The current step's voice; empty when there is none.
    String GetSoudTrack() const;

    WizardPopupManager& Popup();
    /// Once more, when it was closed during the step.
    void ShowWizardPopup();

    // Ignored unless that is the current step.
    /// It is done.
    void MakeExplicitCall(int32_t activeStepId);
    /// It may be done with what this screen shows.
    void MakeExplicitFormCheckCall(int32_t activeStepId, const Link<IFormState>& form);

    /// Starts one whatever its conditions are, in place of the one that runs. False when it may not: it is completed,
    /// the player's level doesn't fit, or the other one must not be disturbed. `step` is its place among the steps.
    bool TryForceWizardStart(WizardKindId wizard, int32_t step = 0);
    /// The same by the step's unique id. `evenCompleted` for players who want to see it again.
    bool TryForceWizardStart(int32_t stepId, bool evenCompleted);
    static WizardKindId ConvertFromSimpleId(int32_t stepId) { return WizardKindId{stepId / Wizard::UniqueIdShift}; }
    bool IsWizardFinished(WizardKindId wizard) const { return !FindNonFinished(wizard); }
    /// Lets it start again. False when it could anyway, or isn't there.
    bool RecoverFinishedWizard(WizardKindId wizard);

    /// Ends it; it may start again.
    void CancelWizard();
    /// The player doesn't want it. He is asked first where that matters.
    void TrySkipWizard();
    /// As if the player had gone through it.
    void FinishWizard();
    /// To another step of the tutorial that runs: by its place, or by its unique id.
    void MakeForceStepCall(int32_t requiredStepid, bool convertToSimpleId);

    /// A screen has changed in a way that tutorials wait for.
    void OnFormStateChanged(const Link<IFormState>& formState);
    static void HandleFinalWizardCompletion();

    /// With these, tutorials that wait for a state of the player's are looked at as well.
    List<FormType> FormsWithInitialCheck;
    /// No other one takes their place.
    List<WizardKindId> ImmutableWizards;
    /// These start by themselves even while another one runs.
    List<WizardKindId> WizardsWithForceStart;
    /// Can't go on after an error: the player has to log in anew.
    List<WizardKindId> WizardsWithForceRelogin;
    List<WizardKindId> SkipConfirmationList;
    /// With it the days of the player's rewards begin.
    WizardKindId TutorialFinalWizardId = WizardKindId::Tutorial_11_Outro;

protected:
    bool DestroyOnLoad() const override { return true; }
    void WhenEnabled() override;
    void WhenStarted() override;
    void EachFrame() override;
    void WhenDisabled() override;

private:
    /// What tells nobody when it changes, or not everybody.
    struct ScreenLook {
        bool IsFormOpened = false;
        int32_t SceneMode = 0;
        bool IsTowersMode = false;
    };
    static ScreenLook LookAtScreen();

    /// Raises `ActiveWizardStepsChanged`.
    void TellSteps();
    /// Looks at all tutorials after what `_currentEvent` tells, and forgets that.
    void Check();
    /// The same for whatever may have changed in the player's state.
    void CheckState();
    /// A change may lead to the next one, without anything else happening.
    void ComeToRest(const UserReadGuard& user);
    // These tell whether they have changed anything.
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
    /// Those of a tutorial that can't go on after one lead to a new login.
    void UpdateErrors() const;

    Link<Wizard> FindNonFinished(WizardKindId id) const;
    void SortNonFinished();

    Link<Wizard> _activeWizard;
    List<Link<Wizard>> _nonFinishedWizards = List<Link<Wizard>>::New();
    const std::unique_ptr<Event> _currentEvent;
    Ref<WizardPopupManager> _popup;
    bool _wizardWasSkipped = false;
    /// No tutorial was left at the start, so nothing is followed.
    bool _isResting = false;
    // Raises of `ActiveWizardStepsChanged`: the last one, and the one that runs.
    int32_t _told = 0, _telling = 0;
    ScreenLook _screen;
    EventSubscriber _subscriber;
};

}
