/*
 * Logs the player in and keeps the model going by dispatching the main thread's queues frame by
 * frame. The event handlers are subscribed before the first login. They and the callbacks of the
 * login steer the loop through `_isLoggingIn`, `_loginAgainAt` and `_isQuitting`. A failed login
 * stops the model and sets the time at which `Frame()` tries again, while a request to restart
 * first stops what is running and then logs in without this wait.
 */
#include "app/Application.h"

#include "app/LocalServer.h"
#include "app/ModelSetUp.h"
#include "base/text/Format.h"
#include "base/text/Url.h"
#include "core/AppModel.h"
#include "core/GlobalEvents.h"
#include "core/MainThread.h"
#include "net/CmdErrorMessage.h"
#include "net/ErrorCode.h"
#include "net/FaultDto.h"
#include "net/HttpCache.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthAction.h"
#include "services/accounts/LoginParams.h"
#include "services/errors/CmdErrorEvents.h"
#include "services/errors/ErrorManager.h"
#include "services/game/BaseGameCmd.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/LoginSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"
#include "session/login/LoginConnectionStatus.h"
#include "session/login/LoginFlow.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

namespace {

const TimeSpan FrameTime = TimeSpan::FromMilliseconds(33);
/// A login is a row of steps that each wait for the next frame.
const TimeSpan LoginFrameTime = TimeSpan::FromMilliseconds(1);
const TimeSpan QueueTime = TimeSpan::FromMilliseconds(42);

}

Application::Application(Options options) : _options(std::move(options)) {}
Application::~Application() = default;

void Application::SetUp() {
    _server = SetUpModel(_options);
    // Throws before a handler is subscribed or a login begins, so `Run()` doesn't reach its loop.
    if (_server && !_server->Failure().IsNull()) throw InvalidOperationException(Localized(_server->Failure()));

    _subscriber.Subscribe<GlobalEventRestartRequest>(
        "Application", [this](const GlobalEventRestartRequest& request) { OnRestart(request.LoginParams); });
    _subscriber.Subscribe<GlobalEventAskQuestion>(
        "Application", [this](const GlobalEventAskQuestion& question) { OnQuestion(question); });
    _subscriber.Subscribe<GlobalEventGameCmdError>(
        "Application", [this](const GlobalEventGameCmdError& error) { OnError(error, error.FaultDto()); });
    _subscriber.Subscribe<GlobalEventHttpCmdError>(
        "Application", [this](const GlobalEventHttpCmdError& error) { OnError(error, error.FaultDto); });
}

void Application::LogIn(const Ref<LoginParams>& params) {
    // Zero means that no new attempt is planned. If the old time stayed, `Frame()` would start
    // another login in each frame once it had passed.
    _loginAgainAt = TimeSpan();
    _login = LoginFlow::MakeCmd(params)
                 ->IfOk([this] {
                     _hasPlayed = true;
                     AppModel::Auth().WarnOfUnstored();
                     const auto server = AppModel::Settings().GameServer()->Credentials();
                     if (!server->ClientVersionIsLatest()) _status.Say("There is a newer version of the game.");
                 })
                 ->IfError([this](const Ref<ComplexCmd>& cmd) { OnLoginFailed(cmd->FaultDto); })
                 ->IfFinished([this] { _isLoggingIn = false; });
    // Set before `Execute()`: if the command finished within that call, setting it afterwards
    // would leave it true for good.
    _isLoggingIn = true;
    _login->Execute();
}

void Application::OnLoginFailed(const Ref<FaultDto>& fault) {
    const auto* failure = fault->Exception.As<LoginException>();
    String message = fault->Message;
    if (failure && failure->Fault) {
        // The game's own words for the player, and the cause for whoever has to look into it.
        const auto shown = AppModel::Errors().GetMessage(*failure->Fault, failure->Source);
        message = Format("{0} ({1})", shown->MainMessage, failure->Fault->Message);
    }
    // The model may have come up in part.
    if (AppModel::IsActive()) AppModel::Stop();
    LoginConnectionStatus::OnError();
    // Waits at least 5 seconds: 2,000 ms become 5,000, while 12,500 stay. The message drops the
    // fraction and then says 12 seconds.
    const int32_t wait = std::max(LoginConnectionStatus::GetTimeout(), 5000);
    _status.Say(Format("Can't sign in at {0}: {1}\nTrying again in {2} seconds; Ctrl-C ends the game.",
                       HideQueryValues(AppModel::Settings().Login()->AuthUrl), message, wait / 1000));
    _loginAgainAt = System::Clock().Elapsed() + TimeSpan::FromMilliseconds(wait);
}

