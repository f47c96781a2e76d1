#include "viewmodel/login/LoginManager.h"

#include "core/AppModel.h"
#include "core/GlobalEvents.h"
#include "core/Guarded.h"
#include "core/LogManager.h"
#include "core/settings/BuildSettings.h"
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

/// Returns the error for a login that ends on purpose. It isn't logged.
static ExceptionRef Interrupted(const char* why) {
    return ExceptionRef::Of(CreatedWithStacktraceException(Format("Interaction required{0}", why), false));
}

/// Subscribes to the events with which other parts of the program restart the login or open the support page.
LoginManager::LoginManager() {
    _subscriber.Subscribe<GlobalEventRestartRequest>(
        "Restart request", [this](const GlobalEventRestartRequest& request) { RequestRestart(request.LoginParams); });
    _subscriber.Subscribe<GlobalEventNeedSupport>("Support", [this](const auto&) {
        // Opening the support page closes all popups, also the one that the login waits for. So the login must end
        // first.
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

/// Starts the login again with other parameters. Stops the running login first.
void LoginManager::RequestRestart(const Ref<LoginParams>& params) {
    Log.Info("Requesting restart...");
    // The old login may still be waiting for the player's answer. Take its callback away now, so that a late answer has
    // no effect.
    const auto waiting = std::exchange(_waiting, nullptr);
    if (!_cmd) return AppViewModel::Restart(params);
    Log.Info("Requesting restart = waiting for ComplexCmd to finish");
    _cmd->Stop([this, params] {
        _cmd = nullptr;
        AppViewModel::Restart(params);
    });
    // End the step that waits for the answer, so that the login can stop.
    if (waiting) waiting(Interrupted(" (restart)"));
}

/// Logs in with the stored account, asks the player for one, or shows the introduction to a new player.
void LoginManager::ChooseAuthWay() {
    const auto& explicitLogin = _params->ExplicitLogin;
    switch (_params->Option) {
        case AuthOption::Default: {
            // The caller has chosen an account. If its password is missing, the player must enter the e-mail address
            // and the password.
            if (explicitLogin)
                return explicitLogin->IsGlobalWithoutPassword() ? AskForPassword(nullptr) : StartAuth(Steps::All);
            const auto& auth = AppModel::Auth();
            if (!auth.HasState()) return ShowIntro();
            const auto user = auth.GetCurrent();
            if (!user) return AskForAccount();
            return user->IsGlobalWithoutPassword() ? AskForPassword(user->GlobalCredentials->Email)
                                                   : StartAuth(Steps::All);
        }
        case AuthOption::ClearLogin: return ShowIntro();
        case AuthOption::InteractionRequired:
            if (explicitLogin && explicitLogin->IsGlobalWithoutPassword())
                return AskForPassword(explicitLogin->GlobalCredentials->Email);
            return AskForAccount();
        case AuthOption::ForceLogin: return StartAuth(Steps::All);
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
    AppViewModel::Popups()->Open(PopupType::AuthorizationPopup, state);
}

bool LoginManager::StopWaiting() {
    const auto waiting = std::exchange(_waiting, nullptr);
    return static_cast<bool>(waiting);
}

/// Runs the steps of the login one after the other. `Steps::AfterIntro` skips the manifest and the required content,
/// because the introduction has already loaded them.
void LoginManager::StartAuth(Steps wanted) {
    // The login is already running.
    if (_cmd) return;
    _flow = New<LoginFlow>(_params);
    const bool isAfterIntro = wanted == Steps::AfterIntro;
    auto steps = List<Step>::New();
    if (!isAfterIntro)
        steps.Add(WithErrorPopup(&LoginFlow::LoadManifest, ErrorDialogResult::Support | ErrorDialogResult::Retry));
    steps.Add(WithErrorPopup(&LoginFlow::Authenticate, AllButtons));
    steps.Add([this](const Callback& done) { ChoosePreferredServer(done); });
    if (!isAfterIntro) steps.Add([this](const Callback& done) { LoadRequiredBundles(LoginParams::Default(), done); });
    steps.Add(WithErrorPopup(&LoginFlow::SignIn, AllButtons));
    steps.Add([this](const Callback& done) { LoadAllBundles(done); });
    steps.Add(WithErrorPopup(&LoginFlow::PrepareToFinishLogin, AllButtons));
    steps.Add([this](const Callback& done) { SwitchToMainScene(done); });
    Run(steps, nullptr);
}

/// Loads what the introduction needs and opens it. `CheckViber` also checks whether the player uses the messenger.
void LoginManager::ShowIntro() {
    _flow = New<LoginFlow>(_params);
    Run({[flow = _flow](const Callback& done) { flow->CheckViber(done); },
         WithErrorPopup(&LoginFlow::LoadManifest, ErrorDialogResult::Support | ErrorDialogResult::Retry),
         [this](const Callback& done) { LoadRequiredBundles(_params, done); },
         [this](const Callback& done) { GetWelcomeScreenData(done); }},
        &AppViewModel::SwitchToIntroScene);
}

/// Runs the steps and then calls `whenOk`. If a step fails, the login ends.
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

LoginManager::Step LoginManager::WithErrorPopup(FlowStep step, ErrorDialogResult offered) {
    return WithErrorPopup([flow = _flow, step](const Callback& done) { (flow.Get()->*step)(done); }, offered);
}

/// Returns a step that shows an error popup if it fails. The player can then try it again.
LoginManager::Step LoginManager::WithErrorPopup(Step step, ErrorDialogResult offered) {
    return [this, step, offered](const Callback& done) {
        step([this, step, offered, done](const ExceptionRef& error) {
            const auto* failure = error.As<LoginException>();
            if (failure && failure->Fault) return ShowFailure(*failure, offered, WithErrorPopup(step, offered), done);
            done(error);
            // If the player must answer a question first, the step has set `Interaction`. Log in again with these
            // parameters.
            if (const auto interaction = _flow ? std::exchange(_flow->Interaction, nullptr) : nullptr)
                RequestRestart(interaction);
        });
    };
}

/// Returns the buttons of the error popup. `offered` contains those that make sense at this step of the login.
/// `GetButtons` can also choose `LogOut` if it isn't offered. So allow this button in the call and correct the result
/// afterwards.
static ErrorDialogResult ButtonsFor(const FaultDto& fault, ErrorSource source, ErrorDialogResult offered) {
    using enum ErrorDialogResult;
    const auto buttons = AppModel::Errors().GetButtons(fault, source, /*forceRelogin=*/false, offered | LogOut);
    // If "Log out" isn't offered, nobody is logged in yet. Then this button would skip the failed step, so show "Retry"
    // instead.
    const bool isLogOutWrong = !HasFlag(offered, LogOut) && HasFlag(buttons, LogOut);
    return isLogOutWrong ? (buttons & ~LogOut) | Retry : buttons;
}

/// Shows an error popup. `offered` contains the possible buttons, and `step` is repeated after "Retry".
void LoginManager::ShowFailure(const LoginException& failure, ErrorDialogResult offered, const Step& step,
                               const Callback& done) {
    const auto& fault = *failure.Fault;
    const auto& errors = AppModel::Errors();
    // After a wrong password, the player is asked for it again. The form already contains the e-mail address.
    const auto& login = _params->ExplicitLogin;
    const bool isPasswordWrong = fault.ErrorCode() == ErrorCode::GlobalUserValidationFailed && login;
    const auto paramsAfterLogOut =
        isPasswordWrong && login->GlobalCredentials
            ? LoginParams::Global(AuthOption::InteractionRequired, login->GlobalCredentials->Email, nullptr,
                                  login->ClusterId)
            : LoginParams::With(AuthOption::InteractionRequired);
    GlobalEventHttpCmdError event;
    event.Tag = ErrorTag;
    event.FaultDto = failure.Fault;
    event.Message = errors.GetMessage(fault, failure.Source);
    // After a wrong password, nobody is logged in, so the popup doesn't offer "Log out". "Retry" opens the form again.
    event.Buttons = isPasswordWrong ? ErrorDialogResult::Support | ErrorDialogResult::Retry
                                    : ButtonsFor(fault, failure.Source, offered);
    event.NativePopup = errors.NeedNativePopup(fault, failure.Source);
    LoginConnectionStatus::OnError(failure.Source == ErrorSource::Bundles ? LoginConnectionStatus::Kind::Download
                                                                          : LoginConnectionStatus::Kind::Answer);
    event.TimeoutMs = LoginConnectionStatus::GetTimeout();
    event.ResultProcessingAction = [=, this](ErrorDialogResult button) {
        // Logging out opens the login form, and "Retry" after a wrong password must do the same.
        if (isPasswordWrong && button == ErrorDialogResult::Retry) button = ErrorDialogResult::LogOut;
        if (StopWaiting()) OnFailureButton(button, paramsAfterLogOut, step, done);
    };
    _waiting = done;
    StaticEvent::DispatchEnqueue(event);
}

/// Called when the player has chosen a button of the error popup. "Log out" restarts the login with
/// `paramsAfterLogOut`.
void LoginManager::OnFailureButton(ErrorDialogResult button, const Ref<LoginParams>& paramsAfterLogOut,
                                   const Step& step, const Callback& done) {
    if (button == ErrorDialogResult::Retry) {
        // The failed step may have started the model. Stop the model before the step is repeated.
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

/// If the player has opened a link that leads to another server, asks whether to go there.
void LoginManager::ChoosePreferredServer(const Callback& done) {
    auto& launch = AppModel::Launch();
    const auto preferred = launch.PreferredServerId();
    if (!preferred || preferred == AppModel::Auth().GetCurrentClusterId()) return _flow->FollowLinkToCurrentWorld(done);
    // Anybody can send such a link, so ask the player before switching to the other server.
    launch.ClearServerId();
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
    AppViewModel::Popups()->Open(PopupType::ServerSelectionPopup, state);
}

/// Continues the login on the chosen server. The link is only followed if the player has chosen its server.
void LoginManager::GoToServer(int32_t id, std::optional<int32_t> preferred, const Callback& done) {
    auto& launch = AppModel::Launch();
    if (id != preferred)
        launch.DropDeeplink();
    else if (!launch.RawData().IsNull())
        Guarded(Log, "Failed to go on with the link", [&] { launch.ContinueDeeplink(); });
    AppViewModel::CloseAllPopups();
    if (id == AppModel::Auth().GetCurrentClusterId()) return done(nullptr);
    // Another server needs a new login.
    done(Interrupted(""));
    RequestRestart(LoginParams::Cluster(id));
}

/// Loads the content without which the game can't start. After a failure, logs in with the parameters `again`.
void LoginManager::LoadRequiredBundles(const Ref<LoginParams>& again, const Callback& done) {
    AppViewModel::Bundles()->Initialize();
    // Tell the server that this player must download content first.
    _bundles.Subscribe(AppViewModel::Bundles()->RequiredDownloadingStarted(), [] {
        const auto user = AppModel::Auth().GetCurrent();
        const auto credentials = user ? user->Credentials : nullptr;
        New<LogRequiredBunldesDownloadCmd>(credentials ? std::optional(credentials->Id) : std::nullopt)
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

/// Loads content and continues when the required part is complete.
void LoginManager::LoadBundles(GlobalEventGameLoadingProgress stage, bool loadExtraBundles,
                               const Ref<LoginParams>& again, const Callback& done) {
    const auto bundles = AppViewModel::Bundles();
    _bundles.Subscribe(bundles->RequiredLoaded(), [=, this](const ExceptionRef& error) {
        _bundles.Unsubscribe();
        if (!error) {
            // `loadExtraBundles` is only true for the last download of the login. So all downloads have succeeded now.
            if (loadExtraBundles) LoginConnectionStatus::OnOk(LoginConnectionStatus::Kind::Download);
            return done(nullptr);
        }
        // The manifest may name files that no longer exist. A new login loads the current manifest.
        const auto restart = [this, again](const Callback& end) {
            end(Interrupted(" (bundles)"));
            RequestRestart(again);
        };
        ShowFailure(LoginException(New<FaultDto>(error), ErrorSource::Bundles),
                    ErrorDialogResult::Support | ErrorDialogResult::Retry, restart, done);
    });
    bundles->Load(stage, loadExtraBundles);
}

/// Loads what the introduction shows, for example the number of players.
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

/// Opens the base. If there is a newer version of the game, offers it first.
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
    // The player can go on with the old version, so the base opens after each answer.
    vantrel::Ask(Choice(Localizer::SafeLocalize("controls-alertPopup-newVersionAvaliable")), updateAndOpen, open, open);
}

}
