#include "app/LocalServer.h"

#include <gtest/gtest.h>
#include <signal.h>

#include <filesystem>
#include <fstream>

#include "app/ScreenPlayer.h"
#include "core/AppModel.h"
#include "engine/application/EngineApplication.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/LoginParams.h"
#include "support/Await.h"
#include "support/SteppedClock.h"
#include "support/TestFolder.h"
#include "system/WaitEvent.h"
#include "system/Web.h"
#include "viewmodel/AppViewModelOf.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/login/ILoginManager.h"

namespace vantrel {
namespace {

bool Answers(const String& address) {
    WaitEvent ended;
    bool isThere = false;
    const auto request = New<WebRequest>();
    request->Url = address + "/ping";
    request->OnFinished = [&](const Ref<WebResponse>& response, const ExceptionRef&) {
        isThere = static_cast<bool>(response);
        ended.Set();
    };
    System::Web().Send(request);
    ended.Wait();
    return isThere;
}

pid_t ServerProcess() {
    pid_t process = 0;
    std::ifstream("/proc/thread-self/children") >> process;
    return process;
}

TEST(LocalServer, ComesBackAtTheSameAddress) {
    const auto clock = New<SteppedClock>();
    const Using usingClock(clock);
    const TestFolder folder;
    LocalServer server(folder.Path() + "/server.json");
    ASSERT_TRUE(Answers(server.Address()));
    const pid_t process = ServerProcess();
    ASSERT_GT(process, 0);
    kill(process, SIGKILL);
    Await([&] { return !Answers(server.Address()); });
    clock->Advance(TimeSpan::FromSeconds(6));
    Await([&] { return Answers(server.Address()); }, [&] { server.GoOn(false); });
}

/// The client must come to its end.
TEST(LocalServer, IsEndedAlsoWhenItIsDeaf) {
    const TestFolder folder;
    pid_t process = 0;
    {
        const LocalServer server(folder.Path() + "/server.json");
        process = ServerProcess();
        ASSERT_GT(process, 0);
        kill(process, SIGSTOP);
    }
    EXPECT_NE(kill(process, 0), 0);
}

/// Plays on a server that comes with the program, as most do.
class OwnServerTest : public testing::Test {
protected:
    void Start() {
        Drawing::Use(player.drawing);
        player.game = std::make_unique<WindowedGame>(Options{.Tutorial = false});
        player.game->Start();
    }
    void Await(std::string_view node) {
        player.Await([&] {
            player.game->Frame();
            return ScreenPlayer::Shows(node);
        });
    }
    void AwaitText(std::string_view popup, std::string_view text) {
        player.Await([&] {
            player.game->Frame();
            return ScreenPlayer::Shows(popup) && ScreenPlayer::Tells(popup, text);
        });
    }
    void Play() {
        Start();
        if (isNew) {
            Await("Intro/Buttons/NewGame");
            player.Tap("Intro/Buttons/NewGame");
        }
        isNew = false;
        player.AwaitScene(SceneId::Main);
    }

    ScreenPlayer player;
    bool isNew = true;
    const std::string file = std::string((player.folder.Files->DataFolder() + "/sandbox.json").View());
};

TEST_F(OwnServerTest, TheGameIsOpenedOnce) {
    const LocalServer other(file);
    ASSERT_TRUE(other.Failure().IsNull());
    Start();
    AwaitText("AlertPopup", "The game is open already.");
    player.TakePicture("OpenAlready");
    player.Tap("AlertPopup/Box/Answers/First");
    EXPECT_TRUE(EngineApplication::IsQuitting());
}

TEST_F(OwnServerTest, ThePlayerIsToldWhatBecomesOfHisSavedGame) {
    Play();
    player.Quit();
    std::ofstream(file) << "[]";
    Play();
    AwaitText("ErrorPopup", "The saved game was damaged. You go on from the copy that was saved before it.");
    player.TakePicture("SavedGameDamaged");
    player.Quit();

    std::filesystem::create_symlink("/dev/full", file + ".new");
    Play();
    AwaitText(
        "ErrorPopup",
        "There is no room left on the disk, so the game can't keep your account and its files. Please make some room.");
    player.Tap("ErrorPopup/Box/Buttons/0");
    player.AwaitGone("ErrorPopup");
}

TEST_F(OwnServerTest, WhoCantGetIntoOneWorldGoesToTheOther) {
    Play();
    AppViewModelOf<ILoginManager>::Impl()->RequestRestart(LoginParams::Cluster(2001));
    player.AwaitScene(SceneId::Loading);
    player.AwaitScene(SceneId::Main);
    player.Quit();
    const auto there = file.substr(0, file.rfind('.')) + "-frontier.json";
    std::filesystem::remove(there);
    std::filesystem::create_symlink(there, there);  // leads to itself
    Start();
    AwaitText("AuthQuestionPopup", "Your base in the world “Frontier” is there");
    player.TakePicture("WorldClosed");
    player.Tap("AuthQuestionPopup/Box/Answers/Second");
    player.AwaitScene(SceneId::Main);
    EXPECT_EQ(AppModel::Auth().GetCurrentClusterId(), 2000);
}

}
}
