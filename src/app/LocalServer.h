#pragma once

#include <string>
#include <sys/types.h>

#include "base/String.h"
#include "base/TimeSpan.h"
#include "system/OpenFile.h"

namespace vantrel {

/// The game server that comes with the program, as a process of its own that ends with this object, and with the
/// program however that ends. For the main thread.
class LocalServer {
public:
    /// What the player does there is kept in `stateFile`. He begins at level 1, unless he `isGrown`.
    explicit LocalServer(const String& stateFile, bool isGrown = false);
    ~LocalServer();
    LocalServer(const LocalServer&) = delete;
    LocalServer& operator=(const LocalServer&) = delete;

    /// Why nobody can play there, as the key of a text; absent if he can.
    const String& Failure() const noexcept { return _failure; }
    /// As "http://127.0.0.1:8480/...".
    const String& Address() const noexcept { return _address; }
    /// In each frame. Starts it anew, at the same address, if it has gone. What the player has to know of his saved
    /// game he is told once he can be.
    void GoOn(bool canTell);

private:
    void Start();
    void End();
    void Listen();
    /// Whoever asks while there is no server for longer learns it at once.
    void Refuse() const;

    const String _stateFile;
    const bool _isGrown;
    /// Each server gets it in turn. So the port is never free, and no other user of the machine gets what is sent
    /// there.
    const OpenFile _listener;
    const String _secret;  // begins the path of each request, so that other users of the machine can't play
    int _output = -1;  // of the server
    pid_t _process = -1;
    TimeSpan _startedAt;
    String _address, _failure;
    std::string _heard;
    String _news;  // the key of a text
};

}
