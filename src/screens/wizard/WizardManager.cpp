#include "screens/wizard/WizardManager.h"

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/CollectionsExtensions.h"
#include "core/Locator.h"
#include "engine/scenes/Scenes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/analytics/TrackingCommands.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/TroopsWrapper.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/market/TrackNewDayCmd.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/SceneObject.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/QuestCommands.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "screens/quests/QuestsUtils.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/wizard/WizardEvent.h"
#include "screens/wizard/WizardPopupManager.h"
#include "services/accounts/AuthManager.h"
#include "services/errors/ErrorManager.h"
#include "services/settings/SettingsManager.h"
#include "services/text/Localized.h"
#include "view/shell/AppView.h"
#include "view/shell/ErrorPopupManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/Ask.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(WizardManager, Component,
             FIELD(FormsWithInitialCheck), FIELD(ImmutableWizards), FIELD(WizardsWithForceStart),
             FIELD(WizardsWithForceRelogin), FIELD(SkipConfirmationList), FIELD(TutorialFinalWizardId),
             METHOD(CancelWizard), METHOD(TrySkipWizard), METHOD(FinishWizard), METHOD(ShowWizardPopup))

static constexpr const char* StoredWizardKey = "StoredWizardKey";
/// After an event, the tutorials are checked again and again until nothing changes. After this many checks, the
/// tutorials probably start each other in an endless circle.
static constexpr int32_t MaxRepeatedChecks = 11;

static bool IsActivated() {
    const auto view = AppView::Current();
    return view && view->AppSettings().ActivateWizard;
}

static bool Has(const List<WizardKindId>& ids, WizardKindId id) { return ids && ids.Contains(id); }

/// The event that is raised when a manager has started and the player hasn't completed all tutorials.
static const EventNoExcept<>& Created() {
    static const auto& event = *new EventNoExcept<>("WizardManager.Created");
    return event;
}

void WizardManager::FollowSteps(EventSubscriber& subscriber, const Action<>& onStep) {
    const auto follow = [&subscriber, onStep] {
        subscriber.Subscribe(Instance()->ActiveWizardStepsChanged, [onStep] {
            // A handler can activate another step. This raises the event again, and all handlers are called for the new
            // step at once. Then the first event continues with its remaining handlers. Skip these calls, because their
            // step is outdated.
            const bool isLatest = Instance() && Instance()->_currentRaise == Instance()->_lastRaise;
            if (isLatest) onStep();
        });
    };
    if (Instance())
        follow();
    else
        subscriber.Subscribe(Created(), follow);
}

WizardManager::WizardManager() : _currentEvent(std::make_unique<Event>()) {}
WizardManager::~WizardManager() = default;

// Events of the game.

/// Listens to everything in the game that can start, continue or end a tutorial.
void WizardManager::WhenEnabled() {
    if (!IsActivated()) return;
    const Action<const UserReadGuard&, Ref<SceneObject>> checkObject = [this](const UserReadGuard&,
                                                                              const Ref<SceneObject>& object) {
        _currentEvent->Make(object);
        ProcessEvent();
    };
    const auto user = AppModel::ReadUser();
    _subscriber.Subscribe(user.Alliance().OnChanged, [this](const UserReadGuard&) { CheckState(); });
    _subscriber.Subscribe(user.Sector().OnBuildingFinished, checkObject);
    _subscriber.Subscribe(user.Sector().OnBuildingsAdded, checkObject);
    _subscriber.Subscribe(user.Sector().OnBuildingUpgradeStarted, checkObject);
    _subscriber.Subscribe(user.Quests().QuestStateChanged, [this](const UserReadGuard&, const Ref<QuestState>& quest) {
        _currentEvent->Make(quest);
        ProcessEvent();
    });
    // Check the tutorials when quests are added or removed.
    _subscriber.Subscribe(user.Quests().StatesChanged, [this](const UserReadGuard&) { CheckState(); });
    _subscriber.Subscribe(user.Troops().Factory().OnTroopsOrderChanged,
                          [this](const UserReadGuard&, const Ref<TroopsOrder>& order) {
                              _currentEvent->Make(order);
                              ProcessEvent();
                          });
    _subscriber.Subscribe(user.Technologies().OnChanged, checkObject);
    _subscriber.Subscribe(AppView::Current()->Errors().ErrorOccurred, [this] {
        _currentEvent->MakeErrorState();
        ProcessEvent();
    });
    _subscriber.Subscribe(AppViewModel::OnRestarting(), [this] { Node()->Destroy(); });
    _subscriber.Subscribe(AppViewModel::OnSceneLoaded(), [this] {
        _currentEvent->MakeSceneLoaded();
        ProcessEvent();
    });
    _subscriber.Subscribe(AppViewModel::Forms()->OnFormStateChanged(), {this, &WizardManager::OnFormStateChanged});
    _subscriber.Subscribe(QuestsUtils::OnClickTransfer(), [this] {
        _currentEvent->MakeClickTransfer();
        ProcessEvent();
    });
    for (const auto& popups : {AppViewModel::Popups(), AppViewModel::Alerts(), AppViewModel::ModalPopups(),
                               AppViewModel::ErrorAlerts(), AppViewModel::Notifications()})
        _subscriber.Subscribe(popups->PopupChanged(), [this](const Link<IPopupState>& popup) {
            _currentEvent->Make(popup);
            ProcessEvent();
        });
    _subscriber.Subscribe(Scenes::Loaded(), [this](const Link<LoadedScene>& scene, SceneMode) {
        if (scene->Index() != static_cast<int32_t>(SceneId::Loading) &&
            scene->Index() != static_cast<int32_t>(SceneId::IntroLoading))
            return;
        RemoveWizardLocalData();
        Destroy();
    });
    _screen = GetScreenState();
}

