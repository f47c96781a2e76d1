#pragma once

#include <array>

#include "base/Enum.h"
#include "base/Ref.h"

namespace vantrel {

class CmdErrorMessage;
class ErrorHandler;
class FaultDto;

/// The activity during which an error has occurred.
VANTREL_ENUM(ErrorSource, int32_t,
    Bundles = 0, Auth = 1, SignIn = 2, AutoRefresh = 3, GameCommand = 4, Billing = 5)

/// The kind of handler that has created the message.
VANTREL_ENUM(ErrorType, int32_t, Logic = 0, Connection = 1, Server = 2, Specific = 3, Unknown = 4)

/// A set of buttons of the error popup, or the button that the player has selected. An empty set is `{}`, not `None`.
VANTREL_FLAGS(ErrorDialogResult, int32_t,
    None = 1, Yes = 2, No = 4, Continue = 8, Retry = 16, Relogin = 32, Abort = 64, LogOut = 128, Support = 256,
    Download = 512, Ok = 1024)

/// `Wizard` is used during a part of the tutorial that requires a new login after an error.
VANTREL_ENUM(ErrorManagerState, int32_t, Default = 0, Wizard = 1)

/// Decides how an error is reported: the text, the buttons and the kind of popup. Doesn't show anything. Thread-safe.
class ErrorManager : public Object {
public:
    ErrorManager();
    ~ErrorManager() override;

    Ref<CmdErrorMessage> GetMessage(const FaultDto& fault, ErrorSource source) const;
    /// Returns the buttons for the error. The result always contains `forced`. If "Retry" isn't in `available`, it is
    /// replaced by "Continue". Other buttons that aren't in `available` are logged but still returned.
    ErrorDialogResult GetButtons(const FaultDto& fault, ErrorSource source, bool forceRelogin,
                                 ErrorDialogResult available, ErrorDialogResult forced = {}) const;
    /// Returns true if the device's own popup should be used, because the game's popup may not work.
    bool NeedNativePopup(const FaultDto& fault, ErrorSource source) const;
    /// Checks the state of the network after a failed connection.
    void Process(const FaultDto& fault, ErrorSource source);

    void SetState(ErrorManagerState state);
    void Clear();

    /// Returns time, player and server for error reports.
    static String GetUserInfo();

private:
    ErrorHandler& HandlerOf(const FaultDto& fault) const;

    /// The first handler that can process a fault gets it. The last handler can process every fault.
    std::array<Ref<ErrorHandler>, 5> _handlers;
};

}
