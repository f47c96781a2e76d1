#pragma once

#include <atomic>
#include <memory>

#include "app/Options.h"
#include "app/StatusView.h"
#include "base/Ref.h"

namespace vantrel {

class ComplexCmd;
class FaultDto;
class LocalServer;

/// The client as a program: sets up what the layers need, runs the main loop, logs in and takes its leave.
class Application {
public:
    explicit Application(Options options);
    ~Application();

    /// Until the time is up or `Quit`. Gives the exit code.
    int Run();
    /// From any thread, and from signal handlers.
    void Quit() noexcept { _isQuitting = true; }

private:
    void SetUp();
    void LogIn();
    void OnLoginFailed(const Ref<FaultDto>& fault);
    void Frame();
    void TakeLeave();

    const Options _options;
    std::atomic<bool> _isQuitting = false;
    bool _hasPlayed = false;
    StatusView _status;
    std::unique_ptr<LocalServer> _server;
    Ref<ComplexCmd> _login;
    bool _isLoggingIn = false;
    TimeSpan _loginAgainAt;  // 0: no
};

}
