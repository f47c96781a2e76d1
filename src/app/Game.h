#pragma once

#include <memory>

#include "app/Options.h"
#include "base/Ref.h"

namespace vantrel {

class AppView;
class LocalServer;
class TerminalView;

/// The game from its start to its end. To show it, open a `GameWindow` before `Start`. Without a window, the game runs
/// invisibly.
class Game {
public:
    explicit Game(Options options);
    ~Game();

    /// Sets up the model and shows the loading scene. The login begins when the game server is ready.
    void Start();
    /// Runs until the player quits or the time of `Options::For` is up. Returns the program's exit code. It is 1 if a
    /// run for a limited time or in the terminal has ended before the player was signed in, so that scripts notice
    /// this.
    int Run();
    void Frame();
    void Stop();

    /// Returns true while the player is signed in and the main scene is open.
    bool IsPlaying() const;

private:
    void Begin();

    const Options _options;
    std::unique_ptr<LocalServer> _server;  // null if the player signs in elsewhere
    std::unique_ptr<TerminalView> _terminal;  // null if the game has a window
    Ref<AppView> _view;
};

}
