#pragma once

#include "base/Action.h"
#include "base/String.h"
#include "services/errors/ErrorManager.h"

namespace vantrel {

class CmdErrorMessage;
class FaultDto;

// Global events that open the error popup.

struct GlobalEventCmdError {
    Ref<CmdErrorMessage> Message;
    ErrorDialogResult Buttons = ErrorDialogResult::Continue;
    /// Time after which the popup closes automatically. 0 means never.
    int32_t TimeoutMs = 0;
    /// True to use the device's own dialog instead of the game's popup.
    bool NativePopup = false;
    /// Receives the button that the player has selected.
    Action<ErrorDialogResult> ResultProcessingAction;
};

/// An error of the login or of a command to any service except the game server.
struct GlobalEventHttpCmdError : GlobalEventCmdError {
    String Tag;
    Ref<vantrel::FaultDto> FaultDto;
};

}
