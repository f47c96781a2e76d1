#include "viewmodel/login/LoginManager.h"

#include "core/AppModel.h"
#include "core/GlobalEvents.h"
#include "core/Guarded.h"
#include "core/LogManager.h"
#include "core/settings/BuildSettings.h"
#include "engine/nodes/Waits.h"
#include "net/ConnectionError.h"
#include "net/ErrorCode.h"
#include "net/FaultDto.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/accounts/ExplicitLoginData.h"
#include "services/accounts/LoginParams.h"
#include "services/errors/CmdErrorEvents.h"
#include "services/settings/GameCluster.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/text/Localizer.h"
#include "session/launch/LaunchManager.h"
#include "session/login/AuthCommands.h"
#include "session/login/GetWelcomeScreenDataCmd.h"
#include "session/login/LoginConnectionStatus.h"
#include "session/login/LoginFlow.h"
#include "system/WebException.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IAppView.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/login/AuthorizationState.h"
#include "viewmodel/login/ServerSelectionState.h"
#include "viewmodel/login/SupportUtility.h"
#include "viewmodel/resources/IBundleManager.h"

namespace vantrel {

static constinit Logger Log("LoginManager");

static constexpr auto AllButtons = ErrorDialogResult::Support | ErrorDialogResult::LogOut | ErrorDialogResult::Retry;

/// Returns an exception for the callback of a login step. It ends the login, but is neither logged nor shown to the
/// player. Use this if the login ends on purpose, for example before another login starts.
static ExceptionRef Interrupted(const char* why) {
    return ExceptionRef::Of(
        CreatedWithStacktraceException(Format("Interaction required{0}", why), /*mustBeLogged=*/false));
}

/// Subscribes to the events with which other parts of the program restart the login or open the support page.
LoginManager::LoginManager() {
    _subscriber.Subscribe<GlobalEventRestartRequest>(
        "Restart request", [this](const GlobalEventRestartRequest& request) { RequestRestart(request.LoginParams); });
    _subscriber.Subscribe<GlobalEventNeedSupport>("Support", [this](const auto&) {
        // Opening the support page closes all popups. If the login is waiting for the player's answer in a popup, this
        // answer would never come. So `OpenSupport` also ends this login and starts a new one.
        if (const auto waiting = std::exchange(_waiting, nullptr))
            OpenSupport(waiting);
        else
            SupportUtility::OpenSupport(/*closeForms=*/true);
    });
}

LoginManager::~LoginManager() = default;

/// Starts a login. Errors are shown to the player.
void LoginManager::StartLogin(const Ref<LoginParams>& params) {
    _params = params;
    try {
        LoginFlow::Start();
        ChooseAuthWay();
    } catch (const std::exception&) {
        OnLoginFailed(ExceptionRef::Current());
    }
}

void LoginManager::ContinueLogin(const Ref<LoginParams>& params) {
    if (_cmd) return Log.Error("Trying continue login when current login != null");
    _params = params;
    StartAuth(Steps::AfterIntro);
}

/// Logs in again with other parameters. If a login is already running, stops it first.
void LoginManager::RequestRestart(const Ref<LoginParams>& params) {
    Log.Info("Requesting restart...");
    // The old login may be waiting for the player's answer. Reset `_waiting` now, so that a late answer has no effect.
    const auto endWaitingStep = std::exchange(_waiting, nullptr);
    if (!_cmd) return AppViewModel::Restart(params);
    Log.Info("Requesting restart = waiting for ComplexCmd to finish");
    _cmd->Stop([this, params] {
        _cmd = nullptr;
        AppViewModel::Restart(params);
    });
    // Stop() takes effect only after the current step. So end this step now if it is waiting for an answer.
    if (endWaitingStep) endWaitingStep(Interrupted(" (restart)"));
}

/// Decides how the login begins. If the account is known, logs in. Otherwise opens the login popup, or the intro for a
/// new player.
void LoginManager::ChooseAuthWay() {
    const auto& explicitLogin = _params->ExplicitLogin;
    switch (_params->Option) {
    case AuthOption::Default: {
        // The caller has chosen an account. If its password is missing, the player must enter the e-mail address
        // and the password.
        if (explicitLogin)
            return explicitLogin->IsGlobalWithoutPassword() ? AskForPassword(nullptr) : StartAuth(Steps::All);
        const auto& auth = AppModel::Auth();
        if (!auth.HasState()) return ShowIntro();  // no stored accounts, so this is a new player
        const auto user = auth.GetCurrent();
        if (!user) return AskForAccount();
        return user->IsGlobalWithoutPassword() ? AskForPassword(user->GlobalCredentials->Email)
                                               : StartAuth(Steps::All);
    }
    // A new player has left the login popup without logging in.
    case AuthOption::ClearLogin: return ShowIntro();
    // The player must log in again, for example after a logout.
    case AuthOption::InteractionRequired:
        if (explicitLogin && explicitLogin->IsGlobalWithoutPassword())
            return AskForPassword(explicitLogin->GlobalCredentials->Email);
        return AskForAccount();
    // Logs in without the intro, for example after the player has chosen "New game" in the login popup.
    case AuthOption::ForceLogin: return StartAuth(Steps::All);
    // The player has pressed "Support" in the login popup. Open the support page in the browser, and then start
    // again with the login popup.
    case AuthOption::Support:
        SupportUtility::OpenSupport(/*closeForms=*/false);
        return RequestRestart(LoginParams::With(AuthOption::InteractionRequired));
    }
}

/// Opens the popup in which the player chooses how to log in.
void LoginManager::AskForAccount() {
    AppViewModel::Popups()->Open(PopupType::AuthorizationPopup);
}

/// Opens the popup in which the player logs in with an e-mail address and a password. `email` can be null.
void LoginManager::AskForPassword(const String& email) {
    const auto state = New<AuthorizationState>();
    state->OrvandiIdMode = true;
    state->Email = email;
    AppViewModel::Popups()->Open(state);
}

bool LoginManager::StopWaiting() {
    const auto waiting = std::exchange(_waiting, nullptr);
    return static_cast<bool>(waiting);
}

void LoginManager::StartAuth(Steps wanted) {
    // The login is already running.
    if (_cmd) return;
    _flow = New<LoginFlow>(_params);
    const LoginFlow::ScreenSteps screens{
        .WithErrorPopup = [this](const Step& step) { return WithErrorPopup(step, AllButtons); },
        .ChooseServer = [this](const Callback& done) { ChoosePreferredServer(done); },
        .LoadRequiredBundles = [this](const Callback& done) { LoadRequiredBundles(LoginParams::Default(), done); },
        .LoadAllBundles = [this](const Callback& done) { LoadAllBundles(done); },
        .OpenMainScene = [this](const Callback& done) { SwitchToMainScene(done); }};
    Run(_flow->Steps(screens, /*isAfterIntro=*/wanted == Steps::AfterIntro), nullptr);
}

/// Loads the content and the data that the intro shows, and then opens the intro. It has a button for logging in with
/// the messenger Viber, but only for players who use Viber. `CheckViber` finds this out.
void LoginManager::ShowIntro() {
    _flow = New<LoginFlow>(_params);
    Run({[flow = _flow](const Callback& done) { flow->CheckViber(done); },
         WithErrorPopup([flow = _flow](const Callback& done) { flow->LoadManifest(done); }, AllButtons),
         [this](const Callback& done) { LoadRequiredBundles(_params, done); },
         [this](const Callback& done) { GetWelcomeScreenData(done); }},
        &AppViewModel::SwitchToIntroScene);
}

/// Runs the steps of a login and then calls `whenOk`, which can be null. If a step fails, the login ends and the player
/// sees the error.
void LoginManager::Run(const List<Step>& steps, Action<> whenOk) {
    const auto held = Ref(this);
    _cmd = New<ComplexCmd>(steps);
    _cmd->IfOk([held, whenOk] {
            held->_cmd = nullptr;
            // Warn the player if the account couldn't be stored on the device.
            AppModel::Auth().WarnOfUnstored();
            whenOk.SafeInvoke();
        })
        ->IfError([held](const Ref<ComplexCmd>& cmd) {
            held->_cmd = nullptr;
            held->OnLoginFailed(cmd->FaultDto->Exception);
        })
        ->Execute();
}

void LoginManager::OnLoginFailed(const ExceptionRef& error) {
    const auto* ending = error.As<CreatedWithStacktraceException>();
    if (ending && !ending->MustBeLogged) return;  // The login was ended on purpose and continues somewhere else.
    ShowFailure(
        LoginException(New<FaultDto>(error), ErrorSource::SignIn), AllButtons,
        [this](const Callback&) { RequestRestart(_params); }, [](const ExceptionRef&) {});
}

/// Returns true if a step of the login has failed because the connection was interrupted. Returns false after a
/// timeout.
static bool IsInterruption(const ExceptionRef& error) {
    const auto* failure = error.As<LoginException>();
    const auto cause = failure && failure->Fault ? failure->Fault->Exception : nullptr;
    const auto* web = cause.As<WebException>();
    const bool hasTimedOut = web && (web->Status() == WebExceptionStatus::RequestCancelled ||
                                     web->Status() == WebExceptionStatus::Timeout);
    return IsConnectionError(cause) && !hasTimedOut;
}

/// Repeats a step after two seconds. A device that has just woken up needs a moment to connect.
static Routine Repeat(ComplexCmd::Step step, ComplexCmd::Callback done) {
    co_yield New<WaitForRealSeconds>(2.0f);
    step(done);
}

LoginManager::Step LoginManager::WithErrorPopup(Step step, ErrorDialogResult offered) {
    return [this, step, offered](const Callback& done) {
        const Callback finish = [this, step, offered, done](const ExceptionRef& error) {
            // `error` is null if `step` has succeeded.
            const auto* failure = error.As<LoginException>();
            if (failure && failure->Fault) return ShowFailure(*failure, offered, WithErrorPopup(step, offered), done);
            done(error);
            // If the player must enter an account first, `Authenticate` fails and stores the parameters of the next
            // login in `Interaction`. Start this login, which opens the login popup.
            if (const auto interaction = _flow ? std::exchange(_flow->Interaction, nullptr) : nullptr)
                RequestRestart(interaction);
        };
        step([step, finish](const ExceptionRef& error) {
            if (IsInterruption(error))
                RoutineLauncher::Start(Repeat(step, finish));  // try once more before the player sees an error
            else
                finish(error);
        });
    };
}

/// Returns the buttons of the error popup for this error. `offered` contains the buttons that are possible at this step
/// of the login.
static ErrorDialogResult ButtonsFor(const FaultDto& fault, ErrorSource source, ErrorDialogResult offered) {
    using enum ErrorDialogResult;
    // For some errors, `GetButtons` always returns "Log out". If the last argument doesn't contain this button, it also
    // logs an error. To avoid this, always pass `LogOut` here. If this step doesn't offer "Log out", the button is
    // replaced below.
    const auto buttons = AppModel::Errors().GetButtons(fault, source, /*forceRelogin=*/false, offered | LogOut);
    // A new player has no account yet and so can't log out. After a failed download, logging out wouldn't help. In both
    // cases, show "Retry" instead.
    const bool canLogOut =
        HasFlag(offered, LogOut) && AppModel::Auth().HasState() && source != ErrorSource::Bundles;
    const bool isLogOutWrong = !canLogOut && HasFlag(buttons, LogOut);
    return isLogOutWrong ? (buttons & ~LogOut) | Retry : buttons;
}

/// Shows an error popup after a failed step of the login. `offered` contains the buttons that are possible at this
/// step. "Retry" calls `step`. If the server has refused the player's e-mail address or password, "Retry" opens the
/// login popup instead, because the same input would fail again.
void LoginManager::ShowFailure(const LoginException& failure, ErrorDialogResult offered, const Step& step,
                               const Callback& done) {
    const auto& fault = *failure.Fault;
    const auto& errors = AppModel::Errors();
    // "Log out" restarts the login with `paramsAfterLogOut`, which open the login popup. If "Retry" opens the login
    // popup, the popup already contains the player's e-mail address.
    const auto& login = _params->ExplicitLogin;
    const bool isPasswordWrong = fault.ErrorCode() == ErrorCode::GlobalUserValidationFailed && login;
    // The server can also refuse the account although the password is right, for example because of a ban. If no
    // account is stored, "Log out" isn't offered, so only "Retry" can lead back to the login popup.
    const bool isAddressRefused =
        login && login->GlobalCredentials && !fault.Exception && !AppModel::Auth().HasState();
    const bool retryOpensForm = isPasswordWrong || isAddressRefused;
    const auto paramsAfterLogOut =
        retryOpensForm && login->GlobalCredentials
            ? LoginParams::Global(AuthOption::InteractionRequired, login->GlobalCredentials->Email, nullptr,
                                  login->ClusterId)
            : LoginParams::With(AuthOption::InteractionRequired);
    GlobalEventHttpCmdError event;
    event.Tag = ErrorTag;
    event.FaultDto = failure.Fault;
    event.Message = errors.GetMessage(fault, failure.Source);
    // After a wrong password, nobody is logged in, so the popup doesn't offer "Log out".
    event.Buttons = isPasswordWrong ? ErrorDialogResult::Support | ErrorDialogResult::Retry
                                    : ButtonsFor(fault, failure.Source, offered);
    event.NativePopup = errors.NeedNativePopup(fault, failure.Source);
    // After several errors within a few minutes, "Retry" is locked for some time. This protects the server from too
    // many requests.
    LoginConnectionStatus::OnError(failure.Source == ErrorSource::Bundles ? LoginConnectionStatus::Kind::Download
                                                                          : LoginConnectionStatus::Kind::Answer);
    event.TimeoutMs = LoginConnectionStatus::GetTimeout();
    event.ResultProcessingAction = [=, this](ErrorDialogResult button) {
        // "Retry" must open the login form, as "Log out" does.
        if (retryOpensForm && button == ErrorDialogResult::Retry) button = ErrorDialogResult::LogOut;
        // Ignore the answer if the login was restarted in the meantime.
        if (StopWaiting()) OnFailureButton(button, paramsAfterLogOut, step, done);
    };
    _waiting = done;
    StaticEvent::DispatchEnqueue(event);
}

/// Called when the player has chosen a button of the error popup. "Retry" calls `step`, which usually repeats the
/// failed step. "Log out" restarts the login with `paramsAfterLogOut`. "Support" ends the login and opens the support
/// page. Any other button restarts the login with the same parameters as before.
void LoginManager::OnFailureButton(ErrorDialogResult button, const Ref<LoginParams>& paramsAfterLogOut,
                                   const Step& step, const Callback& done) {
    if (button == ErrorDialogResult::Retry) {
        // The failed step may have loaded the player's data and started `AppModel`. Stop it, because the repeated step
        // starts it again.
        if (AppModel::IsActive()) AppModel::Stop();
        step(done);
    } else if (button == ErrorDialogResult::Support) {
        OpenSupport(done);
    } else {
        done(Interrupted(" (DialogResult:LogOut)"));
        RequestRestart(button == ErrorDialogResult::LogOut ? paramsAfterLogOut : _params);
    }
}

void LoginManager::OpenSupport(const Callback& done) {
    done(Interrupted(" (DialogResult:Support)"));
    SupportUtility::OpenSupport(/*closeForms=*/true);
    RequestRestart(LoginParams::With(AuthOption::InteractionRequired));
}

/// If the player cancels, the login continues in the current world. The next step of the login follows a link into the
/// current world without a question.
void LoginManager::ChoosePreferredServer(const Callback& done) {
    auto& launch = AppModel::Launch();
    const auto preferred = launch.PreferredServerId();
    if (!preferred || preferred == AppModel::Auth().GetCurrentClusterId()) return done(nullptr);
    // Anybody can send such a link, so ask the player before switching to the other server.
    launch.ClearServerId();  // otherwise the next login would ask again
    const auto state = New<ServerSelectionState>();
    state->View = ServerSelectionState::ViewState::ContinueFromDeeplink;
    state->PreferredServerId = preferred;
    state->OnCancel = [this, done] {
        if (StopWaiting()) done(nullptr);
    };
    state->OnClusterSelect = [=, this](const Ref<GameCluster>& cluster) {
        if (StopWaiting()) GoToServer(cluster->Id, preferred, done);
    };
    _waiting = done;
    AppViewModel::Popups()->Open(state);
}

/// Enters the server `id`, which the player has chosen. If this is the current server, the login continues. Otherwise a
/// new login starts. The game was opened with a link to the server `preferred`. If the player has chosen another
/// server, the link is forgotten.
void LoginManager::GoToServer(int32_t id, std::optional<int32_t> preferred, const Callback& done) {
    auto& launch = AppModel::Launch();
    if (id != preferred)
        launch.DropDeeplink();
    else if (!launch.RawData().IsNull())
        Guarded(Log, "Failed to go on with the link", [&] { launch.ContinueDeeplink(); });
    AppViewModel::CloseAllPopups();
    if (id == AppModel::Auth().GetCurrentClusterId()) return done(nullptr);
    // The player is logged in to the current server. Another server needs a new login.
    done(Interrupted(""));
    RequestRestart(LoginParams::Cluster(id));
}

void LoginManager::LoadRequiredBundles(const Ref<LoginParams>& again, const Callback& done) {
    AppViewModel::Bundles()->Initialize();
    // When the download starts, report this to the authentication service. The report contains the id of the current
    // account, if there is one.
    _bundles.Subscribe(AppViewModel::Bundles()->RequiredDownloadingStarted(), [] {
        const auto user = AppModel::Auth().GetCurrent();
        const auto credentials = user ? user->Credentials : nullptr;
        New<LogRequiredBundlesDownloadCmd>(credentials ? std::optional(credentials->Id) : std::nullopt)
            ->DisableErrorPopup()
            ->Execute();
    });
    LoadBundles(GlobalEventGameLoadingProgress::BundlesLoading, /*loadExtraBundles=*/false, again, done);
}

void LoginManager::LoadAllBundles(const Callback& done) {
    AppViewModel::Bundles()->SetLocale(Localizer::Instance()->CurrentCulture());
    LoadBundles(GlobalEventGameLoadingProgress::DelayedBundlesLoading, /*loadExtraBundles=*/true,
                LoginParams::Default(), done);
}

/// Loads content and calls `done` when the required part is complete. If `loadExtraBundles` is true, the rest is loaded
/// while the player is playing.
void LoginManager::LoadBundles(GlobalEventGameLoadingProgress stage, bool loadExtraBundles,
                               const Ref<LoginParams>& again, const Callback& done) {
    const auto bundles = AppViewModel::Bundles();
    _bundles.Subscribe(bundles->RequiredLoaded(), [=, this](const ExceptionRef& error) {
        _bundles.Unsubscribe();
        if (!error) {
            // After several failed downloads, "Retry" is locked for some time. This download was successful, so forget
            // the failed ones. Only the last download of a login does this, and only this one has `loadExtraBundles`.
            if (loadExtraBundles) LoginConnectionStatus::OnOk(LoginConnectionStatus::Kind::Download);
            return done(nullptr);
        }
        // "Retry" starts a new login instead of repeating the download. The manifest may name files that no longer
        // exist, and a new login loads the current manifest.
        const auto restart = [this, again](const Callback& end) {
            end(Interrupted(" (bundles)"));
            RequestRestart(again);
        };
        ShowFailure(LoginException(New<FaultDto>(error), ErrorSource::Bundles), AllButtons, restart, done);
    });
    bundles->Load(stage, loadExtraBundles);
}

/// Loads the data that the intro shows, for example the number of players. If this fails, the player can try again.
void LoginManager::GetWelcomeScreenData(const Callback& done) {
    const Step load = [](const Callback& finished) {
        New<GetWelcomeScreenDataCmd>()
            ->DisableErrorPopup()
            ->IfOk([finished] { finished(nullptr); })
            ->IfError([finished](const Ref<GetWelcomeScreenDataCmd>& cmd) {
                finished(ExceptionRef::Of(LoginException(cmd->Response()->FaultDto, ErrorSource::Auth)));
            })
            ->Execute();
    };
    const auto loadOrShowError = WithErrorPopup(load, ErrorDialogResult::Support | ErrorDialogResult::Retry);
    loadOrShowError(done);
}

/// Opens the main scene, in which the player sees the base. If there is a newer version of the game, first asks whether
/// to download it.
void LoginManager::SwitchToMainScene(const Callback& done) {
    StaticEvent::DispatchEnqueue(GlobalEventGameLoadingProgress::MainSceneLoading);
    const auto open = [done] { AppViewModel::SwitchToScene(SceneId::Main, [done] { done(nullptr); }); };
    const auto update = BuildSettingsConfig::UpdateUrl();
    if (String::IsNullOrEmpty(update) || AppModel::Settings().GameServer()->Credentials()->ClientVersionIsLatest())
        return open();
    const auto updateAndOpen = [open, update] {
        AppViewModel::AppView()->OpenUrl(update);
        open();
    };
    // The old version still works, so the main scene opens even if the player doesn't want to update.
    vantrel::Ask(Choice(Localizer::SafeLocalize("controls-alertPopup-newVersionAvaliable")), updateAndOpen, open, open);
}

}
