#pragma once

#include "base/Hook.h"
#include "base/String.h"
#include "services/errors/ErrorManager.h"

namespace vantrel {

enum class ErrorCode : int32_t;

/// Creates the error message and the buttons for one kind of fault.
class ErrorHandler : public Object {
public:
    virtual void SetState(ErrorManagerState) {}
    virtual bool CanProcess(const FaultDto& fault) const = 0;
    virtual void Process(const FaultDto&, ErrorSource) {}
    virtual void Clear() {}
    virtual Ref<CmdErrorMessage> GetMessage(const FaultDto& fault, ErrorSource source) const = 0;
    virtual ErrorDialogResult GetButtons(const FaultDto& fault, ErrorSource source, bool forceRelogin) const = 0;
    virtual bool NeedNativePopup(const FaultDto&, ErrorSource) const { return false; }

protected:
    /// Creates a message in the player's language. If `captionKey` is null, the message has no caption.
    static Ref<CmdErrorMessage> MakeMessage(ErrorType type, const char* key, const char* captionKey);

    // Functions that create parts of the report for the support.
    static String GetTag(ErrorSource source);
    /// Returns the error code, if there is one, and the message of the innermost exception.
    static String GetExceptionMessage(const FaultDto& fault);
    static String GetReport(const FaultDto& fault, ErrorSource source);

    /// Returns the buttons for an error during the login. They let the player try again, contact the support or use
    /// another account. Returns no buttons if `source` isn't a step of the login.
    static ErrorDialogResult GetLoginButtons(ErrorSource source) noexcept;
};

/// Handles HTTP errors with which a server answers, such as 404.
class ServerErrorHandler final : public ErrorHandler {
public:
    bool CanProcess(const FaultDto& fault) const override;
    Ref<CmdErrorMessage> GetMessage(const FaultDto& fault, ErrorSource source) const override;
    ErrorDialogResult GetButtons(const FaultDto& fault, ErrorSource source, bool forceRelogin) const override;
};

/// Handles three errors that stop the game: the client is outdated, the player has logged in on another device, or the
/// player is banned.
class SpecificLogicErrorHandler final : public ErrorHandler {
public:
    bool CanProcess(const FaultDto& fault) const override;
    Ref<CmdErrorMessage> GetMessage(const FaultDto& fault, ErrorSource source) const override;
    ErrorDialogResult GetButtons(const FaultDto& fault, ErrorSource source, bool forceRelogin) const override;
};

/// Adds to the message of an error code what only higher layers know.
struct CompleteErrorMessage : Hook<void(CmdErrorMessage& message, ErrorCode code)> {};

/// Handles error codes with which a server refuses an action. Each of these codes has its own message.
class LogicErrorHandler final : public ErrorHandler {
public:
    bool CanProcess(const FaultDto& fault) const override;
    Ref<CmdErrorMessage> GetMessage(const FaultDto& fault, ErrorSource source) const override;
    ErrorDialogResult GetButtons(const FaultDto& fault, ErrorSource source, bool forceRelogin) const override;
};

class UnknownErrorHandler final : public ErrorHandler {
public:
    bool CanProcess(const FaultDto&) const override { return true; }
    Ref<CmdErrorMessage> GetMessage(const FaultDto& fault, ErrorSource source) const override;
    ErrorDialogResult GetButtons(const FaultDto& fault, ErrorSource source, bool forceRelogin) const override;
};

}
