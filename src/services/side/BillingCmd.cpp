#include "services/side/BillingCmd.h"

#include "core/AppModel.h"
#include "core/GlobalEvents.h"
#include "core/Guarded.h"
#include "core/LogManager.h"
#include "core/StaticEvent.h"
#include "net/CmdErrorMessage.h"
#include "services/accounts/LoginParams.h"
#include "services/debug/DebugManager.h"
#include "services/errors/CmdErrorEvents.h"
#include "services/errors/ErrorManager.h"
#include "system/Web.h"
#include "system/WebException.h"

namespace vantrel {

static constinit Logger Log("BillingResponse");

void BillingRequest::OnPreBuildWebRequest() {
    AppModel::Debug().CommandProcess();
    HttpBody = Json;
}

/// Reads the response of the payment service. Returns false if the service has refused the request. Unlike the other
/// services, it reports a refusal by its HTTP code.
bool BillingResponse::InitJsonOnOk() {
    const String text = ReadBody();
    constexpr int32_t HttpOk = 200;
    if (HttpCode != HttpOk) {
        TryTakeFault(text);
        return false;
    }
    Accept(text);
    return true;
}

/// Stores why the request has failed. If the service has answered with an error status such as 400, the body of its
/// response can contain the reason.
void BillingResponse::InitJsonOnError(const ExceptionRef& e) {
    FaultDto = New<vantrel::FaultDto>(e);
    const auto* web = e.As<WebException>();
    if (web && web->Response())
        Guarded(Log, "Unreadable refusal", [&] { TryTakeFault(web->Response()->Body); });
}

Ref<BillingResponse> BaseBillingCmd::Response() const noexcept {
    return static_cast<BillingResponse*>(HttpCmd::Response().Get());
}

void BaseBillingCmd::OnError() {
    if (!_errorPopupEnabled) return;
    const auto response = Response();
    HandleError(response->FaultDto ? response->FaultDto : New<FaultDto>(response->HttpCode));
}

/// Opens the popup for an error of the payment service, and carries out the player's selection in it.
void BaseBillingCmd::HandleError(const Ref<FaultDto>& faultDto) {
    constexpr auto Available = ErrorDialogResult::Continue | ErrorDialogResult::Relogin | ErrorDialogResult::Support;
    auto& errors = AppModel::Errors();
    GlobalEventHttpCmdError error;
    error.Message = errors.GetMessage(*faultDto, ErrorSource::Billing);
    error.Buttons = errors.GetButtons(*faultDto, ErrorSource::Billing, /*forceRelogin=*/false, Available);
    error.NativePopup = errors.NeedNativePopup(*faultDto, ErrorSource::Billing);
    error.ResultProcessingAction = [](ErrorDialogResult result) {
        if (result == ErrorDialogResult::Support) StaticEvent::DispatchEnqueue(GlobalEventNeedSupport{});
        if (result == ErrorDialogResult::Relogin)
            StaticEvent::DispatchEnqueue(GlobalEventRestartRequest{LoginParams::With(AuthOption::Default)});
    };
    StaticEvent::DispatchEnqueue(error);
}

}
