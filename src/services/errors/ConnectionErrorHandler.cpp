#include "services/errors/ConnectionErrorHandler.h"

#include "base/text/Format.h"
#include "core/AppModel.h"
#include "net/CmdErrorMessage.h"
#include "net/ConnectionError.h"
#include "net/FaultDto.h"
#include "services/log/LogCommandResult.h"
#include "services/log/LogNetworkErrorCmd.h"
#include "services/log/LogServiceManager.h"
#include "services/text/Localizer.h"
#include "system/SocketException.h"

namespace vantrel {

using enum ErrorDialogResult;

void ConnectionErrorHandler::SetState(ErrorManagerState state) {
    _networkUnreachableButtons = state == ErrorManagerState::Wizard ? Relogin : Retry;
}

bool ConnectionErrorHandler::CanProcess(const FaultDto& fault) const { return IsConnectionError(fault.Exception); }

void ConnectionErrorHandler::Process(const FaultDto& fault, ErrorSource) {
    if (!LogServiceManager::IsEnabled() || !fault.LogResult) return;
    AppModel::LogService().LogStartNetworkUnreachable();
    New<LogNetworkErrorCmd>(fault.LogResult)->Execute();
}

/// Returns the message for a failed connection. If the device is offline, the message only asks the player to check the
/// connection. In other cases, the support may have to help, so the message also contains details about the error.
Ref<CmdErrorMessage> ConnectionErrorHandler::GetMessage(const FaultDto& fault, ErrorSource source) const {
    if (IsNetworkUnreachable(fault.Exception))
        return MakeMessage(ErrorType::Connection, "model-logic-errorManager-networkError", nullptr);

    const auto make = [&](const char* key, const char* captionKey = "model-logic-errorManager-socketError-caption") {
        const auto* socket = FindSocketException(fault.Exception);
        auto message = MakeMessage(ErrorType::Connection, key, captionKey);
        message->ExceptionMessage =
            String::Concat({GetTag(source), GetExceptionMessage(fault),
                            socket ? Format(" Code: {0}", socket->Error()) : String(""), "\n",
                            ErrorManager::GetUserInfo()});
        return message;
    };
    switch (source) {
    case ErrorSource::Bundles:
        return make("model-logic-errorManager-requiredBundlesError",
                    "model-logic-errorManager-errorDuringSingIn-caption");
    case ErrorSource::Auth: return make("model-logic-errorManager-socketErrorDuringAuthentication");
    case ErrorSource::SignIn: return make("model-logic-errorManager-socketErrorDuringSingIn");
    case ErrorSource::AutoRefresh: return make("model-logic-errorManager-socketErrorDuringAutorefresh");
    default: return make("model-logic-errorManager-socketErrorDuringGameCommandExecution");
    }
}

/// Returns the buttons of the error popup after a failed connection. `source` says what the client was doing, for
/// example logging in.
ErrorDialogResult ConnectionErrorHandler::GetButtons(const FaultDto& fault, ErrorSource source,
                                                     bool forceRelogin) const {
    if (forceRelogin) return Relogin;
    // If the device is offline, the popup has only one button. This is normally "Retry". During the tutorials in
    // `WizardManager::WizardsWithForceRelogin`, it is "Relogin".
    if (IsNetworkUnreachable(fault.Exception)) return _networkUnreachableButtons;
    switch (source) {
    case ErrorSource::Bundles: return Retry;
    case ErrorSource::Auth:
    case ErrorSource::SignIn: return LogOut | Retry;
    case ErrorSource::AutoRefresh: return Relogin;
    default: return Relogin | Continue;  // no `Retry`, because the client has undone the player's action
    }
}

bool ConnectionErrorHandler::NeedNativePopup(const FaultDto& fault, ErrorSource) const {
    return IsNetworkUnreachable(fault.Exception);
}

}
