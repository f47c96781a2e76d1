#include "model/messages/BaseMessageWrapperCmd.h"

#include "core/AppModel.h"
#include "model/map/GetNotesCmd.h"
#include "model/messages/MessageWrapper.h"
#include "model/player/UserReadGuard.h"

namespace vantrel {

/// Sends all requests that are needed, at the same time. The command is over when the last one has its answer.
void BaseMessageWrapperCmd::Execute() {
    Notifier.OnStarting();
    FaultDto = nullptr;
    _isAnyFetched = false;
    _requests = List<Action<>>::New();
    CreateCommands(AppModel::ReadUserOrUseCurrent().Messages().Repository());
    if (_requests.Count() == 0) return Finish();

    Notifier.OnRequestStart();
    const auto requests = _requests;
    _requests = nullptr;
    _activeRequests = requests.Count();
    for (const auto& sendRequest : requests) sendRequest();
}

/// Handles an answer. `fault` is null if the request was successful. After the last answer, loads the names of the
/// players in the new messages.
void BaseMessageWrapperCmd::OnFetched(const Ref<vantrel::FaultDto>& fault) {
    if (fault) {
        const std::lock_guard lock(_faultMutex);
        FaultDto = fault;
    } else {
        _isAnyFetched = true;
    }
    if (--_activeRequests != 0) return;
    if (!_isAnyFetched || !TryGetNotes()) Finish();
}

bool BaseMessageWrapperCmd::TryGetNotes() {
    const auto cmd = GetNotesCmd::ForUnknown(AppModel::ReadUserOrUseCurrent());
    if (cmd) Await(cmd, [this](const auto&) { Finish(); });
    return static_cast<bool>(cmd);
}

}
