/*
 * Sends requests to the configured Viber API and turns the status in each answer into an error
 * code. This code decides whether a command has succeeded, and on failure whether the player is
 * also logged out of Viber.
 */
#include "session/messenger/ViberCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "core/MainThread.h"
#include "session/messenger/ViberConfig.h"
#include "session/messenger/ViberManager.h"
#include "session/social/SocialManager.h"

namespace vantrel {

VANTREL_TYPE(ViberDto, Object,
    FIELD(Status, "status"))

static String ApiUrl() {
    // Without a configured URL, constructing a request throws.
    const auto config = ViberConfig::Instance();
    if (!config || String::IsNullOrEmpty(config->ViberApiUrl))
        throw InvalidOperationException("Viber API Url must be set");
    return config->ViberApiUrl;
}

ViberRequest::ViberRequest(const String& method) : HttpRequest(ApiUrl() + method, "POST", method) {}

bool ViberResponse::InitJsonOnOk() {
    Accept(ReadBody());
    // A successful HTTP transfer isn't enough: any status except `Success` makes the command fail.
    ErrorCode = GetStatus();
    return ErrorCode == ViberErrorCode::Success;
}

Ref<ViberResponse> BaseViberCmd::Response() const noexcept {
    return static_cast<ViberResponse*>(HttpCmd::Response().Get());
}

void BaseViberCmd::OnError() {
    const auto code = Response()->ErrorCode;
    OnError(code);
    if (code == ViberErrorCode::NotRegistered && _logoutEnabled)
        MainThread::DispatchOrEnqueue("ViberManager.Logout", [] { AppModel::Social().Viber->Logout(); });
}

}
