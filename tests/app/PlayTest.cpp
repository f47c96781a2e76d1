// Tests the whole client with the local game server.

#include <poll.h>
#include <signal.h>
#include <sys/inotify.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <set>

#include "app/Differences.h"
#include "app/ScreenPlayer.h"
#include "engine/application/EngineApplication.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/heroes/EffectCommands.h"
#include "model/market/BlackMarketCommands.h"
#include "model/market/BlackMarketItem.h"
#include "support/Await.h"
#include "support/CapturedOutput.h"
#include "system/OpenFile.h"
#include "system/WaitEvent.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

/// Starts the program without a display. It writes to the file "output" in the folder. If `server` is empty, the
/// program starts its own server. Returns its process.
pid_t StartProgram(const TestFolder& folder, const std::string& server,
                   std::vector<const char*> options = {"--terminal"}) {
    const auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("vantrel");
    const std::string home(folder.Path().View());
    if (!server.empty()) options.insert(options.begin(), {"--server", server.c_str()});
    options.insert(options.begin(), "vantrel");
    options.push_back(nullptr);
    const OpenFile output(home + "/output", O_WRONLY | O_CREAT | O_TRUNC, "write");
    const pid_t client = fork();
    if (client != 0) return client;
    for (const char* variable : {"HOME", "VANTREL_HOME"}) setenv(variable, home.c_str(), 1);
    for (const char* display : {"DISPLAY", "WAYLAND_DISPLAY"}) setenv(display, ":999", 1);
    dup2(output.Number, STDOUT_FILENO);
    execv(program.c_str(), const_cast<char* const*>(options.data()));
    _exit(127);
}

TEST(PlayTest, AnHourOfPlayComesToWhatTheServerSays) {
    ScreenPlayer player;
    player.Enter();
    player.PlayOn(3600);
    EXPECT_THAT(DifferencesFrom(player.server), testing::IsEmpty());
}

/// The client changes its state at once and mustn't wait for the server's answer. Each item that is for sale is used
/// twice.
TEST(PlayTest, ItemsDoTheSameOnBothSides) {
    ScreenPlayer player;
    player.Enter();
    player.server.Post("give", R"({"GoldMoney": 1000000})");
    player.PlayOn(10);
    const auto run = [](const auto& cmd) {
        WaitEvent over;  // The game's clock stands still until the server has answered.
        cmd->DisableErrorPopup()->SwitchNotifierToSyncMode()->IfOver([&] { over.Set(); })->Execute();
        over.Wait();
    };
    for (const auto& item : StaticData::Current()->BlackMarketData->Items)
        for (int i = 0; i < 2 && item->CanBePurchased(); ++i) {
            run(New<BuyBlackMarketItemCmd>(item->Id, false, 1));
            if (item->EffectData)
                run(New<ActivateEffectItemCmd>(item->Id, AppModel::UserId()));
            else
                run(New<ActivateBlackMarketItemCmd>(item->Id, 1));
            player.TellTime();
            const auto differences = DifferencesFrom(player.server);
            EXPECT_THAT(differences, testing::IsEmpty()) << "after using item " << item->Id;
            if (differences.empty()) continue;
            player.server.Post("give", R"({"GoldMoney": 1})");  // After this, the client loads the whole state again.
            player.PlayOn(10);
        }
    player.TakeErrors();  // some items need a free slot or can't be used
}

TEST(PlayTest, TheSecondSignInUsesTheConfigurationOfTheFirst) {
    ScreenPlayer player;
    const auto cached = [&] {
        std::set<std::string> files;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(player.folder.Path().CStr()))
            if (entry.path().filename().string().starts_with("static-")) files.insert(entry.path().filename());
        return files;
    };
    player.Enter();
    const auto first = cached();
    EXPECT_EQ(first.size(), 1);
    player.Quit();
    player.clock->Advance(TimeSpan::FromHours(1));
    player.Start();
    player.AwaitScene(SceneId::Main);
    EXPECT_EQ(cached(), first);
}

