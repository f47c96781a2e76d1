#pragma once

#include <sys/types.h>

#include "base/String.h"
#include "base/TimeSpan.h"

namespace vantrel {

/// The game server that comes with the program, as a process of its own that ends with this object, and with the
/// program however that ends. For the main thread.
class LocalServer {
public:
    /// What the player does there is kept in `stateFile`. He begins at level 1, unless he `isGrown`. Throws with what
    /// the server says when it can't start.
    explicit LocalServer(const String& stateFile, bool isGrown = false);
    ~LocalServer();
    LocalServer(const LocalServer&) = delete;
    LocalServer& operator=(const LocalServer&) = delete;

    /// As "http://127.0.0.1:8480".
    const String& Address() const noexcept { return _address; }
    /// Starts it anew, at the same address, if it has gone. In each frame.
    void KeepRunning();

private:
    void Start(const String& port, int output);
    void End();

    const String _stateFile;
    const bool _isGrown;
    pid_t _process = -1;
    TimeSpan _startedAt;
    String _port, _address;
};

}
