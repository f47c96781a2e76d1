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

/// The kind of an error. Each kind has its own subclass of `ErrorHandler`, which creates the error message. For
/// example, `Connection` belongs to `ConnectionErrorHandler`.
VANTREL_ENUM(ErrorType, int32_t, Logic = 0, Connection = 1, Server = 2, Specific = 3, Unknown = 4)

/// A set of buttons of the error popup, or the button that the player has selected. For an empty set, write `{}`. Don't
/// use `None`: its value is 1, so the popup would show it as a button.
VANTREL_FLAGS(ErrorDialogResult, int32_t,
    None = 1, Yes = 2, No = 4, Continue = 8, Retry = 16, Relogin = 32, Abort = 64, LogOut = 128, Support = 256,
    Download = 512, Ok = 1024)

/// The state is `Wizard` during the tutorials in `WizardManager::WizardsWithForceRelogin`. If the device goes offline
/// during such a tutorial, the player must log in again. So the error popup then offers "Relogin" instead of "Retry".
VANTREL_ENUM(ErrorManagerState, int32_t, Default = 0, Wizard = 1)

/// Decides how an error is reported: the text, the buttons and the kind of popup. Doesn't show anything. Thread-safe.
class ErrorManager : public Object {
public:
    ErrorManager();
    ~ErrorManager() override;

    Ref<CmdErrorMessage> GetMessage(const FaultDto& fault, ErrorSource source) const;
    /// Returns the buttons of the error popup. `available` contains the buttons that the caller can process. If "Retry"
    /// isn't one of them, the popup gets "Continue" instead. Other buttons that the caller can't process are logged as
    /// an error, but still returned. The result always contains the buttons in `forced`.
    ErrorDialogResult GetButtons(const FaultDto& fault, ErrorSource source, bool forceRelogin,
                                 ErrorDialogResult available, ErrorDialogResult forced = {}) const;
    /// Returns true if the device is offline. The caller should then show the error in a message box of the operating
    /// system instead of the game's popup.
    bool NeedNativePopup(const FaultDto& fault, ErrorSource source) const;
    /// After a failed connection, tests which servers can be reached, and writes the results to the client's log. Does
    /// nothing for other errors.
    void Process(const FaultDto& fault, ErrorSource source);

    void SetState(ErrorManagerState state);
    void Clear();

    /// Returns time, player and server for error reports.
    static String GetUserInfo();

private:
    ErrorHandler& HandlerOf(const FaultDto& fault) const;

    /// Each error is handled by the first handler in this list that can process it. The last handler can process every
    /// error.
    std::array<Ref<ErrorHandler>, 5> _handlers;
};

}
