#include "services/side/BillingCmd.h"

#include "core/AppModel.h"
#include "core/GlobalEvents.h"
#include "core/StaticEvent.h"
#include "net/CmdErrorMessage.h"
#include "services/accounts/LoginParams.h"
#include "services/debug/DebugManager.h"
#include "services/errors/CmdErrorEvents.h"
#include "services/errors/ErrorManager.h"

namespace vantrel {

void BillingRequest::OnPreBuildWebRequest() {
    AppModel::Debug().CommandProcess();
    HttpBody = Json;
}

bool BillingResponse::InitJsonOnOk() {
    const String text = ReadBody();
    if (HttpCode != 200) {
        TryTakeFault(text);
        return false;
    }
    Accept(text);
    return true;
}

Ref<BillingResponse> BaseBillingCmd::Response() const noexcept {
    return static_cast<BillingResponse*>(HttpCmd::Response().Get());
}

void BaseBillingCmd::OnError() {
    if (!_errorPopupEnabled) return;
    const auto response = Response();
    HandleError(response->FaultDto ? response->FaultDto : New<FaultDto>(response->HttpCode));
}

void BaseBillingCmd::HandleError(const Ref<FaultDto>& faultDto) {
    constexpr auto available = ErrorDialogResult::Continue | ErrorDialogResult::Relogin | ErrorDialogResult::Support;
    auto& errors = AppModel::Errors();
    GlobalEventHttpCmdError error;
    error.Message = errors.GetMessage(*faultDto, ErrorSource::Billing);
    error.Buttons = errors.GetButtons(*faultDto, ErrorSource::Billing, false, available);
    error.NativePopup = errors.NeedNativePopup(*faultDto, ErrorSource::Billing);
    error.ResultProcessingAction = [](ErrorDialogResult result) {
        if (result == ErrorDialogResult::Support) StaticEvent::DispatchEnqueue(GlobalEventNeedSupport{});
        if (result == ErrorDialogResult::Relogin)
            StaticEvent::DispatchEnqueue(GlobalEventRestartRequest{LoginParams::With(AuthOption::Default)});
    };
    StaticEvent::DispatchEnqueue(error);
}

}
