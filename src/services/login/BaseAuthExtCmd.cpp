/*
 * Runs an authentication that may need several requests. Execute() sends the first one without
 * results. If the answer asks for actions, a chain performs them and ChainFinished() sends their
 * results as the next request. This repeats until an answer needs no actions or something fails,
 * and the flow then ends in Finish() or Fail().
 */
#include "services/login/BaseAuthExtCmd.h"

#include "core/AppModel.h"
#include "services/login/AuthActionsChain.h"
#include "services/login/AuthManager.h"

namespace vantrel {

void InitAuthRequest(AuthRequestDto& dto, const List<Ref<DeviceAuthActionResult>>& results) {
    AppModel::Auth().InitRequestDto(dto, results);
}

void AuthExtFlow::Execute() {
    // Keeps the command alive until this method returns, even if a listener drops its reference.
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

// Returns true if the answer needs no actions, so the caller must finish the flow. After false,
// the chain continues it.
bool AuthExtFlow::ProcessResponse(const Ref<AuthResponseDto>& dto) {
    const auto chain = AppModel::Auth().ProcessResponseDto(*dto);
    if (!chain) return true;
    // The chain holds this command until it is done, and drops it then.
    const auto finished = [held = Ref(this)](const Ref<AuthActionsChain>& done) { held->ChainFinished(done); };
    // Both callbacks must be set before Next(), or a chain that ends during that call would go
    // unnoticed.
    chain->SetOnOk(finished);
    chain->SetOnBreak(finished);
    chain->Next();
    return false;
}

void AuthExtFlow::ChainFinished(const Ref<AuthActionsChain>& chain) {
    if (chain->Failure()) return Fail(New<vantrel::FaultDto>(chain->Failure()));
    // Results take precedence over a break: a broken chain that has results still sends them.
    if (chain->Results().Count() > 0)
        Send(chain->Results());
    else
        Finish(chain->IsBreak());
}

void AuthExtFlow::Finish(bool isBroken) {
    if (isBroken) return Fail(New<vantrel::FaultDto>(0));
    if (_answer && _answer->Fail) {
        auto fault = New<vantrel::FaultDto>(_answer->Fail->Code);
        fault->Message = _answer->Fail->Message;
        return OnFailure(fault);
    }
    OnOk();
    Notifier.OnOk();
    Notifier.OnFinished();
    Notifier.OnOver();
}

void AuthExtFlow::Fail(const Ref<vantrel::FaultDto>& fault) {
    // Set before the notifications, so that listeners can already read the fault.
    FaultDto = fault;
    Notifier.OnError();
    Notifier.OnFinished();
    Notifier.OnOver();
}

}
