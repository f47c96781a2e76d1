#pragma once

#include "base/Action.h"
#include "base/String.h"
#include "services/errors/ErrorManager.h"

namespace vantrel {

class CmdErrorMessage;
class FaultDto;

// The global events that open the error popup.

struct GlobalEventCmdError {
    Ref<CmdErrorMessage> Message;
    ErrorDialogResult Buttons = ErrorDialogResult::Continue;
    /// The popup closes by itself after that long; 0: it stays.
    int32_t TimeoutMs = 0;
    /// By the device's own dialog in place of the game's.
    bool NativePopup = false;
    /// Gets the button that the player chose.
    Action<ErrorDialogResult> ResultProcessingAction;
};

/// Of a command to any service but the game server, and of the login.
struct GlobalEventHttpCmdError : GlobalEventCmdError {
    String Tag;
    Ref<vantrel::FaultDto> FaultDto;
};

}
