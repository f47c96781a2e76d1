#include <fcntl.h>
#include <malloc.h>
#include <signal.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>

#include "app/Game.h"
#include "base/Exception.h"
#include "base/text/Culture.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/ProgramData.h"
#include "engine/application/EngineApplication.h"
#include "engine/application/GameWindow.h"
#include "engine/audio/SoundOutput.h"
#include "engine/graphics/Canvas.h"
#include "engine/resources/BuiltIn.h"
#include "engine/widgets/Text.h"
#include "platform/crashes/DesktopCrashReports.h"
#include "platform/notifications/DesktopReminders.h"
#include "services/text/LocalizerWrapper.h"
#include "system/Device.h"
#include "system/FileAccess.h"
#include "system/Files.h"
#include "system/OpenFile.h"
#include "system/Preferences.h"
#include "system/System.h"

namespace {

bool HasDisplay() { return std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY"); }

/// Lets signals such as Ctrl-C end the game normally, so that it still sends the player's last actions. A second signal
/// ends the game immediately.
void QuitOnSignals() {
    struct sigaction action = {};
    action.sa_handler = [](int) { vantrel::EngineApplication::Quit(); };
    action.sa_flags = SA_RESETHAND;  // a second signal has its default effect
    sigaction(SIGINT, &action, nullptr);
    sigaction(SIGTERM, &action, nullptr);
    struct sigaction hangUp;
    sigaction(SIGHUP, nullptr, &hangUp);
    // SIGHUP is sent when the terminal closes. If the game was started with `nohup`, it must keep ignoring this signal.
    if (hangUp.sa_handler != SIG_IGN) sigaction(SIGHUP, &action, nullptr);
}

/// Opens standard input, output and error if they are closed. Otherwise a file that the game opens later could get one
/// of their numbers, and the game's messages would be written to this file.
void OpenStandardStreams() {
    int number;
    while ((number = open("/dev/null", O_RDWR)) >= 0 && number <= STDERR_FILENO) {
    }
    close(number);
}

/// Locks the data folder until `folder` is closed, so that only one game uses it. Waits up to ten seconds, because
/// the other game may be about to end. Returns false if it still has the lock then. Returns true if the file system
/// can't lock.
bool TryLock(const vantrel::OpenFile& folder) {
    for (int triesLeft = 1000; flock(folder.Number, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK; --triesLeft) {
        if (triesLeft == 0) return false;
        usleep(10'000);  // 0.01 seconds
    }
    return true;
}

/// Tells the player that the game is already running. With `inWindow`, opens a window and waits until it is closed.
void SayIsRunning(bool inWindow) {
    using namespace vantrel;
    // The player's language is in the preferences, which only the other game can use. So take the device's language.
    // If the text isn't translated into this language, it is in English.
    auto texts = ReadFile(ProgramDataPath("Strings/en"));
    const auto translation = ProgramDataPath("Strings/" + Culture::Device().Language);
    if (access(translation.CStr(), R_OK) == 0) texts += "\n" + ReadFile(translation);
    const auto text = LocalizerWrapper::Parse(texts)["globalApp-savedGame-used"];
    std::fprintf(stderr, "%s\n", text.CStr());
    if (!inWindow) return;
    GameWindow::Open({.Title = "Vantrel", .Width = 600, .Height = 200});
    const auto canvas = SceneNode::Create("Canvas")->Add<Canvas>();
    BuiltIn::Load<SceneNode>("Controls/Label")->Clone(canvas->Node())->Get<Text>()->SetText(text);
    EngineApplication::Run();
}

/// Opens the window and the sound, and runs the game. If the window can't be opened, runs the game in the terminal.
/// Returns the program's exit code.
int Play(vantrel::Options options) {
    using namespace vantrel;
    signal(SIGPIPE, SIG_IGN);  // a connection that the server closes must not end the game
    try {
        if (!options.Terminal) GameWindow::Open({.Title = "Vantrel", .IsRemembered = true});
    } catch (const DeviceException& e) {
        std::fprintf(stderr, "%s\n", e.what());
        options.Terminal = true;
    }
    if (!options.Terminal) SoundOutput::OpenDevice();
    Game game(options);
    QuitOnSignals();
    game.Start();
    // When the window is minimised, the game first plans the last reminders. So subscribe after `game.Start()`.
    if (!options.Terminal && !options.For) {
        StartReminders();
        EngineApplication::Paused().Subscribe(&SetPlayerAway);
    }
    const int code = game.Run();
    game.Stop();
    return code;
}

}

/// Reads the command line, opens the user's files and preferences, and runs the game. Returns 2 for an invalid command
/// line and 1 if the game can't run.
int main(int count, char** words) {
    using namespace vantrel;
    // Return the memory of large things, such as pictures, to the system as soon as they are freed. By default,
    // `malloc` stops doing this for each size that was once freed, and the game would take twice as much memory.
    mallopt(M_MMAP_THRESHOLD, 128 << 10);
    // Let all threads share two heaps. By default, `malloc` creates more of them, and each keeps free memory that the
    // other threads can't use.
    mallopt(M_ARENA_MAX, 2);
    OpenStandardStreams();
    try {
        auto options = Options::Parse(count, words);
        options.Terminal = options.Terminal || !HasDisplay();
        if (options.Help) {
            std::fputs(Options::Usage, stdout);
            return 0;
        }
        if (const auto settings = ProgramDataPath("Config/BuildSettings.json"); access(settings.CStr(), R_OK) != 0)
            throw FileNotFoundException("There is no " + settings + " here. ./run starts the game from anywhere.");
        System::Replace(OpenUserFiles());
        const OpenFile folder(open(System::Files().DataFolder().CStr(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
        if (!TryLock(folder)) {
            SayIsRunning(/*inWindow=*/!options.Terminal);
            return 1;
        }
        StartCrashReports();
        System::Replace(OpenPreferences(JoinPath(System::Files().DataFolder(), "preferences")));
        const int code = Play(options);
        LocalSettings().Save();  // tries again to store values that couldn't be stored before
        return code;
    } catch (const ArgumentException& e) {
        std::fprintf(stderr, "%s\n\n%s", e.what(), Options::Usage);
        ReportCrash(ExceptionRef::Current());
        return 2;
    } catch (const std::exception& e) {
        std::fprintf(stderr, "Vantrel can't go on: %s\n", e.what());
        ReportCrash(ExceptionRef::Current());
        return 1;
    }
}