void Application::OnRestart(const Ref<LoginParams>& params) {
    // Copies the reference to the parameters, because a login that is still running may end only
    // after the event is gone.
    const auto restart = [this, params] {
        if (AppModel::IsActive()) AppModel::Stop();
        LogIn(params);
    };
    if (_isLoggingIn)
        _login->Stop(restart);
    else
        restart();
}

void Application::OnQuestion(const GlobalEventAskQuestion& question) {
    const auto& params = *question.Params;
    auto text = params.TextData ? params.TextData->Text : nullptr;
    if (!text && params.SelectAccountData) text = params.SelectAccountData->Title;
    auto options = List<String>::New();
    for (const auto& option : params.Options) {
        auto name = option->TextData ? option->TextData->Text : nullptr;
        if (!name && option->SelectAccountData) name = option->SelectAccountData->Text;
        options.Add(LocalizedText::TextOf(name));
    }
    // The names were added in the order of `params.Options`, so the chosen number fits both lists.
    // A negative number means that nothing was chosen.
    const int32_t chosen = _status.Ask(LocalizedText::TextOf(text), options);
    if (chosen >= 0)
        question.ResultCallback(params.Options[chosen]);
    else
        question.ErrorCallback();
}

/// In place of the popup, which the terminal can't show: tells, and does what lets the game go on.
void Application::OnError(const GlobalEventCmdError& error, const Ref<FaultDto>& fault) {
    if (error.Message) _status.Say(error.Message->MainMessage);
    // Returns before `ResultProcessingAction`, so the error gets no answer, and the main loop ends
    // after this frame.
    if (fault && fault->ErrorCode() == ErrorCode::AnotherUserSessionIsActive) {
        _status.Say("The account is played on another device now.");
        return Quit();
    }
    // `Buttons` is a set of flags. If it contains both `Continue` and `Relogin`, the answer is
    // `Relogin`.
    const bool mustLogIn = (error.Buttons & ErrorDialogResult::Relogin) != ErrorDialogResult{};
    if (error.ResultProcessingAction)
        error.ResultProcessingAction(mustLogIn ? ErrorDialogResult::Relogin : ErrorDialogResult::Continue);
}

void Application::Frame() {
    if (_server) _server->GoOn(IsPlaying());
    MainThread::TryDispatchEventQueuesOnMainThread(QueueTime);
    // Checked after the queues: if a restart handled there has begun a login, `LogIn()` has
    // already cleared the time, and no second login starts.
    if (_loginAgainAt != TimeSpan() && System::Clock().Elapsed() >= _loginAgainAt) LogIn(LoginParams::Default());
}

bool Application::IsPlaying() const noexcept { return !_isLoggingIn && AppModel::IsActive(); }

void Application::Start() {
    SetUp();
    LogIn(LoginParams::Default());
}

void Application::Stop() {
    // Comes first, so that an event raised while the login and the model are stopping can't start
    // a new login.
    _subscriber.Unsubscribe();
    if (_isLoggingIn) _login->Stop([] {});
    AppModel::Stop();
    HttpCache::Clear();
}

int Application::Run() {
    Start();
    const auto start = System::Clock().Elapsed();
    auto nextStatus = start;
    while (!_isQuitting) {
        const auto frameStart = System::Clock().Elapsed();
        // Checked before the frame, so a limit of 0 ends the game without running one.
        if (_options.For && frameStart - start >= *_options.For) break;
        Frame();
        // `nextStatus` stays in the past during the login, so the status appears in the first
        // frame in which the player is signed in, and then about once a second.
        if (frameStart >= nextStatus && IsPlaying()) {
            _status.Show();
            nextStatus = frameStart + TimeSpan::FromSeconds(1);
        }
        // A frame that took 10 ms sleeps for the other 23 of its 33 ms. If it took longer than its
        // share, the rest is negative and the next frame follows without sleep.
        const auto left = (_isLoggingIn ? LoginFrameTime : FrameTime) - (System::Clock().Elapsed() - frameStart);
        // A tick is 100 nanoseconds, so 1 ms is 10,000 ticks or 1,000,000 nanoseconds.
        if (left > TimeSpan()) std::this_thread::sleep_for(std::chrono::nanoseconds(left.Ticks() * 100));
    }
    Stop();
    _status.Say("Goodbye.");
    // Only a run with a time limit can give 1, namely if no login has succeeded in it. One success
    // is enough for 0, even if a later login fails.
    return _options.For && !_hasPlayed ? 1 : 0;
}

}
