#include "services/game/GameResponse.h"

#include "core/AppModel.h"
#include "core/MainThread.h"
#include "core/settings/BuildSettings.h"
#include "net/ClientLogicException.h"
#include "net/ResponseReader.h"
#include "services/game/GameRequest.h"
#include "services/log/LogCommandResult.h"
#include "services/settings/SettingsManager.h"
#include "system/WebHeaders.h"

namespace vantrel {

/// Reads the response of the game server. Returns false if the response is a fault, because the server has refused the
/// request. Faults have no signature. Throws if any other response has a wrong signature, because then it isn't from
/// the game server or belongs to another request.
bool GameResponse::InitJsonOnOk(const Ref<GameRequest>& request) {
    DeleteRefusedToken(*request);
    if (HttpData.IsNull()) throw vantrel::Exception("Response JSON is null");
    const ResponseReader reader(HttpData, HttpCharset);
    if (TryTakeFault(reader.Json())) {
        // If a request is repeated, the server doesn't process it again, but sends the stored result of the first
        // attempt. If this result is lost, the client can't know whether the first attempt has succeeded.
        // ThrowIfResultIsLost() then throws an exception.
        ThrowIfResultIsLost();
        OnJsonError(request);
        return false;
    }
    if (!request->SignatureVerificationOnResponseDisabled &&
        !reader.IsValid(BuildSettingsConfig::ResponseSignaturePreSeed(), request->SignatureSeed))
        throw ClientLogicException("Invalid response signature");
    Accept(reader.Json());
    return true;
}

void GameResponse::InitJsonOnError(const Ref<GameRequest>& request, const List<Ref<CommandAction>>& actions,
                                   const ExceptionRef& e) {
    DeleteRefusedToken(*request);
    FaultDto = New<vantrel::FaultDto>(e, New<LogCommandResult>(request, this, actions, e));
    OnJsonError(request);
}

void GameResponse::ProcessHeaders(const WebHeaders& headers) {
    _lacksToken = String::IsNullOrEmpty(headers.Get(GameRequest::TokenKey));
}

void GameResponse::DeleteRefusedToken(const GameRequest& request) const {
    const auto token = request.HttpHeaders.Get(GameRequest::TokenKey);
    if (!_lacksToken || String::IsNullOrEmpty(token)) return;
    MainThread::Enqueue("GameResponse.DeleteRefusedToken",
                        [token] { AppModel::Settings().TryDeleteUserAgreementToken(token); });
}

}
