#include "session/refresh/AutoRefreshCmd.h"

#include "base/Exception.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "core/LogManager.h"
#include "model/commands/RequestResponseManager.h"
#include "model/commands/WaitForUser.h"
#include "model/map/TrackedMapManager.h"
#include "model/messages/ChatManager.h"
#include "model/messages/ChatRefresh.h"
#include "model/messages/JournalManager.h"
#include "model/messages/NotificationWrapper.h"
#include "model/messages/ServerNotification.h"
#include "model/player/UserThread.h"
#include "net/ConnectionError.h"
#include "net/HttpFailover.h"
#include "net/HttpFailoverByGameServer.h"
#include "services/errors/ErrorManager.h"
#include "services/log/SendLogsCmd.h"
#include "session/refresh/ServerNotificationsManager.h"

namespace vantrel {

VANTREL_TYPE(AutoRefreshRequestDto, RequestDto,
             FIELD(ChatRefresh, "chat"), FIELD(FailoverStatistics, "failstats"), FIELD(MapRefresh, "map"),
             FIELD(JournalRefresh, "journal"))

VANTREL_TYPE(AutoRefreshResponseDto, ResponseDto,
             FIELD(ChatRefresh, "chat"), FIELD(MapRefresh, "map"), FIELD(JournalRefresh, "journal"))

namespace {

class AutoRefreshResponse : public GameResponseOf<AutoRefreshResponseDto> {
public:
    // True if the server has accepted the request. Then the client doesn't send the small actions in this request
    // again, even if it can't process the response.
    bool IsAccepted = false;

protected:
    void OnJsonOk() override {
        IsAccepted = true;
        JsonResponseOf::OnJsonOk();
    }
    bool IsSecret() const noexcept override { return true; }  // begins with chat messages
};

}

Ref<HttpResponse> AutoRefreshCmd::NewResponse() const { return New<AutoRefreshResponse>(); }

/// Creates the request. It asks for changes in the chat, on the map and in the journal. It also reports connection
/// problems and the player's latest small actions, such as reading a message. If an exception is thrown, the small
/// actions are kept for the next request.
Ref<AutoRefreshRequestDto> AutoRefreshCmd::MakeRequestDto() {
    auto request = New<AutoRefreshRequestDto>();
    request->ChatRefresh = New<ChatRefreshRequest>();
    try {
        AppModel::ServerRequestResponse().InitRequestDto(*request);
        AppModel::Chat().AutorefreshStarting(*request->ChatRefresh);
        request->MapRefresh = AppModel::TrackedMap().AutorefreshStarting();
        request->JournalRefresh = AppModel::Journal().AutorefreshStarting();
        HttpFailoverByGameServer::AutorefreshStarting(request->FailoverStatistics);
    } catch (...) {
        AppModel::ServerRequestResponse().UndoRequestDto(request);
        throw;
    }
    return request;
}

AutoRefreshCmd::AutoRefreshCmd(const Ref<AutoRefreshRequestDto>& request)
    : GameCmd("AutoRefresh", request), _requestDto(request) {
    SetTimeout(AbortTimeoutMs);
    SetFailover(HttpFailover::Disabled());  // don't repeat the request, because the next refresh follows soon
}

/// Applies the changes that the server has sent: the player's state, the chat, notifications, the map and the journal.
void AutoRefreshCmd::OnOk(const Ref<AutoRefreshResponseDto>& output) {
    // Don't update the player's state while one of the player's commands is running (AutoRefreshAllowed() is false).
    // The response to this command will contain the new state.
    AppModel::ServerRequestResponse().ProcessResponseDto(output, AppModel::AutoRefreshAllowed());
    const auto notifications = AppModel::Chat().AutorefreshSucceeded(output->ChatRefresh);
    AppModel::ServerNotifications().ProcessNotifications(notifications);
    AppModel::TrackedMap().AutorefreshSucceeded(_requestDto->MapRefresh, output->MapRefresh);
    AppModel::Journal().AutorefreshSucceeded(output->JournalRefresh);
    const auto user = WaitForUser();
    AppModel::ServerRequestResponse().ConfirmRequestDto(*_requestDto, output);  // the server has accepted the data
    user.Notifications().FlushSideNotifications();  // they were held back until the whole response was applied
}

void AutoRefreshCmd::OnError(const Ref<FaultDto>& faultDto) {
    const auto response = Response();
    const bool isAccepted = response && static_cast<const AutoRefreshResponse&>(*response).IsAccepted;
    if (!isAccepted) AppModel::ServerRequestResponse().UndoRequestDto(_requestDto);
    if (ExplicitlyAborted()) return;
    LogFault();
    HandleError(faultDto, ErrorSource::AutoRefresh, /*handleIfReloginOnly=*/true);
}

/// Creates the command with which `UserThread` regularly asks the server for changes. Its callbacks don't wait for the
/// main thread. After each success, the client's log is also sent to the server.
static Ref<IHttpCmd> Make(Action<> onOk, Action<bool> onError, Action<> onOver) {
    const auto cmd = New<AutoRefreshCmd>();
    cmd->SwitchNotifierToSyncMode()
        ->IfOk([onOk] {
            onOk();
            New<SendLogsCmd>()->Execute();
        })
        ->IfError([onError](const Ref<AutoRefreshCmd>& cmd) { onError(IsConnectionError(cmd->Response()->Exception)); })
        ->IfOver(onOver);
    return cmd;
}
VANTREL_HOOK(MakeAutoRefreshCmd, &Make)

}
