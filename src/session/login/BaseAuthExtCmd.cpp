#include "session/login/BaseAuthExtCmd.h"

#include "core/AppModel.h"
#include "core/settings/BuildSettings.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthAction.h"
#include "services/accounts/DeviceAuthState.h"
#include "session/login/AuthActionsProcessor.h"
#include "session/messenger/ViberManager.h"
#include "session/social/FacebookManager.h"
#include "session/social/SocialManager.h"

namespace vantrel {

/// Adds the data that every request to the authentication service contains: the version of the game, the device's
/// accounts, and the Facebook and Viber accounts that the player is logged in to. `results` contains the results of the
/// actions that the service has requested before. It is null in the first request of a command.
void InitAuthRequest(AuthRequestDto& dto, const List<Ref<DeviceAuthActionResult>>& results) {
    dto.AppId = BuildSettingsConfig::ApplicationId();
    dto.ClientVersion = BuildSettingsConfig::ClientVersion();
    dto.DeviceLocale = AuthManager::RequestLocale();
    dto.ActionResults = results;
    dto.CurrentLoggedFbUser = AppModel::Social().Facebook->CreateCredentials();
    dto.CurrentLoggedViberUser = AppModel::Social().Viber->CreateCredentials();
    dto.DeviceAuthState = AppModel::Auth().State();
}

void AuthExtFlow::Execute() {
    const Ref held(this);
    Notifier.OnStarting();
    Notifier.OnRequestStart();
    Send(nullptr);
}

void AuthExtFlow::OnAnswer(const Ref<AuthResponseDto>& dto) {
    _answer = dto;
    if (!dto || ProcessResponse(dto)) Finish(false);
}

void AuthExtFlow::OnFailure(const Ref<vantrel::FaultDto>& fault) {
    OnError(fault);
    Fail(fault);
}

/// If the actions finish later, ChainFinished() continues the command.
bool AuthExtFlow::ProcessResponse(const Ref<AuthResponseDto>& dto) {
    if (dto->Actions.IsNullOrEmpty()) return true;
    const auto chain = New<AuthActionsChain>(New<AuthActionsProcessor>(), dto->Actions);
    // The chain must finish this command later. So the callbacks keep this command alive until then.
    const auto finished = [held = Ref(this)](const Ref<AuthActionsChain>& done) { held->ChainFinished(done); };
    chain->SetOnOk(finished);
    chain->SetOnBreak(finished);
    chain->Next();
    return false;
}

/// Continues the command after the actions that the authentication service has requested. If they have results, such as
/// an answer of the player, sends these results to the service. The service then answers again.
void AuthExtFlow::ChainFinished(const Ref<AuthActionsChain>& chain) {
    if (const auto& fault = chain->Failure()) {
        if (_allowErrorPopup) ShowFault(fault);
        return Fail(fault);
    }
    if (chain->Results().Count() > 0)
        Send(chain->Results());
    else
        Finish(chain->IsBreak());
}

void AuthExtFlow::ShowFault(const Ref<vantrel::FaultDto>& fault) const { ShowServiceFault(Tag(), fault); }

/// Ends the command after the last response of the authentication service. The command fails if the service has refused
/// it. It also fails if the chain of actions has ended early (`isBroken`), for example because the service stopped it.
void AuthExtFlow::Finish(bool isBroken) {
    if (isBroken) {
        constexpr int32_t NoErrorCode = 0;  // the service doesn't give a reason
        const auto fault = New<vantrel::FaultDto>(NoErrorCode);
        OnCancelledByService(fault);  // only some commands open an error popup here
        return Fail(fault);
    }
    if (_answer && _answer->Fail) {
        auto fault = New<vantrel::FaultDto>(_answer->Fail->Code);
        fault->Message = _answer->Fail->Message;
        if (_allowErrorPopup) ShowFault(fault);
        return OnFailure(fault);  // calls OnError() and then Fail()
    }
    OnOk();
    // Now call the callbacks that the caller has set.
    Notifier.OnOk();
    Notifier.OnFinished();
    Notifier.OnOver();
}

void AuthExtFlow::Fail(const Ref<vantrel::FaultDto>& fault) {
    FaultDto = fault;
    OnFailed(fault);
    Notifier.OnError();
    Notifier.OnFinished();
    Notifier.OnOver();
}

}