/// In the terminal, the player can't tap the buttons of an error message. So the client must continue by itself.
TEST(PlayTest, GoesOnInTheTerminalWhenTheServerIsBack) {
    ScreenPlayer player;
    player.game = std::make_unique<Game>(Options{.Server = player.Address(), .Terminal = true});
    CapturedOutput output;
    player.game->Start();
    const auto isPlaying = [&] { return player.game->IsPlaying(); };
    player.Await(isPlaying);
    player.PlayOn(60);
    player.server.Stop();
    // After several failures in a row, the client ends the session and tries to sign in again.
    player.Await([&] {
        player.clock->Advance(TimeSpan::FromSeconds(5));
        return !isPlaying();
    });
    player.Await("ErrorPopup");
    player.server.Start();
    player.Await(isPlaying);
    player.PlayOn(60);
    EXPECT_THAT(DifferencesFrom(player.server), testing::IsEmpty());
    player.server.Post("faults", R"([{"Method": "AutoRefresh", "Code": -13}])");  // The game has been updated.
    player.Await([&] { return !isPlaying(); });
    player.Await(isPlaying);
    player.server.Post("session/end", "");  // The player signs in on another device.
    player.Await(&EngineApplication::IsQuitting);
    EXPECT_THAT(output.Take(), testing::AllOf(testing::HasSubstr("level 1"), testing::HasSubstr("Can't sign in at"),
                                              testing::HasSubstr("Your account is in use on another device.\n"),
                                              testing::Not(testing::ContainsRegex("\n  [^\n]{79}"))));
    player.TakeErrors();
}

/// In the terminal, players can read questions of the sign-in server but not answer them.
TEST(PlayTest, PrintsQuestionsInTheTerminal) {
    ScreenPlayer player;
    player.server.Post("authentication", R"({"a": [{"t": 20, "q": {"i": 7,
        "t": {"t": {"Value": "Is this \u001b[31myour\u009b first game?"}},
        "o": [{"i": 1, "r": 1, "t": {"t": {"Value": "Yes"}}}, {"i": 2, "r": 1, "t": {"t": {"Value": "No"}}}]}}]})");
    player.game = std::make_unique<Game>(Options{.Server = player.Address(), .Terminal = true});
    CapturedOutput output;
    player.game->Start();
    player.Await([] { return EngineApplication::IsQuitting(); });
    EXPECT_THAT(output.Take(),
                testing::HasSubstr("Is this [31myour first game?\nOpen the game in a window to answer.\n"));
}

TEST(PlayTest, TheProgramFailsIfNobodyIsSignedIn) {
    const ScreenPlayer player;
    int status = 0;
    waitpid(StartProgram(player.folder, "http://127.0.0.1:1", {"--terminal", "--for", "1"}), &status, 0);
    EXPECT_EQ(WEXITSTATUS(status), 1);
}

TEST(PlayTest, TheProgramRunsInTheTerminalIfItsDisplayIsGone) {
    const ScreenPlayer player;
    const pid_t client = StartProgram(player.folder, player.Address(), {});
    Await([&] { return ReadFile(player.folder.Path() + "/output").find("level 1") != std::string::npos; });
    kill(client, SIGKILL);
    waitpid(client, nullptr, 0);
}

TEST(PlayTest, TheProgramEndsWhenNobodyReadsItsOutput) {
    const ScreenPlayer player;
    const auto output = player.folder.Path() + "/output";
    ASSERT_EQ(mkfifo(output.CStr(), 0600), 0);
    auto reader = std::make_unique<OpenFile>(output, O_RDONLY | O_NONBLOCK, "read");
    const pid_t client = StartProgram(player.folder, player.Address());
    reader = nullptr;
    int status = 0;
    Await([&] { return waitpid(client, &status, WNOHANG) == client; });
    EXPECT_EQ(WEXITSTATUS(status), 0);
}

TEST(PlayTest, TheProgramRunsOnceInAFolder) {
    const ScreenPlayer player;
    const pid_t first = StartProgram(player.folder, player.Address());
    Await([&] { return ReadFile(player.folder.Path() + "/output").find("level 1") != std::string::npos; });
    testing::internal::CaptureStderr();
    int status = 0;
    waitpid(StartProgram(player.folder, player.Address()), &status, 0);
    EXPECT_EQ(WEXITSTATUS(status), 1);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "The game is already running.\n");
    EXPECT_EQ(waitpid(first, nullptr, WNOHANG), 0);  // The first game goes on.
    kill(first, SIGKILL);
    waitpid(first, nullptr, 0);
}

