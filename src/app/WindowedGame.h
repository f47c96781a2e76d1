#pragma once

#include <memory>

#include "app/Options.h"
#include "base/Ref.h"

namespace vantrel {

class AppView;
class LocalServer;

/// The game in its window. Without a window the same runs unseen, as tests want it.
class WindowedGame {
public:
    explicit WindowedGame(Options options);
    ~WindowedGame();

    /// Sets up the model and shows the loading scene.
    void Start();
    /// Until the window is closed or the time is up.
    void Run();
    void Frame();
    void Stop();

private:
    const Options _options;
    std::unique_ptr<LocalServer> _server;
    Ref<AppView> _view;
};

}
