#include "model/commands/BaseUserCmd.h"

#include "base/Exception.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/commands/RequestResponseManager.h"
#include "model/commands/ResponseStep.h"
#include "model/commands/UserRequest.h"
#include "model/commands/UserResponse.h"
#include "model/commands/WaitForUser.h"
#include "model/player/Normalizer.h"
#include "net/ClientLogicException.h"

namespace vantrel {

static constinit Logger Log("BaseUserCmd");

Ref<UserResponse> BaseUserCmd::Response() const noexcept {
    return static_cast<UserResponse*>(HttpCmd::Response().Get());
}

/// Reads the server's response and applies it to the player's state. If this fails although the server has accepted the
/// command, the next request asks for the complete state.
void BaseUserCmd::OnHttpOk(bool fromCommandCache) {
    try {
        BaseGameCmd::OnHttpOk(fromCommandCache);
    } catch (...) {
        // Don't pass the exception on if the server has accepted the command. The caller could mistake it for a
        // connection error and send the command again.
        if (!Response()->IsAccepted) throw;
        if (!IsCurrentSession()) return;
        const auto e = ExceptionRef::Current();
        // The server can accept a request whose result is still an error for the player. For example, the response can
        // say that a gift code is wrong. Then the command throws a `ClientLogicException`, so that the player sees the
        // error. The player's state is correct in this case, so don't request it again.
        const bool isRefusal = _isResponseRead && e.As<ClientLogicException>();
        if (!isRefusal) {
            Log.ErrorFormat(e, "{0}: accepted by the server, but not taken in", Tag());
            AppModel::ServerRequestResponse().SetFullRefresh();
        }
        NotifyingCmd::OnHttpError(e);
    }
}

/// Lets the command apply its result to the player's state. Then advances the state to the server's time, which
/// finishes constructions, marches and other work.
void BaseUserCmd::OnOk() {
    _isResponseRead = true;
    if (Response()->FullUserRefresh)
        OnOkFull();
    else
        OnOkPartial();
    auto user = WaitForUser();
    // The request has also reported small actions of the player, such as reading a message. The server has accepted
    // them now, so they needn't be reported again.
    if (const auto& sentDto = static_cast<const UserRequest&>(*Request()).Dto)
        AppModel::ServerRequestResponse().ConfirmRequestDto(*sentDto, Response()->Dto);
    try {
        // Notifications were held back until the whole response was applied. Now they can be shown.
        RequestResponseManager::Run(ResponseStepId::SideNotifications, user, Response()->Dto);
    } catch (...) {
        Log.Error("SideNotifications", ExceptionRef::Current());
    }
    Normalize(user);
}

/// If the normalization fails, the next request asks the server for the complete state.
void BaseUserCmd::Normalize(UserEditGuard& user) {
    try {
        Normalizer::Normalize(user);
    } catch (...) {
        Log.Error("Normalize", ExceptionRef::Current());
        AppModel::ServerRequestResponse().SetFullRefresh();
    }
}

}