void WizardManager::WhenDisabled() { _subscriber.Unsubscribe(); }

WizardManager::ScreenState WizardManager::GetScreenState() {
    const auto scene = MainSceneManager::Scene();
    return {.IsFormOpened = AppViewModel::Forms()->FormsChainOpened(),
            .SceneMode = scene ? scene->MainSceneMode.Value() : 0,
            .IsTowersMode = scene && scene->GlobalMap->IsTowersMode()};
}

/// Checks in each frame whether the player has opened or closed a screen, or has switched between the base and the map,
/// because the game raises no event for these changes.
void WizardManager::EachFrame() {
    if (_nonFinishedWizards.Count() == 0 && !_activeWizard) return;
    const auto before = _screen;
    _screen = GetScreenState();
    if (_screen.IsFormOpened != before.IsFormOpened) {
        _currentEvent->MakeFormsChain(_screen.IsFormOpened);  // the first screen was opened, or the last one was closed
        ProcessEvent();
    }
    if (_screen.SceneMode != before.SceneMode || _screen.IsTowersMode != before.IsTowersMode) {
        _currentEvent->MakeMap(_screen.SceneMode == static_cast<int32_t>(MainSceneModes::Map), _screen.IsTowersMode);
        ProcessEvent();
    }
}

void WizardManager::CheckState() {
    _currentEvent->MakeInitial();
    ProcessEvent();
}

void WizardManager::OnFormStateChanged(const Link<IFormState>& formState) {
    if (FormsWithInitialCheck && FormsWithInitialCheck.Contains(formState->Type())) CheckState();
    _currentEvent->Make(formState);
    ProcessEvent();
}

void WizardManager::MakeExplicitCall(int32_t activeStepId) {
    if (activeStepId == -1 || activeStepId != ActiveWizardStepId()) return;
    _currentEvent->MakeExplicitCall();
    ProcessEvent();
}

void WizardManager::MakeExplicitFormCheckCall(int32_t activeStepId, const Link<IFormState>& form) {
    if (activeStepId == -1 || activeStepId != ActiveWizardStepId() || !form) return;
    _currentEvent->MakeExplicitFormCheck(form);
    ProcessEvent();
}

// Reactions to the events.

void WizardManager::RaiseStepsChanged() {
    const Ref held(this);
    const auto outer = std::exchange(_currentRaise, ++_lastRaise);
    ActiveWizardStepsChanged.Dispatch();
    _currentRaise = outer;
}

void WizardManager::ProcessEvent() {
    struct ResetAtEnd {
        Event& event;
        ~ResetAtEnd() { event.Reset(); }
    } const resetAtEnd{*_currentEvent};
    if (!AppModel::IsActive()) return;  // screens can still close after the player has signed out
    const Ref held(this);
    const auto user = AppModel::ReadUser();
    if (!TryCheck(user)) return;
    CheckUntilStable(user);
    RaiseStepsChanged();
}

