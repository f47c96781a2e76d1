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
    /// True to show a message box of the operating system instead of the game's popup. This is the case if the device
    /// is offline.
    bool NativePopup = false;
    /// Receives the button that the player has selected.
    Action<ErrorDialogResult> ResultProcessingAction;
};

/// Reports an error that doesn't come from a game command, for example an error of the login or of the payment service.
/// Errors of game commands are reported by `GlobalEventGameCmdError`.
struct GlobalEventHttpCmdError : GlobalEventCmdError {
    String Tag;
    Ref<vantrel::FaultDto> FaultDto;
};

}