/// Players post the log file in forums, so it mustn't contain their account on the computer or their IP address.
TEST(PlayTest, TheLogFileExplainsACrash) {
    const ScreenPlayer player;
    const auto startPlaying = [&] {
        const pid_t client = StartProgram(player.folder, player.Address());
        Await([&] { return ReadFile(player.folder.Path() + "/output").find("level 1") != std::string::npos; });
        return client;
    };
    const auto log = player.folder.Files->DataFolder() + "/log.txt";
    const pid_t replaced = startPlaying();
    player.server.Post("session/end", "");  // The player signs in on another device.
    waitpid(replaced, nullptr, 0);
    EXPECT_THAT(ReadFile(log), testing::HasSubstr("AutoRefresh: Code -100\n"));
    player.server.Post("refusals", "");

    const pid_t client = startPlaying();
    kill(client, SIGABRT);
    int status = 0;
    waitpid(client, &status, 0);
    EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGABRT) << status;
    // The stack contains the signal handler, its caller in libc, and the function that the signal has interrupted. It
    // can end there, because the linker adds small functions whose callers can't be found.
    EXPECT_THAT(
        ReadFile(log),
        testing::AllOf(testing::ContainsRegex(
                           "Login OK.*\nThe game has crashed: SIGABRT\n.*ReportSignal[^\n]*[+]0x.*libc[^\n]*\n."),
                       testing::Not(testing::HasSubstr(player.folder.Path().View()))));
}

TEST(PlayTest, TheLogFileSaysWhyTheLocalServerFails) {
    const TestFolder folder;
    std::filesystem::create_directory((folder.Files->DataFolder() + "/sandbox.json").CStr());
    waitpid(StartProgram(folder, "", {"--terminal", "--for", "60"}), nullptr, 0);
    EXPECT_THAT(ReadFile(folder.Files->DataFolder() + "/log.txt"),
                testing::AllOf(testing::StartsWith("Vantrel 1."), testing::HasSubstr("Is a directory"),
                               testing::HasSubstr("The game server can't start: unreadable")));
}

/// Starts the program in a new folder. Kills it when it begins to write its `count`th file.
void KillWhileItWrites(const TestFolder& folder, const std::string& server, int count) {
    const OpenFile watch(inotify_init1(IN_CLOEXEC));
    inotify_add_watch(watch.Number, folder.Files->DataFolder().CStr(), IN_CREATE);
    const pid_t client = StartProgram(folder, server);
    pollfd state{watch.Number, POLLIN, 0};
    while (count > 0 && poll(&state, 1, 60'000) == 1) {
        alignas(inotify_event) char events[4096];
        const ssize_t size = read(watch.Number, events, sizeof events);
        for (ssize_t at = 0; at < size; --count)
            at += sizeof(inotify_event) + reinterpret_cast<const inotify_event*>(events + at)->len;
    }
    kill(client, SIGKILL);
    waitpid(client, nullptr, 0);
    EXPECT_LE(count, 0) << "The program doesn't write so many files";
}

/// The client must start again even if it was killed while it wrote files.
TEST(PlayTest, ComesBackWhereverItWasKilled) {
    ScreenPlayer player;
    constexpr int WrittenFiles = 18;  // until the player is signed in
    // The client writes all files in the same way, so every third one is enough.
    for (int count = 2; count < WrittenFiles; count += 3) {
        const TestFolder folder;
        KillWhileItWrites(folder, player.Address(), count);
        const pid_t client = StartProgram(folder, player.Address());
        Await([&] { return ReadFile(folder.Path() + "/output").find("level 1") != std::string::npos; });
        kill(client, SIGKILL);
        waitpid(client, nullptr, 0);
    }
    KillWhileItWrites(player.folder, player.Address(), WrittenFiles);
    const Using<IPreferences> usingSaved(OpenPreferences(player.folder.Files->DataFolder() + "/preferences"));
    player.Start();
    player.AwaitScene(SceneId::Main);
    player.PlayOn(10);
    EXPECT_THAT(DifferencesFrom(player.server), testing::IsEmpty());
}

}
}