/// Repeats the checks, because a new step can already be completed when it starts.
void WizardManager::CheckUntilStable(const UserReadGuard& user) {
    _currentEvent->MakeInitial();
    for (int32_t i = 0; TryCheck(user); ++i)
        if (i == MaxRepeatedChecks - 1) throw InvalidOperationException("The tutorials don't stop changing");
}

/// Checks once whether the latest event ends, starts, continues or cancels a tutorial.
bool WizardManager::TryCheck(const UserReadGuard& user) {
    // After the end of a tutorial, the same event can start the next one.
    const bool hasEnded = CheckActiveWizardsForEnd(user);
    const bool hasStarted = CheckWizardsForStart(user);
    if (_activeWizard && _activeWizard->CheckSteps(user, *_currentEvent)) {
        SaveWizardLocalData();
        return true;
    }
    return hasEnded || hasStarted || CheckActiveWizardForCancel(user);
}

/// True if the player's level is so high that the tutorial isn't needed any more.
static bool IsOutgrown(const UserReadGuard& user, const Wizard& wizard) {
    return wizard.LevelForAutoFinish > 0 && user.Experience().Level() >= wizard.LevelForAutoFinish;
}

/// Ends the active tutorial if its condition is met. Also completes the tutorials that the player no longer needs.
/// Returns true if the tutorial has ended.
bool WizardManager::CheckActiveWizardsForEnd(const UserReadGuard& user) {
    if (!_activeWizard || !_activeWizard->TryFinish(user, *_currentEvent)) return false;
    auto ids = List<WizardKindId>::New();
    if (_activeWizard->WizardsWillCompleteByFinishCurrent)
        ids.AddRange(_activeWizard->WizardsWillCompleteByFinishCurrent);
    ids.Add(_activeWizard->Id);
    // Complete the other tutorials that the player doesn't need any more. They would never start at the player's level,
    // but some features, such as the daily rewards, wait until a certain tutorial is completed.
    for (const auto& wizard : _nonFinishedWizards)
        if (IsOutgrown(user, *wizard) && !ids.Contains(wizard->Id)) ids.Add(wizard->Id);
    OnWizardFinished(ids);
    return true;
}

static bool IsForbiddenByLevel(const UserReadGuard& user, const Wizard& wizard) {
    return (wizard.ConstrainedByLevel > 0 && user.Experience().Level() < wizard.ConstrainedByLevel) ||
           IsOutgrown(user, wizard);
}

bool WizardManager::MayStart(const UserReadGuard& user, const Wizard& wizard) const {
    if (IsForbiddenByLevel(user, wizard) || wizard.WithRemoteStart) return false;
    if (_activeWizard && (Has(ImmutableWizards, _activeWizard->Id) || !Has(WizardsWithForceStart, wizard.Id)))
        return false;
    return !_wizardWasSkipped || !wizard.AffectedByUserSkip;
}

/// Starts the first tutorial that may start and whose condition is met. Only one tutorial can run, so the active one is
/// cancelled. Returns true if a tutorial was started.
bool WizardManager::CheckWizardsForStart(const UserReadGuard& user) {
    const auto starting = _nonFinishedWizards.FirstOrDefault([&](const Link<Wizard>& wizard) {
        return MayStart(user, *wizard) && wizard->TryStart(user, *_currentEvent, /*activate=*/false);
    });
    if (!starting) return false;
    // The start of a tutorial can depend on several events. Events from before this tutorial don't count for the other
    // tutorials any more, so they must happen again.
    for (const auto& other : _nonFinishedWizards)
        if (other != starting) other->ResetWizardInitialConditions();
    if (starting->RemoveAfterStart) {
        _nonFinishedWizards.Remove(starting);
        SortNonFinished();  // tutorials with lower ids start first
    }
    if (_activeWizard) _activeWizard->ForceCancel();  // before the new one shows its first step
    starting->Activate();
    _activeWizard = starting;
    UpdateRetryPermission();
    SaveWizardLocalData();
    return true;
}

bool WizardManager::CheckActiveWizardForCancel(const UserReadGuard& user) {
    if (!_activeWizard || !_activeWizard->TryCancel(user, *_currentEvent)) return false;
    const auto cancelled = _activeWizard;
    _activeWizard = nullptr;
    cancelled->ResetWizardInternalStates(/*withFinish=*/false);
    UpdateRetryPermission();
    return true;
}

