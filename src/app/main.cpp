#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>

#include "app/Application.h"
#include "app/WindowedGame.h"
#include "base/Exception.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/ProgramData.h"
#include "engine/application/EngineApplication.h"
#include "engine/application/GameWindow.h"
#include "engine/audio/SoundOutput.h"
#include "system/Files.h"
#include "system/Preferences.h"
#include "system/System.h"

namespace {

vantrel::Application* running = nullptr;

bool HasDisplay() { return std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY"); }

/// What the player did last is still sent. A second one ends the game at once.
void OnSignal(int) {
    if (running)
        running->Quit();
    else
        vantrel::EngineApplication::Quit();
}

void QuitOnSignals() {
    struct sigaction action = {};
    action.sa_handler = OnSignal;
    action.sa_flags = SA_RESETHAND;
    sigaction(SIGINT, &action, nullptr);
    sigaction(SIGTERM, &action, nullptr);
}

/// Where a terminal's input or output is closed, what is opened next would take its number.
void OpenUsualFiles() {
    int number;
    while ((number = open("/dev/null", O_RDWR)) >= 0 && number <= STDERR_FILENO) {
    }
    close(number);
}

int Play(const vantrel::Options& options) {
    using namespace vantrel;
    signal(SIGPIPE, SIG_IGN);
    if (!options.Terminal && HasDisplay()) {
        WindowedGame game(options);
        GameWindow::Open({.Title = "Vantrel"});
        SoundOutput::OpenDevice();
        QuitOnSignals();
        game.Start();
        game.Run();
        game.Stop();
        return 0;
    }
    Application application(options);
    running = &application;
    QuitOnSignals();
    const int code = application.Run();
    running = nullptr;
    return code;
}

}

int main(int count, char** words) {
    using namespace vantrel;
    OpenUsualFiles();
    try {
        const auto options = Options::Parse(count, words);
        if (options.Help) {
            std::fputs(Options::Usage, stdout);
            return 0;
        }
        if (const auto settings = ProgramDataPath("Config/BuildSettings.json"); access(settings.CStr(), R_OK) != 0)
            throw FileNotFoundException("There is no " + settings + " here. ./run starts the game from anywhere.");
        System::Replace(OpenUserFiles());
        System::Replace(OpenPreferences(JoinPath(System::Files().DataFolder(), "preferences")));
        const int code = Play(options);
        LocalSettings().Save();  // also what couldn't be stored before
        return code;
    } catch (const ArgumentException& e) {
        std::fprintf(stderr, "%s\n\n%s", e.what(), Options::Usage);
        return 2;
    } catch (const std::exception& e) {
        std::fprintf(stderr, "Vantrel can't go on: %s\n", e.what());
        return 1;
    }
}
