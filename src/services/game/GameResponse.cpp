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

/// Reads the response of the game server. Returns false if the server has refused the request. The signature of a
/// refusal isn't checked. Throws if the signature of a result is wrong, because then the response isn't from the game
/// server or belongs to another request.
bool GameResponse::InitJsonOnOk(const Ref<GameRequest>& request) {
    if (HttpData.IsNull()) throw vantrel::Exception("Response JSON is null");
    const ResponseReader reader(HttpData, HttpCharset);
    if (TryTakeFault(reader.Json())) {
        ThrowIfResultIsLost();  // a repeated request can come too late to get the result of the first attempt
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
    FaultDto = New<vantrel::FaultDto>(e, New<LogCommandResult>(request, this, actions, e));
    OnJsonError(request);
}

void GameResponse::ProcessHeaders(const WebHeaders& headers) {
    if (!String::IsNullOrEmpty(headers.Get(GameRequest::TokenKey))) return;
    MainThread::Enqueue("GameResponse.ProcessHeaders", [] { AppModel::Settings().TryDeleteUserAgreementToken(); });
}

}