void WizardManager::UpdateRetryPermission() const {
    const bool forces = _activeWizard && Has(WizardsWithForceRelogin, _activeWizard->Id);
    AppModel::Errors().SetState(forces ? ErrorManagerState::Wizard : ErrorManagerState::Default);
}

/// Called when the active tutorial has ended. Marks it and the other tutorials in `ids` as completed. Also deletes the
/// stored step, because there is nothing to continue after a restart.
void WizardManager::OnWizardFinished(const List<WizardKindId>& ids) {
    if (!_activeWizard) return;
    FinishWizards(ids);
    RemoveWizardLocalData();
    SortNonFinished();
    if (_activeWizard->ResetStatesAfterFinish) _activeWizard->ResetWizardInternalStates(/*withFinish=*/true);
    _activeWizard = nullptr;
}

/// Informs the server about completed tutorials, so that they don't start again. The daily rewards start after the last
/// tutorial for new players (`TutorialFinalWizardId`).
void WizardManager::FinishWizards(const List<WizardKindId>& ids) {
    if (ids.IsNullOrEmpty()) return;
    for (const auto id : ids) CollectionsExtensions::RemoveFast(_nonFinishedWizards, FindNonFinished(id));
    const auto numbers = ids.Select([](WizardKindId id) { return static_cast<int32_t>(id); });
    const Weak<WizardManager> self(this);
    // During some tutorials, the player can't just retry after a failed connection. This stays so until the request is
    // over.
    New<AddCompletedWizardCmd>(numbers)
        ->DisableErrorPopup()  // the player hasn't started this request
        ->IfOver([self] {
            if (const auto manager = self.Lock()) manager->UpdateRetryPermission();
        })
        ->IfFinished([isFinal = ids.Contains(TutorialFinalWizardId)] {
            if (isFinal) HandleFinalWizardCompletion();
        })
        ->Execute();
}

void WizardManager::HandleFinalWizardCompletion() {
    if (Features()->DailyReward->Enabled) New<TrackNewDayCmd>()->DisableErrorPopup()->Execute();
}

// Start of the game.

/// Allows or prevents popups that open automatically, such as offers. They would disturb a tutorial, so they must wait
/// until it has ended. If the scene isn't loaded yet, repeats the call after loading.
static void SetAutoOpening(bool allowed) {
    const auto scene = Service<MainSceneManager>()->TryGetContext([allowed] { SetAutoOpening(allowed); });
    if (!scene) return;
    if (allowed)
        scene->AutoFirstOpening->Reset();
    else
        scene->AutoFirstOpening->PreventAutoStart();
}

/// Finds the tutorials that the player hasn't completed. Continues an interrupted one or starts the first possible one.
/// If all are completed, the manager stops listening to events.
void WizardManager::WhenStarted() {
    if (!IsActivated()) return;
    _nonFinishedWizards = Node()->GetAllBelow<Wizard>(/*alsoInactive=*/true);
    const auto user = AppModel::ReadUser();
    _nonFinishedWizards.RemoveAll(
        [&](const Link<Wizard>& wizard) { return user.Quests().IsWizardCompleted(static_cast<int32_t>(wizard->Id)); });
    if (_nonFinishedWizards.Count() == 0) {
        _isIdle = true;
        return _subscriber.Unsubscribe();
    }
    SortNonFinished();
    _currentEvent->MakeInitial();
    if (!TryLoadWizardLocalData(user)) StartFirst(user);
    // The state of the game may have changed since the tutorial was interrupted, so the current step may already be
    // done.
    CheckUntilStable(user);
    _currentEvent->Reset();
    if (_activeWizard) SetAutoOpening(false);
    Created().Dispatch();
    if (_activeWizard) RaiseStepsChanged();
}

/// Called when the game starts. Starts a tutorial if one is possible now, and completes tutorials that the player
/// doesn't need.
void WizardManager::StartFirst(const UserReadGuard& user) {
    auto finished = List<WizardKindId>::New();
    // `RemoveFastAt` moves the last tutorial to the free index, and it is checked next. So `i` only grows if nothing
    // was removed.
    for (int32_t i = 0; i < _nonFinishedWizards.Count() && !_activeWizard;) {
        const auto wizard = _nonFinishedWizards[i];
        if (wizard->IsFinishedByCondition(user, *_currentEvent) || IsOutgrown(user, *wizard)) {
            finished.Add(wizard->Id);
            CollectionsExtensions::RemoveFastAt(_nonFinishedWizards, i);
        } else if (wizard->TryStart(user, *_currentEvent, /*activate=*/true)) {
            if (wizard->RemoveAfterStart) CollectionsExtensions::RemoveFastAt(_nonFinishedWizards, i);
            _activeWizard = wizard;
            UpdateRetryPermission();
            wizard->CheckSteps(user, *_currentEvent);
        } else {
            ++i;
        }
    }
    FinishWizards(finished);
}

