#include "services/game/BaseGameCmd.h"

#include "core/AppModel.h"
#include "core/GlobalEvents.h"
#include "core/LogManager.h"
#include "core/StaticEvent.h"
#include "net/ClientLogicException.h"
#include "net/CmdErrorMessage.h"
#include "net/ConnectionError.h"
#include "net/ErrorCode.h"
#include "net/HttpFailover.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/LoginParams.h"
#include "services/errors/ErrorManager.h"
#include "services/game/EventAnalytics.h"
#include "services/game/GameCmdCoordinator.h"
#include "services/game/GameRequest.h"
#include "services/game/GameResponse.h"
#include "services/game/GameServerConnectionStatus.h"
#include "services/log/LogServiceManager.h"
#include "services/settings/GameCluster.h"

namespace vantrel {

static constinit Logger Log("BaseGameCmd");

BaseGameCmd::BaseGameCmd() : _session(GameCmdCoordinator::Session()) { SetFailover(HttpFailover::ByGameServer()); }

Ref<GameRequest> BaseGameCmd::Request() const noexcept {
    return static_cast<GameRequest*>(HttpCmd::Request().Get());
}
Ref<GameResponse> BaseGameCmd::Response() const noexcept {
    return static_cast<GameResponse*>(HttpCmd::Response().Get());
}

void BaseGameCmd::Execute() {
    if (_isExecuted.exchange(true)) throw InvalidOperationException("Cannot execute because execution is in progress");
    const Ref held(this);
    if (!GameCmdCoordinator::TryAddCommand(*this)) {
        Log.WarnFormat("Command not executed. [Command: {0}]", Tag());
        OnOver();
        return;
    }
    try {
        NotifyingCmd::Execute();
    } catch (...) {
        GameCmdCoordinator::RemoveCommand(*this);
        throw;
    }
    // If the session has ended just before the request was sent, AbortCommands() couldn't abort the request yet. So
    // abort it here.
    if (!IsCurrentSession()) Abort();
}

bool BaseGameCmd::IsCurrentSession() const { return GameCmdCoordinator::IsCurrentSession(*this); }

void BaseGameCmd::SetAddress(const String& address) { Request()->SetAddress(address); }
void BaseGameCmd::SetCluster(const GameCluster& cluster) { SetAddress(cluster.SegmentAddresses.First()); }
void BaseGameCmd::SetCluster(int32_t clusterId) {
    const auto clusters = AppModel::Auth().GetClusters();
    const int32_t index = clusters ? clusters.FindIndex([&](const auto& known) { return known->Id == clusterId; }) : -1;
    if (index < 0) throw InvalidOperationException("Clusters not found");
    SetCluster(*clusters[index]);
}

bool BaseGameCmd::OnHttpStarting() {
    if (const auto logEvent = FindHook<EventAnalytics>()) logEvent(*this);
    return NotifyingCmd::OnHttpStarting();
}

void BaseGameCmd::OnHttpOk(bool fromCommandCache) {
    // Every response proves that the network works. So report this to the client's log even if the player's session has
    // ended and the response is ignored.
    AppModel::LogService().LogEndNetworkUnreachable();
    if (!IsCurrentSession()) return;
    GameServerConnectionStatus::OnHttpOk();
    GameServerConnectionStatus::SetLost(false);
    NotifyingCmd::OnHttpOk(fromCommandCache);
}

void BaseGameCmd::OnHttpError(const ExceptionRef& e) {
    if (!IsCurrentSession()) return;
    if (!e.As<ClientLogicException>() && !ExplicitlyAborted()) {
        GameServerConnectionStatus::OnHttpError();
        GameServerConnectionStatus::SetLost(IsConnectionError(e));
    }
    NotifyingCmd::OnHttpError(e);
}

void BaseGameCmd::OnHttpFinished() {
    if (IsCurrentSession()) NotifyingCmd::OnHttpFinished();
    GameCmdCoordinator::RemoveCommand(*this);
}

bool BaseGameCmd::InitJsonOnOk() { return Response()->InitJsonOnOk(Request()); }
void BaseGameCmd::InitJsonOnError(const ExceptionRef& e) { Response()->InitJsonOnError(Request(), Actions(), e); }
void BaseGameCmd::OnError() {
    const auto fault = Response()->FaultDto;
    if (!_ignoreSession) {
        if (fault->ErrorCode() == ErrorCode::AnotherUserSessionIsActive) GameCmdCoordinator::SetReplaced();
        if (fault->ErrorCode() == ErrorCode::GameServerNetworkErrorWithRestart) GameCmdCoordinator::SetOutdated();
    }
    OnError(fault);
}

void BaseGameCmd::LogFault() const {
    Log.WarnFormat("{0}: ERROR, FaultDto - {1}\n{2}/{3}", Tag(), Response()->FaultDto,
                   GameServerConnectionStatus::ErrorsInARow(), GameServerConnectionStatus::MaxErrorsInRow);
}

void BaseGameCmd::OnError(const Ref<FaultDto>& faultDto) {
    LogFault();
    HandleError(faultDto, ErrorSource::GameCommand, /*handleIfReloginOnly=*/false);
}

/// Carries out the player's selection in the error popup. After "Relogin", the client logs in to the same account if
/// `silentRelogin` is true. Otherwise the login screen first asks the player which account to use.
static void ProcessResult(ErrorDialogResult result, bool silentRelogin) {
    const auto restart = [](AuthOption option) {
        StaticEvent::DispatchEnqueue(GlobalEventRestartRequest{LoginParams::With(option)});
    };
    switch (result) {
    case ErrorDialogResult::Support: return StaticEvent::DispatchEnqueue(GlobalEventNeedSupport{});
    case ErrorDialogResult::LogOut: return restart(AuthOption::InteractionRequired);
    case ErrorDialogResult::Relogin:
        return restart(silentRelogin ? AuthOption::Default : AuthOption::InteractionRequired);
    // "Continue" only closes the popup. `Retry` comes from the popup with new terms of use. The client has undone the
    // refused action, so it can't simply send the command again.
    default: return;
    }
}

/// The automatic refresh passes true for `handleIfReloginOnly`. After other errors, it is repeated without a popup.
void BaseGameCmd::HandleError(const Ref<FaultDto>& faultDto, ErrorSource source, bool handleIfReloginOnly) {
    auto& errors = AppModel::Errors();
    errors.Process(*faultDto, source);  // after a failed connection, checks the state of the network
    if (!_errorPopupEnabled) return;

    // `isReplaced` is true if the player has logged in on another device. A new login here would end the session of
    // that device, so the login screen must ask the player first. `isUpdated` is true if the content of the game has
    // changed, so the client must load it again. The automatic refresh ignores both errors, so the popup opens only
    // after the player's next action.
    const bool isRefresh = source == ErrorSource::AutoRefresh;
    const bool isReplaced = !isRefresh && faultDto->ErrorCode() == ErrorCode::AnotherUserSessionIsActive;
    const bool isUpdated = !isRefresh && faultDto->ErrorCode() == ErrorCode::GameServerNetworkErrorWithRestart;
    const bool forceRelogin = isReplaced || isUpdated || GameServerConnectionStatus::IsReloginRequired();
    // The automatic refresh doesn't repeat what the player has already read. The player's next action offers the new
    // login again.
    const bool isConnectionLost = IsConnectionError(faultDto->Exception);
    const bool isKnown = isConnectionLost && GameServerConnectionStatus::IsLossReported();
    if (handleIfReloginOnly && (!forceRelogin || isKnown)) return;
    if (isConnectionLost) GameServerConnectionStatus::SetLossReported();

    constexpr auto Available = ErrorDialogResult::Continue | ErrorDialogResult::Relogin | ErrorDialogResult::LogOut |
                               ErrorDialogResult::Support;
    GlobalEventGameCmdError error;
    error.Command = this;
    error.Message = errors.GetMessage(*faultDto, source);
    error.Buttons = errors.GetButtons(*faultDto, source, forceRelogin, Available);
    error.NativePopup = errors.NeedNativePopup(*faultDto, source);
    error.ResultProcessingAction = [isReplaced](ErrorDialogResult result) { ProcessResult(result, !isReplaced); };
    StaticEvent::DispatchEnqueue(error);
}

String GlobalEventGameCmdError::Tag() const { return Command ? Command->Tag() : nullptr; }
Ref<FaultDto> GlobalEventGameCmdError::FaultDto() const {
    return Command && Command->Response() ? Command->Response()->FaultDto : nullptr;
}

}
