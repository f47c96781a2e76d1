#pragma once

#include <optional>
#include <string>
#include <sys/types.h>

#include "base/String.h"
#include "base/TimeSpan.h"
#include "system/OpenFile.h"

namespace vantrel {

/// The game server that comes with the program. It runs in its own process, which ends with this object or with the
/// program. Use this class only on the main thread.
class LocalServer {
public:
    /// Starts the server without waiting for it. The game is saved in `stateFile`. A new player begins at level 1, or
    /// with a full base if `isGrown`.
    explicit LocalServer(const String& stateFile, bool isGrown = false);
    ~LocalServer();
    LocalServer(const LocalServer&) = delete;
    LocalServer& operator=(const LocalServer&) = delete;

    /// Returns false after the server has reported that it is ready or has failed.
    bool IsStarting() const noexcept { return _isStarting; }
    /// Returns the localization key of the error message if the server can't be used. Otherwise returns null.
    const String& Failure() const noexcept { return _failure; }
    /// Returns the URL of the server, such as "http://127.0.0.1:8480/...". Requests to it wait while the server starts.
    const String& Address() const noexcept { return _address; }
    /// Call this in each frame. Restarts a server that has ended, with the same URL. If `canShowMessages` is true,
    /// shows the player what has happened to the saved game.
    void Update(bool canShowMessages);

private:
    void Start();
    [[noreturn]] void BecomeServer(int input, int output, const String& listener, pid_t client) const;
    void End();
    void AwaitStart();
    /// Returns the next line that the server has written, or null if there is none yet.
    std::optional<std::string> ReadLine();
    /// Closes all waiting connections, so that their requests fail at once.
    void Refuse() const;

    const String _stateFile;
    const bool _isGrown;
    /// The listening socket, which each server process inherits. It stays open even while no server runs. Otherwise
    /// another user of the machine could take the port and receive the client's requests.
    const OpenFile _listener;
    const String _secret;  // begins the path of each request, so that other users of the machine can't play
    int _output = -1;      // the reading end of the server's standard output
    pid_t _process = -1;   // -1 if no server runs
    TimeSpan _startedAt;
    bool _isStarting = true;
    String _address, _failure;
    std::string _received;  // output of the server that hasn't been processed yet
    String _unshownText;    // the key of a text that the player hasn't seen yet
};

}
