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

void DebugManager::CommandProcess() {
    Switches on;
    {
        const std::lock_guard lock(_mutex);
        on = std::exchange(_switches, {.AllCommandsWithPause = _switches.AllCommandsWithPause});
    }
    if (on.NextLogicExceptionCode) throw ClientLogicException(*on.NextLogicExceptionCode, "dummy error");
    const bool pauses = on.AllCommandsWithPause || on.CommandWithPause;
    if (pauses || on.CommandWithPauseAndError) WaitEvent().Wait(5000);
    if (!pauses && on.CommandWithPauseAndError) throw Exception("dummy error");
}

}
