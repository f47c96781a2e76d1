/*
 * Builds the model and the view, runs frames until the player quits or the time is up, and then
 * sends the player's last actions. Start() must come first, because Frame() and Run() use the view
 * that it creates. Stop() drops this view, so no frame may follow it. A local server, if there is
 * one, gets its turn in each frame before the engine does.
 */
#include "app/WindowedGame.h"

#include "app/LocalServer.h"
#include "app/ModelSetUp.h"
#include "core/AppModel.h"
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
#include "session/refresh/SendTheLast.h"
#include "system/Clock.h"
#include "system/System.h"
#include "view/shell/AppView.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

WindowedGame::WindowedGame(Options options) : _options(std::move(options)) {}
WindowedGame::~WindowedGame() = default;

void WindowedGame::Start() {
    _server = SetUpModel(_options);
    EngineApplication::SetFrameRate(60);
    DeviceSystemInfo::SetScreen(Screen::Width(), Screen::Height());
    _view = New<AppView>(AppView::Settings{.ActivateWizard = _options.Tutorial});
    // After a failure, the view starts with a dialog in place of the login, and the early return
    // skips the link too.
    if (_server && !_server->Failure().IsNull())
        return _view->Start([text = Localized(_server->Failure())] {
            AppViewModel::Dialogs()->Tell(text, &EngineApplication::Quit);
        });
    _view->Start(LoginParams::Default());
    // Whoever serves links is there with the first frame.
    if (!_options.Link.IsNull())
        MainThread::Enqueue("WindowedGame.FollowLink",
                            [link = _options.Link] { AppModel::Launch().ProcessDeepLink(link); });
}

void WindowedGame::Frame() {
    if (_server) _server->GoOn(_view->CurrentScene() == SceneId::Main);
    Engine::Frame();
}

void WindowedGame::Run() {
    const auto start = System::Clock().Elapsed();
    while (!EngineApplication::IsQuitting()) {
        EngineApplication::WaitForFrame();
        Frame();
        // The time is tested after the frame, so a limit of zero still allows one frame.
        if (_options.For && System::Clock().Elapsed() - start >= *_options.For) break;
    }
    // Outside the main scene, nothing is sent and the method ends here.
    if (_view->CurrentScene() != SceneId::Main) return;
    GameWindow::Close();
    SoundOutput::Use(nullptr);
    const auto isOver = std::make_shared<bool>(false);
    SendTheLast([isOver] { *isOver = true; });
    // Quitting and the time limit no longer count here: only the callback ends this loop.
    while (!*isOver) {
        EngineApplication::WaitForFrame();
        Frame();
    }
}

void WindowedGame::Stop() {
    _view->Stop();
    _view = nullptr;
}

}
