#pragma once

#include "base/List.h"

namespace vantrel {

class BaseGameCmd;

/// Keeps track of running game commands. When the player's session ends, aborts all of them, waits for their end and
/// makes sure that their responses are ignored.
class GameCmdCoordinator {
public:
    /// Registers a command before it starts. Returns false if the command must not start, because the player is logging
    /// out or the session is ending.
    static bool TryAddCommand(BaseGameCmd& command);
    static void RemoveCommand(const BaseGameCmd& command);
    static bool IsCurrentSession(const BaseGameCmd& command) noexcept;
    static int32_t Session() noexcept;

    /// Marks the session as replaced. The player has signed in on another device, so the server doesn't accept requests
    /// of this session any more.
    static void SetReplaced() noexcept;
    static bool IsReplaced() noexcept;
    /// Marks the session as outdated. The content of the game has changed on the server, so it doesn't accept requests
    /// until the player has logged in again.
    static void SetOutdated() noexcept;
    static bool IsOutdated() noexcept;

    /// Prevents the start of new commands during the logout, because the server would refuse them. After the logout,
    /// AbortCommands() allows new commands again.
    static void SetStartBlocked(bool isBlocked);
    static bool IsStartBlocked();
    static void AbortCommands();

    /// Returns true if commands are running, but none has ended for some seconds. The server or the network is then too
    /// slow, or the connection is lost.
    static bool IsServerSilent();

    /// Returns the names of the server methods that the running commands call, in the order of their start.
    static List<String> GetRunningCommands();
};

}
