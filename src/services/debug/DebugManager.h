#pragma once

#include <mutex>
#include <optional>

#include "base/Ref.h"

namespace vantrel {

enum class ErrorCode : int32_t;

/// Lets the development screens delay requests or make them fail.
class DebugManager : public Object {
public:
    // Functions that delay the next request or make it fail.
    void SetPauseForNextCommand();
    void SetPauseAndErrorForNextCommand();
    void SetNextLogicException(ErrorCode code);
    /// Switches the delay of all requests on or off.
    void ToggleAllCommandsPause();

    /// Applies the active settings to the current request. Called when a request is built.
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
