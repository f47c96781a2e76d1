#pragma once

#include "base/List.h"

namespace vantrel {

class BaseGameCmd;

/// Knows the game commands that are on their way. When the player's session ends, it aborts them all, waits for them,
/// and makes their answers count no more.
class GameCmdCoordinator {
public:
    /// False while commands are blocked or being aborted: the command mustn't start.
    static bool TryAddCommand(BaseGameCmd& command);
    static void RemoveCommand(const BaseGameCmd& command);
    static bool IsCurrentSession(const BaseGameCmd& command) noexcept;
    static int32_t Session() noexcept;

    /// The server takes nothing more of this session, as the player has signed in elsewhere.
    static void SetReplaced() noexcept;
    static bool IsReplaced() noexcept;

    /// While the player logs off: the server would refuse whatever comes after that. Until the commands are aborted.
    static void SetStartBlocked(bool isBlocked);
    static void AbortCommands();

    /// The methods they call, in the order of their start.
    static List<String> GetRunningCommands();
};

}
