#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <source_location>

#include "app/Application.h"
#include "app/Differences.h"
#include "base/Exception.h"
#include "core/AppModel.h"
#include "core/EngineConsoleLogger.h"
#include "core/Locator.h"
#include "core/MainThread.h"
#include "model/config/StaticData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "net/ServerTimeManager.h"
#include "services/game/GameCmdCoordinator.h"
#include "support/Await.h"
#include "support/EndModel.h"
#include "support/SandboxServer.h"
#include "support/SteppedClock.h"
#include "support/TestFolder.h"

namespace vantrel {

/// A player with the whole client, and a game server of the sandbox for him alone. Time stands still until he plays on.
class PlayedGame {
public:
    explicit PlayedGame(std::vector<std::string> serverArguments = {}) : server(WithUsual(serverArguments)) {
        MainThread::Reset();
        EngineConsoleLogger::ErrorAdded().Subscribe(_note);
    }
    ~PlayedGame() {
        if (app) Quit();
        EngineConsoleLogger::ErrorAdded().Unsubscribe(_note);
    }

    /// As a player starts the program; until he is in the game.
    void Start() {
        app = std::make_unique<Application>(Options{.Server = Address()});
        app->Start();
        AwaitGame();
    }
    /// And until nothing is on its way: a request during which the clocks are moved on would shift the client's.
    void AwaitGame() {
        Await([this] { return app->IsPlaying() && GameCmdCoordinator::GetRunningCommands().Count() == 0; });
    }
    void Quit() {
        app->Stop();
        app = nullptr;
        EndModel();
        Locator::Reset();
        StaticData::SetCurrent(nullptr, {});
        MainThread::Reset();
    }

    /// Makes frames until it is so.
    void Await(const std::function<bool()>& isSo, std::source_location where = std::source_location::current()) {
        app->Frame();
        vantrel::Await(isSo, [this] { app->Frame(); }, where);
    }

    /// Server and client play on side by side, with a refresh each ten seconds.
    void PlayOn(int seconds) {
        for (int i = 0; i < seconds; i += 10) {
            Advance(10);
            AwaitTick();
        }
    }
    void Advance(int seconds) {
        server.Post("clock", R"({"Advance": ")" + std::to_string(seconds) + R"(s"})");
        clock->Advance(TimeSpan::FromSeconds(seconds));
    }
    /// Until the user thread has seen the present, and its refresh is over.
    void AwaitTick() {
        int frames = 0;
        Await([&] {
            if (GameCmdCoordinator::GetRunningCommands().Count() > 0) return false;
            const auto now = AppModel::ServerTime().UtcNow();
            if (AppModel::ReadUser().RawGameData()->NormalizationTime >= now) return true;
            // Time may have gone on while the thread was still at its last second: then the next one has yet to come.
            if (++frames % 500 == 0) Advance(1);
            return false;
        });
    }

    std::vector<std::string> Differences() {
        app->Frame();  // the last answer may have left something to do
        return DifferencesFrom(server);
    }

    String Address() const {
        const auto url = server.AuthUrl();
        return url.substr(0, url.rfind('/'));
    }

    const TestFolder folder;
    SandboxServer server;
    const Ref<SteppedClock> clock = New<SteppedClock>();
    const Using<SteppedClock> usingClock{clock};
    std::unique_ptr<Application> app;
    std::vector<std::string> errors;

private:
    std::vector<std::string> WithUsual(std::vector<std::string> arguments) const {
        const std::string state((folder.Path() + "/server.json").View());
        arguments.insert(arguments.end(), {"--rate", "0", "--state", state});
        return arguments;
    }

    std::mutex _lock;
    const Action<const String&, const ExceptionRef&> _note = [this](const String& message, const ExceptionRef&) {
        const std::lock_guard lock(_lock);
        errors.emplace_back(message.View());
    };
};

}
