#include "session/login/OrvandiService.h"

#include "core/AppModel.h"
#include "core/LogManager.h"
#include "core/StaticEvent.h"
#include "net/CmdErrorMessage.h"
#include "net/ErrorCode.h"
#include "services/errors/CmdErrorEvents.h"
#include "services/errors/ErrorManager.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

static constinit Logger Log("BaseOrvandiServiceCmd");

void OrvandiServiceRequest::OnPreBuildWebRequest() {
    if (_built) return;
    OnSending();
    HttpHeaders.Add("client-ver", AppModel::Settings().GameServer()->Credentials()->ClientVersion);
    HttpHeaders.Add("server-method", ServerMethod);
    HttpBody = Json;
    _built = true;
}

bool OrvandiServiceResponse::InitJsonOnOk() {
    const String text = ReadBody();
    if (TryTakeFault(text)) return false;
    Accept(text);
    return true;
}

void OrvandiServiceResponse::InitJsonOnError(const ExceptionRef& e) {
    FaultDto = New<vantrel::FaultDto>(e);
    OnJsonError();
}

Ref<OrvandiServiceRequest> BaseOrvandiServiceCmd::Request() const noexcept {
    return static_cast<OrvandiServiceRequest*>(HttpCmd::Request().Get());
}
Ref<OrvandiServiceResponse> BaseOrvandiServiceCmd::Response() const noexcept {
    return static_cast<OrvandiServiceResponse*>(HttpCmd::Response().Get());
}

void BaseOrvandiServiceCmd::OnError(const Ref<FaultDto>& faultDto) {
    Log.WarnFormat("{0}: ERROR FaultDto - {1}", Tag(), faultDto);
    if (_errorPopupEnabled) ShowServiceFault(Tag(), faultDto);
}

/// If the fault has occurred during the login, the popup first says that the login has failed.
void ShowServiceFault(const String& tag, const Ref<FaultDto>& fault) {
    // After the login, the popup shows only the text for the error code, because the player was doing something else,
    // such as changing the password. The code -1000 (`InAppPurchaseError`) is an exception. The game server uses it for
    // failed purchases, but these services use it for invalid parameters. Only `ErrorSource::Auth` selects the right
    // text.
    const bool isLogin = !AppModel::IsActive() || fault->ErrorCode() == ErrorCode::InAppPurchaseError;
    GlobalEventHttpCmdError error;
    error.Tag = tag;
    error.FaultDto = fault;
    error.Message = AppModel::Errors().GetMessage(*fault, isLogin ? ErrorSource::Auth : ErrorSource::GameCommand);
    StaticEvent::DispatchEnqueue(error);
}

}