/// Returns a text that identifies the player on this device. A player who starts the game again from the beginning can
/// keep the same id, so the text also contains the time of registration.
static String PlayerKey(const UserReadGuard& user) {
    return Format("{0}.{1}", AppModel::Auth().GetPlayerKey(), user.Stats().RegistrationTime().Ticks());
}

/// Older versions of the game stored only the player's id with the tutorial. Returns true if `key` is the id of this
/// player. But a player of another server can have the same id. Players who registered in the last 10 minutes have
/// probably never played an older version, so returns false for them.
static bool IsOldKey(const UserReadGuard& user, const String& key) {
    const auto age = user.Normalization().Time() - user.Stats().RegistrationTime();
    return key == vantrel::ToString(AppModel::UserId()) && age > TimeSpan::FromMinutes(10);
}

/// Stores the current step on this device, so that the tutorial continues there after a restart. Does this only for
/// steps with `ResumePoint`. The text contains the ids of the tutorial and the step, and the player, for example
/// "7#2#...".
void WizardManager::SaveWizardLocalData() const {
    if (!_activeWizard || !_activeWizard->IsResumePoint()) return;
    auto& settings = AppModel::Settings().Local;
    settings.SetString(StoredWizardKey,
                       Format("{0}#{1}#{2}", static_cast<int32_t>(_activeWizard->Id),
                              _activeWizard->CurrentActiveStep()->Id, PlayerKey(AppModel::ReadUser())));
    settings.Save();
}

void WizardManager::RemoveWizardLocalData() {
    auto& settings = AppModel::Settings().Local;
    settings.DeleteKey(StoredWizardKey);
    settings.Save();
}

/// Continues the tutorial that was interrupted by the end of the game. `SaveWizardLocalData` has stored its id, its
/// step and the player. Returns false if nothing is stored for this player, or if the tutorial can't continue.
bool WizardManager::TryLoadWizardLocalData(const UserReadGuard& user) {
    const auto parts = AppModel::Settings().Local.GetString(StoredWizardKey).Split('#');
    if (parts.Count() < 3) return false;
    int32_t id = 0, step = 0;
    TryParse(parts[0].View(), id);
    TryParse(parts[1].View(), step);
    const auto wizard = FindNonFinished(WizardKindId{id});
    const bool isCurrentFormat = parts[2] == PlayerKey(user);
    const bool isOwn = isCurrentFormat || IsOldKey(user, parts[2]);
    if (!isOwn) return false;
    // In a new version of the game, the tutorial may have fewer steps than before, so check that the stored step still
    // exists.
    const bool hasStep = wizard && step >= 0 && !wizard->Steps.IsNullOrEmpty() && step < wizard->Steps.Count();
    if (!hasStep || IsOutgrown(user, *wizard)) {
        if (isCurrentFormat) RemoveWizardLocalData();
        return false;
    }
    wizard->ForceStart(step);
    CollectionsExtensions::RemoveFast(_nonFinishedWizards, wizard);
    _activeWizard = wizard;
    if (!isCurrentFormat) SaveWizardLocalData();  // replaces the text of an older version
    UpdateRetryPermission();
    wizard->CheckSteps(user, *_currentEvent);
    return true;
}

// Functions that other classes call.

int32_t WizardManager::LastActiveWizardStepId() const {
    return _activeWizard && _activeWizard->LastActiveStep() ? _activeWizard->LastActiveStep()->Id : -1;
}

String WizardManager::GetSoundTrack() const {
    const auto step = _activeWizard ? _activeWizard->CurrentActiveStep() : nullptr;
    return step ? step->GetSoundTrackName() : String("");
}

WizardPopupManager& WizardManager::Popup() {
    if (!_popup) _popup = New<WizardPopupManager>();
    return *_popup;
}

void WizardManager::ShowWizardPopup() {
    const auto step = _activeWizard ? _activeWizard->CurrentActiveStep() : nullptr;
    if (step && !Popup().PopupOpened()) Popup().Open(step->CopyState());
}

