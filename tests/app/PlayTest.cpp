// The client as a whole against the game server of the sandbox.

#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <random>
#include <set>
#include <sstream>
#include <thread>

#include "app/Application.h"
#include "core/AppModel.h"
#include "core/EngineConsoleLogger.h"
#include "core/Locator.h"
#include "core/MainThread.h"
#include "json/JsonMain.h"
#include "model/config/StaticData.h"
#include "model/player/Normalizer.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "net/game/GameCmdCoordinator.h"
#include "net/game/ServerTimeManager.h"
#include "support/SandboxServer.h"
#include "support/SteppedClock.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

class PlayTest : public testing::Test {
protected:
    PlayTest() {
        MainThread::Reset();
        EngineConsoleLogger::ErrorAdded().Subscribe(_note);
    }
    ~PlayTest() override {
        if (app) Quit();
        EngineConsoleLogger::ErrorAdded().Unsubscribe(_note);
    }

    /// As a player starts the program; until he is in the game.
    void Start() {
        app = std::make_unique<Application>(Options{.Server = Address(), .Headless = true});
        app->Start();
        AwaitGame();
    }
    void AwaitGame() {
        ASSERT_TRUE(Await([this] { return app->IsPlaying(); })) << "The client didn't come into the game";
    }
    void Quit() {
        app->Stop();
        app = nullptr;
        AppModel::Reset();
        Locator::Reset();
        StaticData::SetCurrent(nullptr, {});
        MainThread::Reset();
    }

    bool Await(const std::function<bool()>& isSo) {
        for (int i = 0; i < 20'000; ++i) {
            app->Frame();
            if (isSo()) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return false;
    }

    /// Server and client play on side by side, with a refresh each ten seconds.
    void PlayOn(int seconds) {
        for (int i = 0; i < seconds; i += 10) {
            server.Post("clock", R"({"Advance": "10s"})");
            clock->Advance(TimeSpan::FromSeconds(10));
            AwaitTick();
        }
    }
    /// Until the user thread has seen the present, and its refresh is over.
    void AwaitTick() {
        ASSERT_TRUE(Await([] {
            const auto now = AppModel::ServerTime().UtcNow();
            return AppModel::ReadUser().RawGameData()->NormalizationTime >= now &&
                   GameCmdCoordinator::GetRunningCommands().Count() == 0;
        }));
    }

    /// Where the client's player differs from the server's, but for the last digits of amounts: the server takes longer
    /// steps through time.
    std::vector<std::string> Differences() {
        const auto player = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
        auto user = AppModel::EditUser();
        Normalizer::Normalize(user, player->GameData->NormalizationTime);
        player->GameData = user.RawGameData();
        std::istringstream answer(server.Post("compare/state", std::string(JsonMain::ToJsonStr(player))));
        std::vector<std::string> differences;
        for (std::string line; std::getline(answer, line);) {
            double ours, theirs;
            const auto numbers = line.find(" is ");
            if (numbers == line.npos && line.find('.') == line.npos) continue;  // the list's brackets
            if (numbers == line.npos || sscanf(&line[numbers], " is %lf instead of %lf", &ours, &theirs) != 2 ||
                std::abs(ours - theirs) > 1e-9 * std::abs(theirs))
                differences.push_back(line);
        }
        return differences;
    }

    String Address() const {
        const auto url = server.AuthUrl();
        return url.substr(0, url.rfind('/'));
    }

    const TestFolder folder;
    SandboxServer server{{"--rate", "0", "--state", std::string((folder.Path() + "/server.json").View())}};
    const Ref<SteppedClock> clock = New<SteppedClock>();
    const Using<SteppedClock> usingClock{clock};
    std::unique_ptr<Application> app;
    std::vector<std::string> errors;

private:
    std::mutex _lock;
    const Action<const String&, const ExceptionRef&> _note = [this](const String& message, const ExceptionRef&) {
        const std::lock_guard lock(_lock);
        errors.emplace_back(message.View());
    };
};

TEST_F(PlayTest, AnHourOfPlayComesToWhatTheServerSays) {
    Start();
    PlayOn(3600);
    EXPECT_THAT(Differences(), testing::IsEmpty());
    EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(PlayTest, TheSecondSignInUsesTheConfigurationOfTheFirst) {
    const auto cached = [this] {
        std::set<std::string> files;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.Path().CStr()))
            if (entry.path().filename().string().starts_with("static-")) files.insert(entry.path().filename());
        return files;
    };
    Start();
    const auto first = cached();
    EXPECT_EQ(first.size(), 1);
    Quit();
    clock->Advance(TimeSpan::FromHours(1));
    Start();
    EXPECT_EQ(cached(), first);
    EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(PlayTest, GoesOnWhenTheServerIsBack) {
    Start();
    PlayOn(60);
    server.Stop();
    for (int i = 0; i < 60; ++i) {
        clock->Advance(TimeSpan::FromSeconds(5));
        Await([] { return GameCmdCoordinator::GetRunningCommands().Count() == 0; });
    }
    server.Start();
    server.Post("clock", R"({"Advance": "5m"})");
    ASSERT_TRUE(Await([this] {
        if (!app->IsPlaying()) clock->Advance(TimeSpan::FromSeconds(1));
        return app->IsPlaying();
    }));
    PlayOn(60);
    EXPECT_THAT(Differences(), testing::IsEmpty());
}

/// The files that it was writing don't keep it from starting again.
TEST_F(PlayTest, ComesBackWhereverItWasKilled) {
    std::minstd_rand random(7);
    const std::string address(Address().View()), home(folder.Path().View());
    const auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("vantrel");
    for (int i = 0; i < 10; ++i) {
        const pid_t client = fork();
        if (client == 0) {
            setenv("VANTREL_HOME", home.c_str(), 1);
            freopen("/dev/null", "w", stdout);
            execl(program.c_str(), "vantrel", "--headless", "--server", address.c_str(), nullptr);
            _exit(127);
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(random() % 400));
        ASSERT_EQ(waitpid(client, nullptr, WNOHANG), 0) << "It ended by itself";
        kill(client, SIGKILL);
        waitpid(client, nullptr, 0);
    }
    Start();
    PlayOn(10);
    EXPECT_THAT(Differences(), testing::IsEmpty());
    EXPECT_THAT(errors, testing::IsEmpty());
}

}
}
