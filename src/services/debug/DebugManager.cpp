#include "services/debug/DebugManager.h"

#include "core/ModelManager.h"
#include "net/ClientLogicException.h"
#include "system/WaitEvent.h"

namespace vantrel {

VANTREL_MANAGER(Debug, DebugManager)

void DebugManager::SetPauseForNextCommand() {
    const std::lock_guard lock(_mutex);
    _switches.CommandWithPause = true;
}

void DebugManager::SetPauseAndErrorForNextCommand() {
    const std::lock_guard lock(_mutex);
    _switches.CommandWithPauseAndError = true;
}

void DebugManager::SetNextLogicException(ErrorCode code) {
    const std::lock_guard lock(_mutex);
    _switches.NextLogicExceptionCode = code;
}

void DebugManager::ToggleAllCommandsPause() {
    const std::lock_guard lock(_mutex);
    _switches.AllCommandsWithPause = !_switches.AllCommandsWithPause;
}

/// Each choice applies to one request only, except for the delay of all requests.
void DebugManager::CommandProcess() {
    Switches on;
    {  // Release the lock before the pause.
        const std::lock_guard lock(_mutex);
        on = std::exchange(_switches, {.AllCommandsWithPause = _switches.AllCommandsWithPause});
    }
    if (on.NextLogicExceptionCode) throw ClientLogicException(*on.NextLogicExceptionCode, "dummy error");
    // `CommandWithPauseAndError` delays the request and makes it fail. If another setting delays the request too, the
    // request doesn't fail.
    const bool isOnlyDelayed = on.AllCommandsWithPause || on.CommandWithPause;
    constexpr int32_t PauseInMs = 5000;
    if (isOnlyDelayed || on.CommandWithPauseAndError) WaitEvent().Wait(PauseInMs);
    if (!isOnlyDelayed && on.CommandWithPauseAndError) throw Exception("dummy error");
}

}