bool WizardManager::TryForceWizardStart(WizardKindId id, int32_t step) {
    if (_activeWizard) {
        if (Has(ImmutableWizards, _activeWizard->Id)) return false;
        const auto interrupted = _activeWizard;
        _activeWizard = nullptr;
        interrupted->ForceCancel();
        UpdateRetryPermission();
    }
    const auto wizard = FindNonFinished(id);
    if (!wizard) return false;
    const auto user = AppModel::ReadUser();
    if (IsForbiddenByLevel(user, *wizard)) return false;
    wizard->ForceStart(step);
    _activeWizard = wizard;
    UpdateRetryPermission();
    // The player may already have done what the first step asks for.
    _currentEvent->MakeInitial();
    TryCheck(user);
    _currentEvent->Reset();
    RaiseStepsChanged();
    return true;
}

bool WizardManager::TryForceWizardStart(int32_t stepId, bool evenCompleted) {
    const auto wizard = ConvertFromSimpleId(stepId);
    if (evenCompleted) RecoverFinishedWizard(wizard);
    return TryForceWizardStart(wizard, stepId % Wizard::UniqueIdShift);
}

bool WizardManager::RecoverFinishedWizard(WizardKindId id) {
    if (!IsWizardFinished(id)) return false;
    const auto wizard =
        Node()->GetAllBelow<Wizard>(/*alsoInactive=*/true).FirstOrDefault([id](const Link<Wizard>& each) {
            return each->Id == id;
        });
    if (!wizard) return false;
    _nonFinishedWizards.Add(wizard);
    if (_isIdle) {  // listen to the game's events again
        _isIdle = false;
        WhenEnabled();
        Created().Dispatch();
    }
    return true;
}

void WizardManager::CancelWizard() {
    SetAutoOpening(true);
    if (!_activeWizard) return;
    std::exchange(_activeWizard, nullptr)->ForceCancel();
    UpdateRetryPermission();
    RaiseStepsChanged();
}

void WizardManager::TrySkipWizard() {
    if (!_activeWizard) return;
    if (!Has(SkipConfirmationList, _activeWizard->Id)) return SkipWizard();
    const auto box = Warning(Localized("wizard-popup-skipConfirmation"));
    box->FirstButtonText = Localized("wizard-popup-skipButton");
    box->SecondButtonText = Localized("wizard-popup-dontSkipButton");
    Ask(box, [self = Weak<WizardManager>(this)] {
        if (const auto manager = self.Lock()) manager->SkipWizard();
    });
}

/// Ends the running tutorial because the player has skipped it. Also marks the tutorials in
/// `WizardsWillCompleteBySkipCurrent` as completed.
void WizardManager::SkipWizard() {
    if (!_activeWizard) return;
    _activeWizard->ForceCancel();
    SetAutoOpening(true);
    _wizardWasSkipped = true;
    New<TrackUserSkippedTutorialCmd>()->DisableErrorPopup()->Execute();
    const auto& completed = _activeWizard->WizardsWillCompleteBySkipCurrent;
    // The skipped tutorial itself counts as completed only if it is in the list. Otherwise it can start again later.
    if (Has(completed, _activeWizard->Id))
        OnWizardFinished(completed);
    else
        FinishWizards(completed);
    _activeWizard = nullptr;
    UpdateRetryPermission();
    RaiseStepsChanged();
}

void WizardManager::FinishWizard() {
    if (!_activeWizard) return;
    _activeWizard->ForceCancel();
    OnWizardFinished({_activeWizard->Id});
    RaiseStepsChanged();
}

void WizardManager::MakeForceStepCall(int32_t requiredStepId, bool convertToSimpleId) {
    if (!_activeWizard) return;
    const int32_t first = convertToSimpleId ? static_cast<int32_t>(_activeWizard->Id) * Wizard::UniqueIdShift : 0;
    _activeWizard->ForceStepSet(requiredStepId - first);
    RaiseStepsChanged();
}

Link<Wizard> WizardManager::FindNonFinished(WizardKindId id) const {
    return _nonFinishedWizards.FirstOrDefault([id](const Link<Wizard>& wizard) { return wizard->Id == id; });
}

void WizardManager::SortNonFinished() {
    _nonFinishedWizards = _nonFinishedWizards.OrderBy([](const Link<Wizard>& wizard) { return wizard->Id; });
}

}
