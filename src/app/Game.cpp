#include "app/Game.h"

#include "app/LocalServer.h"
#include "app/ModelSetUp.h"
#include "app/TerminalView.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "core/MainThread.h"
#include "engine/Engine.h"
#include "engine/application/EngineApplication.h"
#include "engine/application/GameWindow.h"
#include "engine/audio/SoundOutput.h"
#include "engine/device/Screen.h"
#include "services/accounts/LoginParams.h"
#include "services/device/DeviceInfoProvider.h"
#include "services/text/Localized.h"
#include "session/launch/LaunchManager.h"
#include "session/refresh/SendLastChanges.h"
#include "system/Clock.h"
#include "system/System.h"
#include "view/shell/AppView.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/login/ILoginManager.h"

namespace vantrel {

Game::Game(Options options) : _options(std::move(options)) {}
Game::~Game() = default;

void Game::Start() {
    _server = SetUpModel(_options);
    EngineApplication::SetFrameRate(60);  // per second
    DeviceSystemInfo::SetScreen(Screen::Width(), Screen::Height());
    const bool hasGuidedTour = _options.Tutorial && !_options.Terminal;  // nobody can follow it in the terminal
    _view = New<AppView>(AppView::Settings{.ActivateWizard = hasGuidedTour});
    // The view calls this action when it shows the loading scene. With a local game server, the action is empty,
    // because Frame() calls Begin() when the server is ready.
    _view->Start(_server ? Action<>() : Action<>([this] { Begin(); }));
    if (_options.Terminal) _terminal = std::make_unique<TerminalView>();
}

/// Logs the player in, or says why the local game server can't run.
void Game::Begin() {
    if (_server && !_server->Failure().IsNull())
        return AppViewModel::Dialogs()->OpenMessageBox(Localized(_server->Failure()), &EngineApplication::Quit);
    // A new player first sees the intro and taps "New game". Without a window, nobody can do that, so the login skips
    // the intro.
    const auto option = _options.Terminal ? AuthOption::ForceLogin : AuthOption::Default;
    Service<ILoginManager>()->StartLogin(LoginParams::With(option));
    // Another program may have opened the game with a link. The game may then ask the player a question. Process the
    // link after StartLogin(), because the start of the login closes open questions. Enqueue it for the next frame,
    // because the functions that receive links are added only in the first frame.
    if (!_options.Link.IsNull())
        MainThread::Enqueue("Game.FollowLink", [link = _options.Link] { AppModel::Launch().ProcessDeepLink(link); });
}

bool Game::IsPlaying() const {
    return _view->CurrentScene() == SceneId::Main && !Service<ILoginManager>()->IsRunning();
}

/// Runs one frame. Also updates the local game server, if there is one. As soon as it has started or failed, calls
/// Begin() in the next frame, which starts the login or shows the server's error message.
void Game::Frame() {
    if (_server) {
        const bool wasStarting = _server->IsStarting();
        const bool canShowMessages = _view->CurrentScene() == SceneId::Main;
        _server->Update(canShowMessages);
        if (wasStarting && !_server->IsStarting()) AppViewModel::CallOnNextFrame([this] { Begin(); }, "Game.Begin");
    }
    Engine::Frame();
    if (_terminal) _terminal->Refresh(IsPlaying());
}

int Game::Run() {
    const auto start = System::Clock().Elapsed();
    bool hasPlayed = false;
    while (!EngineApplication::IsQuitting()) {
        EngineApplication::WaitForFrame();
        Frame();
        hasPlayed = hasPlayed || IsPlaying();
        if (_options.For && System::Clock().Elapsed() - start >= *_options.For) break;
    }

    // The window closes at once, but the game runs on until the server knows the player's last actions.
    GameWindow::Close();
    SoundOutput::Use(nullptr);  // stops the sound
    if (_view->CurrentScene() == SceneId::Main) {
        const auto isOver = std::make_shared<bool>(false);
        SendLastChanges([isOver] { *isOver = true; });
        while (!*isOver) {
            EngineApplication::WaitForFrame();
            Frame();
        }
    }

    const bool mustSignIn = _options.For || _options.Terminal;
    if (hasPlayed || !mustSignIn) return 0;
    std::fputs("The game ended before the player was signed in.\n", stderr);
    return 1;
}

void Game::Stop() {
    _terminal = nullptr;
    _view->Stop();
    _view = nullptr;
}

}
