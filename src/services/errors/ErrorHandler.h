#pragma once

#include "base/Object.h"
#include "services/errors/ErrorManager.h"

namespace vantrel {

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
    /// The code, if there is one, and the message of the innermost exception.
    static String GetExceptionMessage(const FaultDto& fault);
};

}
