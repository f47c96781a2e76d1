#include "app/WindowedGame.h"

#include "app/LocalServer.h"
#include "app/ModelSetUp.h"
#include "core/AppModel.h"
#include "core/Guarded.h"
#include "core/MainThread.h"
#include "engine/Engine.h"
#include "engine/application/EngineApplication.h"
#include "engine/application/GameWindow.h"
#include "engine/audio/SoundOutput.h"
#include "engine/device/Screen.h"
#include "services/accounts/LoginParams.h"
#include "services/device/DeviceInfoProvider.h"
#include "services/game/GameCmdCoordinator.h"
#include "services/text/Localized.h"
#include "session/launch/LaunchManager.h"
#include "session/refresh/AutoRefreshCmd.h"
#include "system/Clock.h"
#include "system/System.h"
#include "view/shell/AppView.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"

namespace vantrel {

static constinit Logger Log("WindowedGame");

WindowedGame::WindowedGame(Options options) : _options(std::move(options)) {}
WindowedGame::~WindowedGame() = default;

void WindowedGame::Start() {
    _server = SetUpModel(_options);
    EngineApplication::SetFrameRate(60);
    DeviceSystemInfo::SetScreen(Screen::Width(), Screen::Height());
    _view = New<AppView>(AppView::Settings{.ActivateWizard = _options.Tutorial});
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
        if (_options.For && System::Clock().Elapsed() - start >= *_options.For) break;
    }
    if (_view->CurrentScene() == SceneId::Main && AppModel::IsActive()) SendTheLast();
}

/// What the player has done last is on its way, waits for its turn, or would travel with the next request.
void WindowedGame::SendTheLast() {
    GameWindow::Close();
    SoundOutput::Use(nullptr);
    const auto end = System::Clock().Elapsed() + TimeSpan::FromSeconds(3);
    const auto await = [&](const auto& isOver) {
        for (int quietFrames = 0; quietFrames < 3 && System::Clock().Elapsed() < end; ++quietFrames) {
            EngineApplication::WaitForFrame();
            Frame();
            if (!isOver()) quietFrames = 0;
        }
    };
    // The server may take its time for a refresh.
    await([] {
        return GameCmdCoordinator::GetRunningCommands().All([](const auto& name) { return name == "AutoRefresh"; });
    });
    const auto isTold = std::make_shared<bool>(false);
    Guarded(Log, "The last can't be sent",
            [&] { New<AutoRefreshCmd>()->IfOver([isTold] { *isTold = true; })->Execute(); });
    await([&] { return *isTold; });
}

void WindowedGame::Stop() {
    _view->Stop();
    _view = nullptr;
}

}
