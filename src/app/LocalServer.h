#pragma once

#include <sys/types.h>

#include "base/String.h"

namespace vantrel {

/// The game server that comes with the program, as a process of its own that ends with this object, and with the
/// program however that ends.
class LocalServer {
public:
    /// What the player does there is kept in `stateFile`. Throws with what the server says when it can't start.
    explicit LocalServer(const String& stateFile);
    ~LocalServer();
    LocalServer(const LocalServer&) = delete;
    LocalServer& operator=(const LocalServer&) = delete;

    /// As "http://127.0.0.1:8480".
    const String& Address() const noexcept { return _address; }

private:
    void End();

    pid_t _process = -1;
    String _address;
};

}
