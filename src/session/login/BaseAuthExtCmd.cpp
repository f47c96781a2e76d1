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

bool AuthExtFlow::ProcessResponse(const Ref<AuthResponseDto>& dto) {
    if (dto->Actions.IsNullOrEmpty()) return true;
    const auto chain = New<AuthActionsChain>(New<AuthActionsProcessor>(), dto->Actions);
    // The chain holds this command until the chain is finished.
    const auto finished = [held = Ref(this)](const Ref<AuthActionsChain>& done) { held->ChainFinished(done); };
    chain->SetOnOk(finished);
    chain->SetOnBreak(finished);
    chain->Next();
    return false;
}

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

void AuthExtFlow::Finish(bool isBroken) {
    if (isBroken) {
        const auto fault = New<vantrel::FaultDto>(0);
        OnTakenBack(fault);
        return Fail(fault);
    }
    if (_answer && _answer->Fail) {
        auto fault = New<vantrel::FaultDto>(_answer->Fail->Code);
        fault->Message = _answer->Fail->Message;
        if (_allowErrorPopup) ShowFault(fault);
        return OnFailure(fault);
    }
    OnOk();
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
