#pragma once

#include "base/String.h"
#include "services/errors/ErrorManager.h"

namespace vantrel {

enum class ErrorCode : int32_t;

/// Knows what to do about one kind of fault.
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
    /// In the player's language. An absent caption key gives no caption.
    static Ref<CmdErrorMessage> MakeMessage(ErrorType type, const char* key, const char* captionKey);

    // What stands in the report to the support.
    static String GetTag(ErrorSource source);
    /// The code, if there is one, and the message of the innermost exception.
    static String GetExceptionMessage(const FaultDto& fault);
    static String GetReport(const FaultDto& fault, ErrorSource source);

    /// During the login the player can only try again, with this account or another. No buttons for other sources.
    static ErrorDialogResult GetLoginButtons(ErrorSource source) noexcept;
};

/// The server answered with an error page.
class ServerErrorHandler final : public ErrorHandler {
public:
    bool CanProcess(const FaultDto& fault) const override;
    Ref<CmdErrorMessage> GetMessage(const FaultDto& fault, ErrorSource source) const override;
    ErrorDialogResult GetButtons(const FaultDto& fault, ErrorSource source, bool forceRelogin) const override;
};

/// An old client, another session of the player, bans.
class SpecificLogicErrorHandler final : public ErrorHandler {
public:
    bool CanProcess(const FaultDto& fault) const override;
    Ref<CmdErrorMessage> GetMessage(const FaultDto& fault, ErrorSource source) const override;
    ErrorDialogResult GetButtons(const FaultDto& fault, ErrorSource source, bool forceRelogin) const override;
};

/// Adds the limit of marches to the text of a refusal that is about it, and whether research can still raise it. Weak:
/// a program may do without the player's state.
[[gnu::weak]] void TellMovingLimit(CmdErrorMessage& message, ErrorCode code);

/// Refusals that have a text of their own.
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
