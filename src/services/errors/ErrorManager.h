#pragma once

#include <array>

#include "base/Enum.h"
#include "base/Ref.h"

namespace vantrel {

class CmdErrorMessage;
class ErrorHandler;
class FaultDto;

/// What the client was doing when it failed.
VANTREL_ENUM(ErrorSource, int32_t,
    Bundles = 0, Auth = 1, SignIn = 2, AutoRefresh = 3, GameCommand = 4, Billing = 5)

/// Who found the message for a fault.
VANTREL_ENUM(ErrorType, int32_t, Logic = 0, Connection = 1, Server = 2, Specific = 3, Unknown = 4)

/// The buttons of the error popup, and the one that the player chose. No buttons at all are `{}`, not `None`.
VANTREL_FLAGS(ErrorDialogResult, int32_t,
    None = 1, Yes = 2, No = 4, Continue = 8, Retry = 16, Relogin = 32, Abort = 64, LogOut = 128, Support = 256,
    Download = 512, Ok = 1024)

/// `Wizard` while a tutorial runs that can't go on without a new login after a failure.
VANTREL_ENUM(ErrorManagerState, int32_t, Default = 0, Wizard = 1)

/// Tells what to do about a fault: what to say, which buttons to offer, whose popup to use. Shows nothing itself. From
/// any thread.
class ErrorManager : public Object {
public:
    ErrorManager();
    ~ErrorManager() override;

    Ref<CmdErrorMessage> GetMessage(const FaultDto& fault, ErrorSource source) const;
    /// Always with `forced`. Buttons out of `available`, those that the caller knows what to do with, are reported and
    /// given all the same; "Retry" becomes "Continue" then.
    ErrorDialogResult GetButtons(const FaultDto& fault, ErrorSource source, bool forceRelogin,
                                 ErrorDialogResult available, ErrorDialogResult forced = {}) const;
    /// Whether to use the device's own popup, as the game's may lack what it needs.
    bool NeedNativePopup(const FaultDto& fault, ErrorSource source) const;
    /// Looks into the network's state after a failed connection.
    void Process(const FaultDto& fault, ErrorSource source);

    void SetState(ErrorManagerState state);
    void Clear();

    /// Time, player and server, for error reports.
    static String GetUserInfo();

private:
    ErrorHandler& HandlerOf(const FaultDto& fault) const;

    std::array<Ref<ErrorHandler>, 5> _handlers;  // the first that can takes a fault; the last takes all
};

}
