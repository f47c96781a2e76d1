/*
 * Checks how the client copes when its own server process is killed, frozen, slow to save or
 * unable to use its files. Some tests drive a LocalServer directly, find its process through /proc
 * and send it signals; the others run the whole client through a ScreenPlayer and read the popups.
 * Trouble with storage is made from special files: a named pipe, a link to /dev/full and a link to
 * itself. Each has to exist before the server touches that path, so the order of the steps
 * matters.
 */
#include "app/LocalServer.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <poll.h>
#include <signal.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/wait.h>

#include <filesystem>
#include <fstream>
#include <future>
#include <thread>

#include "app/ScreenPlayer.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "engine/application/EngineApplication.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/LoginParams.h"
#include "support/Await.h"
#include "support/SteppedClock.h"
#include "support/TestFolder.h"
#include "system/OpenFile.h"
#include "system/WaitEvent.h"
#include "system/Web.h"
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
    // The callback writes to local variables by reference, so the function must not return before
    // it has run. This blocks the calling thread.
    ended.Wait();
    return isThere;
}

/// Returns the server that was started last.
pid_t ServerProcess() {
    pid_t process = 0;
    // The kernel lists only the children of the calling thread, so call this on the thread that
    // started the server. Without a child, the result stays 0.
    std::ifstream children("/proc/thread-self/children");
    for (pid_t each; children >> each;) process = each;
    return process;
}

