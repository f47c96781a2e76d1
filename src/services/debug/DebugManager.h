#pragma once

#include <mutex>
#include <optional>

#include "base/Ref.h"

namespace vantrel {

enum class ErrorCode : int32_t;

/// Switches of the development screens that make requests slow or let them fail.
class DebugManager : public Object {
public:
    // For the next request.
    void SetPauseForNextCommand();
    void SetPauseAndErrorForNextCommand();
    void SetNextLogicException(ErrorCode code);
    /// For all requests, on and off.
    void ToggleAllCommandsPause();

    /// Does to the calling request what is switched on. Runs where requests are built.
    void CommandProcess();

private:
    struct Switches {
        bool CommandWithPause = false;
        bool CommandWithPauseAndError = false;
        bool AllCommandsWithPause = false;
        std::optional<ErrorCode> NextLogicExceptionCode;
    };

    std::mutex _mutex;
    Switches _switches;
};

}
