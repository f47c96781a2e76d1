#include "services/errors/ErrorManager.h"

#include "base/text/Format.h"
#include "core/LogManager.h"
#include "core/ModelManager.h"
#include "net/CmdErrorMessage.h"
#include "net/FaultDto.h"
#include "net/ServerTimeManager.h"
#include "services/errors/ConnectionErrorHandler.h"
#include "services/settings/SettingsManager.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

static constinit Logger Log("ErrorManager");

VANTREL_MANAGER(Errors, ErrorManager)

ErrorManager::ErrorManager()
    : _handlers{New<ConnectionErrorHandler>(), New<ServerErrorHandler>(), New<SpecificLogicErrorHandler>(),
                New<LogicErrorHandler>(), New<UnknownErrorHandler>()} {}
ErrorManager::~ErrorManager() = default;

ErrorHandler& ErrorManager::HandlerOf(const FaultDto& fault) const {
    size_t i = 0;
    while (!_handlers[i]->CanProcess(fault)) ++i;
    return *_handlers[i];
}

Ref<CmdErrorMessage> ErrorManager::GetMessage(const FaultDto& fault, ErrorSource source) const {
    return HandlerOf(fault).GetMessage(fault, source);
}

ErrorDialogResult ErrorManager::GetButtons(const FaultDto& fault, ErrorSource source, bool forceRelogin,
                                           ErrorDialogResult available, ErrorDialogResult forced) const {
    auto buttons = HandlerOf(fault).GetButtons(fault, source, forceRelogin) | forced;
    // Some callers can't repeat the failed action. Then offer "Continue", which only closes the popup, instead of
    // "Retry".
    if (HasFlag(buttons, ErrorDialogResult::Retry) && !HasFlag(available, ErrorDialogResult::Retry))
        buttons = (buttons & ~ErrorDialogResult::Retry) | ErrorDialogResult::Continue;
    // Any other button that the caller can't process is a mistake in the code. Log it, but still show the button.
    if (const auto notAvailable = buttons & ~available; notAvailable != ErrorDialogResult{})
        Log.ErrorFormat("Not processed buttons detected: {0}. ErrorSource - {1}. ErrorCode - {2}", notAvailable, source,
                        fault.Code);
    return buttons;
}

bool ErrorManager::NeedNativePopup(const FaultDto& fault, ErrorSource source) const {
    return HandlerOf(fault).NeedNativePopup(fault, source);
}

void ErrorManager::Process(const FaultDto& fault, ErrorSource source) { HandlerOf(fault).Process(fault, source); }

void ErrorManager::SetState(ErrorManagerState state) {
    for (const auto& handler : _handlers) handler->SetState(state);
}

void ErrorManager::Clear() {
    for (const auto& handler : _handlers) handler->Clear();
}

String ErrorManager::GetUserInfo() {
    const bool isActive = AppModel::IsActive();
    const DateTime now = isActive ? AppModel::ServerTime().UtcNow() : System::Clock().UtcNow();
    return String::Concat({vantrel::ToString(now, "yyyy-MM-dd HH:mm:ss"),
                           isActive ? " UTC (server)\n" : " UTC (client)\n", AppModel::Settings().ToUserInfoString()});
}

}
