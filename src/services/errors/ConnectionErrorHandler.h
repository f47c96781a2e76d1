#pragma once

#include <atomic>

#include "services/errors/ErrorHandler.h"

namespace vantrel {

class ConnectionErrorHandler final : public ErrorHandler {
public:
    void SetState(ErrorManagerState state) override;
    bool CanProcess(const FaultDto& fault) const override;
    /// Records the failure in the client's log and checks which servers can be reached.
    void Process(const FaultDto& fault, ErrorSource source) override;
    void Clear() override { SetState(ErrorManagerState::Default); }
    Ref<CmdErrorMessage> GetMessage(const FaultDto& fault, ErrorSource source) const override;
    ErrorDialogResult GetButtons(const FaultDto& fault, ErrorSource source, bool forceRelogin) const override;
    bool NeedNativePopup(const FaultDto& fault, ErrorSource source) const override;

private:
    std::atomic<ErrorDialogResult> _networkUnreachableButtons = ErrorDialogResult::Retry;
};

}