/// Returns true if another program could take over the address of the server.
bool TakesPlaceOf(const String& address) {
    const OpenFile other(socket(AF_INET, SOCK_STREAM, 0));
    const int yes = 1;
    // Without this option, old connections that linger after their end could also block the port,
    // and the bind would fail for the wrong reason.
    setsockopt(other.Number, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    sockaddr_in place = {};
    place.sin_family = AF_INET;
    place.sin_port = htons(static_cast<uint16_t>(std::atoi(address.Split(':')[2].CStr())));
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    return bind(other.Number, reinterpret_cast<sockaddr*>(&place), sizeof place) == 0;
}

TEST(LocalServer, ComesBackAtTheSameAddressWhichNobodyElseGets) {
    const auto clock = New<SteppedClock>();
    const Using usingClock(clock);
    const TestFolder folder;
    LocalServer server(folder.Path() + "/server.json");
    ASSERT_TRUE(Answers(server.Address()));
    const pid_t process = ServerProcess();
    // kill with process 0 would signal the whole process group of the test, so a missing server
    // must stop the test here.
    ASSERT_GT(process, 0);
    kill(process, SIGKILL);
    siginfo_t end;
    // Blocks until the process has ended, but WNOWAIT leaves its exit status in place, so that
    // LocalServer can still collect it.
    waitid(P_PID, static_cast<id_t>(process), &end, WEXITED | WNOWAIT);
    EXPECT_FALSE(TakesPlaceOf(server.Address()));
    // Answers blocks its thread, so it runs on another one while this thread keeps calling Update,
    // without which the server object couldn't react.
    const auto answersMeanwhile = [&] {
        auto answers = std::async(std::launch::async, [&] { return Answers(server.Address()); });
        Await([&] { return answers.wait_for(std::chrono::seconds(0)) == std::future_status::ready; },
              [&] { server.Update(false); });
        return answers.get();
    };
    EXPECT_FALSE(answersMeanwhile());  // The server has ended soon after its start, so it isn't restarted yet.
    clock->Advance(TimeSpan::FromSeconds(6));
    EXPECT_TRUE(answersMeanwhile());  // the next server answers the request
}

/// The client must end even if the server ignores the request to stop.
TEST(LocalServer, IsEndedAlsoWhenItIsDeaf) {
    const TestFolder folder;
    pid_t process = 0;
    {
        const LocalServer server(folder.Path() + "/server.json");
        process = ServerProcess();
        ASSERT_GT(process, 0);
        // A stopped process handles no signal that it could catch; only SIGKILL still ends it. The
        // destructor at the end of the block has to get there by itself.
        kill(process, SIGSTOP);
    }
    // Signal 0 only asks whether the process exists. It still succeeds for an ended process that
    // nobody has collected, so the destructor must also have waited for the end.
    EXPECT_NE(kill(process, 0), 0);
}

/// The client must not kill a server that needs some seconds to save the game.
TEST(LocalServer, CanSaveOnASlowDisk) {
    const TestFolder folder;
    const auto file = folder.Path() + "/server.json";
    // Lives outside the block, because the result is read after the destructor of the server has
    // run.
    std::future<std::string> saved;
    {
        const LocalServer server(file);
        ASSERT_TRUE(Answers(server.Address()));
        // The server can't write to a pipe before somebody opens it for reading.
        const std::string pipe(file + ".new");
        ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
        saved = std::async(std::launch::async, [pipe] {
            std::this_thread::sleep_for(std::chrono::seconds(4));
            // Without O_NONBLOCK, open would wait forever for a writer if the server had already
            // been killed. This way, poll gives up after 10 seconds.
            const OpenFile disk(open(pipe.c_str(), O_RDONLY | O_NONBLOCK));
            pollfd input{.fd = disk.Number, .events = POLLIN};
            char first = 0;
            const bool isWritten = poll(&input, 1, 10'000) > 0 && read(disk.Number, &first, 1) == 1;
            // Zero copies of the character make an empty string, so a server that never wrote
            // yields "" and not "{".
            return std::string(isWritten ? 1 : 0, first);
        });
    }
    EXPECT_EQ(saved.get(), "{");
}

/// Tests the client with its own local server, which most players use.
class OwnServerTest : public testing::Test {
protected:
    // A second call after Quit builds a new Game over the same data folder, so it finds the files
    // of the first one.
    void Start(const String& link = nullptr) {
        Drawing::Use(player.drawing);
        player.game = std::make_unique<Game>(Options{.Link = link, .Tutorial = false});
        player.game->Start();
    }
    void AwaitText(std::string_view popup, std::string_view text) {
        player.Await([&] { return ScreenPlayer::Shows(popup) && ScreenPlayer::Tells(popup, text); });
    }
    void Play() {
        Start();
        if (isNew) player.Tap("Intro/Buttons/NewGame");
        isNew = false;
        player.AwaitScene(SceneId::Main);
    }

    ScreenPlayer player;
    // The test taps NewGame only on the first Play; afterwards the saved game leads straight to
    // the main scene.
    bool isNew = true;
    // Must be declared after player, because its initial value is read from the player's folder.
    const std::string file = std::string((player.folder.Files->DataFolder() + "/sandbox.json").View());
};

TEST_F(OwnServerTest, TheGameIsOpenedOnce) {
    LocalServer other(file);
    // The other server must have opened the file before the client starts, otherwise the two would
    // race for it.
    vantrel::Await([&] { return !other.IsStarting(); }, [&] { other.Update(false); });
    ASSERT_TRUE(other.Failure().IsNull());
    Start();
    AwaitText("AlertPopup", "The game is already running.");
    player.TakePicture("OpenAlready");
    player.Tap("AlertPopup/Box/Answers/First");
    EXPECT_TRUE(EngineApplication::IsQuitting());
}

TEST_F(OwnServerTest, ThePlayerIsToldIfTheServerDoesntAnswer) {
    // The server waits for data from this pipe, so it never reports its port.
    ASSERT_EQ(mkfifo(file.c_str(), 0600), 0);
    Start();
    player.clock->Advance(TimeSpan::FromMinutes(2));
    AwaitText("AlertPopup", "Couldn't start the game server on this computer.");
}

TEST_F(OwnServerTest, ThePlayerIsToldWhatBecomesOfHisSavedGame) {
    Play();
    player.Quit();
    // This is valid JSON, but an array, while a saved game starts with "{".
    std::ofstream(file) << "[]";
    Play();
    AwaitText("ErrorPopup", "Your saved game was damaged. Your last backup has been loaded instead.");
    player.TakePicture("SavedGameDamaged");
    player.Quit();

    // Each write to /dev/full fails as if the disk were full. The server saves to the ".new" file
    // first, so its save meets this link.
    std::filesystem::create_symlink("/dev/full", file + ".new");
    Play();
    AwaitText(
        "ErrorPopup",
        "Your device is out of storage, so the game can't save your data. Please free up some space.");
    player.Tap("ErrorPopup/Box/Buttons/0");
    player.AwaitGone("ErrorPopup");
}

/// The link arrives before the server has started. The start of the login must not close the question of the link.
TEST_F(OwnServerTest, ALinkThatStartsTheGameAsksItsQuestionAfterTheLogin) {
    Play();
    player.Quit();
    Start("zq25://open?t=3&r=1");
    player.AwaitScene(SceneId::Main);
    AwaitText("AuthQuestionPopup", "A link is trying to log you in again. Allow this?");
    // Gives a late step of the login time to close the question, which would make the next tap
    // fail.
    player.PlayFrames(100);
    player.Tap("AuthQuestionPopup/Box/Answers/Second");
    player.AwaitGone("AuthQuestionPopup");
}

TEST_F(OwnServerTest, WhoCantGetIntoOneWorldGoesToTheOther) {
    Play();
    Service<ILoginManager>()->RequestRestart(LoginParams::Cluster(2001));
    player.AwaitScene(SceneId::Loading);
    player.AwaitScene(SceneId::Main);
    player.Quit();
    // Turns ".../sandbox.json" into ".../sandbox-frontier.json", the file of the other world,
    // which the visit above has created.
    const auto there = file.substr(0, file.rfind('.')) + "-frontier.json";
    std::filesystem::remove(there);
    std::filesystem::create_symlink(there, there);  // This link points to itself, so the file can't be read.
    Play();
    AwaitText(
        "ErrorPopup",
        "Your base in the other world can't be loaded because its saved game can't be read right now. The saved game "
        "hasn't been changed. Please check that the drive is connected and that you have access to the file, then try "
        "again.");
    // The last session ended in world 2001, so 2000 shows that the client has changed the world by
    // itself.
    EXPECT_EQ(AppModel::Auth().GetCurrentClusterId(), 2000);
}

}
}
