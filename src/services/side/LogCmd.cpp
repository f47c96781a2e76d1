#include "services/side/LogCmd.h"

#include "core/AppModel.h"
#include "services/settings/GameServerSettings.h"
#include "services/settings/SettingsManager.h"
#include "services/side/LogServiceSettings.h"

namespace vantrel {

LogRequest::LogRequest(const String& method)
    : HttpRequest(AppModel::Settings().LogService()->ServiceUrl, "POST", method), ServerMethod(method) {}

void LogRequest::OnPreBuildWebRequest() {
    if (_built) return;
    HttpHeaders.Add("client-ver", AppModel::Settings().GameServer()->Credentials()->ClientVersion);
    HttpHeaders.Add("server-method", ServerMethod);
    HttpBody = Json;
    _built = true;
}

/// Reads the response of the log service. Returns false if the service has refused the records.
bool LogResponse::InitJsonOnOk() {
    const String text = ReadBody();
    if (TryTakeFault(text)) {
        // If a request is repeated, the server doesn't process it again, but sends the stored result of the first
        // attempt. If this result is lost, the client can't know whether the first attempt has succeeded.
        // ThrowIfResultIsLost() then throws an exception.
        ThrowIfResultIsLost();
        OnJsonError();
        return false;
    }
    Accept(text);
    return true;
}

void LogResponse::InitJsonOnError(const ExceptionRef& e) {
    FaultDto = New<vantrel::FaultDto>(e);
    OnJsonError();
}

Ref<LogResponse> BaseLogCmd::Response() const noexcept {
    return static_cast<LogResponse*>(HttpCmd::Response().Get());
}

}
