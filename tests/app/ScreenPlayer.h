#pragma once

#include <chrono>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iostream>
#include <thread>

#include "app/WindowedGame.h"
#include "base/Exception.h"
#include "core/AppModel.h"
#include "core/EngineConsoleLogger.h"
#include "core/Locator.h"
#include "core/MainThread.h"
#include "engine/Engine.h"
#include "engine/device/Screen.h"
#include "engine/drawing/Png.h"
#include "engine/drawing/SoftwareDrawing.h"
#include "engine/graphics/Canvas.h"
#include "engine/input/Input.h"
#include "engine/layout/RectTransform.h"
#include "engine/nodes/SceneNode.h"
#include "engine/widgets/Text.h"
#include "model/config/StaticData.h"
#include "support/EndModel.h"
#include "support/SandboxServer.h"
#include "support/TestFolder.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IAppView.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

/// Somebody who plays the game by what he sees, with a finger, against a game server of his own.
class ScreenPlayer {
public:
    /// `features` are parameters of the sign-in.
    explicit ScreenPlayer(const std::vector<std::string>& features = {}) : server(Arguments(features)) {
        MainThread::Reset();
        Screen::SetSize(540, 960);
        Drawing::Use(drawing);
        EngineConsoleLogger::ErrorAdded().Subscribe(_note);
    }
    ~ScreenPlayer() {
        if (game) Quit();
        EngineConsoleLogger::ErrorAdded().Unsubscribe(_note);
        Drawing::Use(nullptr);
    }

    void Start() {
        Drawing::Use(drawing);  // also after another game
        const auto url = server.AuthUrl();
        game = std::make_unique<WindowedGame>(Options{.Server = url.substr(0, url.rfind('/')), .Tutorial = isNew});
        game->Start();
    }
    /// As a new player, until the sector is shown.
    void Enter() {
        Start();
        AwaitScene(SceneId::IntroLoading);
        Await([] { return Shows("Intro/Buttons/NewGame"); });
        Tap("Intro/Buttons/NewGame");
        AwaitScene(SceneId::Main);
        Await([] { return Shows("Slot1/b_110/Normal"); });
    }
    void Quit() {
        game->Stop();
        game = nullptr;
        Engine::Reset();
        AppViewModel::Reset();
        EndModel();
        Locator::Reset();
        StaticData::SetCurrent(nullptr, {});
        MainThread::Reset();
    }

    /// Makes frames until it is so.
    void Await(const std::function<bool()>& isSo) {
        const auto patience = std::chrono::steady_clock::now() + std::chrono::seconds(30);
        while (std::chrono::steady_clock::now() < patience) {
            Engine::Frame();
            if (isSo()) return;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        TakePicture("Stuck");
        for (const auto& error : errors) std::cerr << error << "\n";
        throw TimeoutException("The game doesn't come so far");
    }
    void AwaitScene(SceneId scene) {
        Await([scene] { return AppViewModel::AppView()->CurrentScene() == scene; });
    }
    static bool Shows(const char* node) { return static_cast<bool>(SceneNode::Find(node)); }
    static bool Shows(const char* node, const char* text) {
        const auto found = SceneNode::Find(node);
        return found && found->Get<Text>()->GetText() == text;
    }

    /// In the middle of the node, once nothing covers it any more and it stands still: whatever has changed may move
    /// things about for a frame.
    void Tap(const char* path) {
        Await([] { return !AppViewModel::WaitingView()->Active; });
        auto at = PlaceOf(path);
        for (int i = 0; i < 30; ++i) {
            Engine::Frame();
            if (std::exchange(at, PlaceOf(path)) == at) break;
        }
        TapAt(at);
    }
    /// On the screen.
    static Vector2 PlaceOf(const char* path) {
        const auto node = SceneNode::Find(path);
        if (!node) throw InvalidOperationException(std::string("There is no ") + path);
        const auto* rectangle = RectTransform::Of(node.Get());
        const Vector3 center = rectangle ? rectangle->Rect().Center() : Vector2();
        const auto middle = node->Transform()->ToWorld().Point(center);
        const auto* camera = rectangle ? node->GetInParents<Canvas>()->Root().WorldCamera().Get() : WhoSees(*node);
        return Vector2::Of(camera ? camera->WorldToScreen(middle) : middle);
    }
    /// From the lower left corner.
    static void TapAt(Vector2 at) {
        for (const auto phase : {TouchPhase::Began, TouchPhase::Ended}) {
            Input::TellTouch(0, phase, at);
            Engine::Frame();
        }
    }
    void TakePicture(const char* name) {
        Engine::Frame();
        std::filesystem::create_directories("build/pictures");
        std::ofstream("build/pictures/" + std::string(name) + ".png", std::ios::binary) << Png::Write(drawing->Screen());
    }

    /// He wants to be taught the game.
    bool isNew = false;
    const TestFolder folder;
    SandboxServer server;
    const Ref<SoftwareDrawing> drawing = New<SoftwareDrawing>();
    std::unique_ptr<WindowedGame> game;
    std::vector<std::string> errors;

private:
    std::vector<std::string> Arguments(const std::vector<std::string>& features) const {
        std::vector<std::string> arguments{"--state", std::string((folder.Path() + "/server.json").View())};
        for (const auto& feature : features) arguments.insert(arguments.end(), {"--feature", feature});
        return arguments;
    }
    static const Camera* WhoSees(const SceneNode& node) {
        for (const auto* camera : Camera::AllActive())
            if (camera->Depth > 0 && camera->Sees(node.Layer())) return camera;
        return nullptr;
    }

    const Action<const String&, const ExceptionRef&> _note = [this](const String& message, const ExceptionRef& exception) {
        errors.emplace_back((exception ? exception->ToString() : message).View());
    };
};

}
