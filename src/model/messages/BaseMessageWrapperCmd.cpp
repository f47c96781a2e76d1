#include "model/messages/BaseMessageWrapperCmd.h"

#include "core/AppModel.h"
#include "model/map/GetNotesCmd.h"
#include "model/messages/MessageWrapper.h"
#include "model/player/UserReadGuard.h"

namespace vantrel {

void BaseMessageWrapperCmd::Execute() {
    Notifier.OnStarting();
    FaultDto = nullptr;
    _isAnyFetched = false;
    _commands = List<Ref<ICmd>>::New();
    CreateCommands(AppModel::ReadUserOrUseCurrent().Messages().Repository());
    if (_commands.Count() == 0) return Finish();

    Notifier.OnRequestStart();
    const auto commands = std::exchange(_commands, nullptr);
    _activeCommands = commands.Count();
    for (const auto& cmd : commands) cmd->Execute();
}

void BaseMessageWrapperCmd::AddFault(const Ref<vantrel::FaultDto>& fault) {
    const std::lock_guard lock(_faultMutex);
    FaultDto = fault;
}

void BaseMessageWrapperCmd::OnFetched() {
    if (--_activeCommands != 0) return;
    if (!_isAnyFetched || !TryGetNotes()) Finish();
}

bool BaseMessageWrapperCmd::TryGetNotes() {
    const auto cmd = GetNotesCmd::ForUnknown(AppModel::ReadUserOrUseCurrent());
    if (cmd) Await(cmd, [this](const auto&) { Finish(); });
    return static_cast<bool>(cmd);
}

}
