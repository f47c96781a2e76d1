#pragma once

#include <atomic>
#include <memory>

#include "app/Options.h"
#include "app/StatusView.h"
#include "base/Ref.h"
#include "core/EventSubscriber.h"

namespace vantrel {

class ComplexCmd;
class FaultDto;
class LocalServer;
class LoginParams;
struct GlobalEventAskQuestion;
struct GlobalEventCmdError;

/// The client as a program: sets up what the layers need, runs the main loop, logs in and takes its leave.
class Application {
public:
    explicit Application(Options options);
    ~Application();

    /// Plays until the time is up or `Quit`. Gives the exit code.
    int Run();

    // What `Run` does, for those with a loop of their own.
    /// Sets the layers up and begins to log in.
    void Start();
    void Frame();
    /// Whether the player is signed in and the game goes on.
    bool IsPlaying() const noexcept;
    void Stop();

    /// From any thread, and from signal handlers.
    void Quit() noexcept { _isQuitting = true; }

private:
    void SetUp();
    void LogIn(const Ref<LoginParams>& params);
    void OnLoginFailed(const Ref<FaultDto>& fault);
    void OnRestart(const Ref<LoginParams>& params);
    void OnQuestion(const GlobalEventAskQuestion& question);
    void OnError(const GlobalEventCmdError& error, const Ref<FaultDto>& fault);

    const Options _options;
    std::atomic<bool> _isQuitting = false;
    bool _hasPlayed = false;
    StatusView _status;
    std::unique_ptr<LocalServer> _server;
    Ref<ComplexCmd> _login;
    bool _isLoggingIn = false;
    TimeSpan _loginAgainAt;  // 0: no
    EventSubscriber _subscriber;
};

}
