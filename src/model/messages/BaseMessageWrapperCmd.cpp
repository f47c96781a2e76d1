#include "model/messages/BaseMessageWrapperCmd.h"

#include "core/AppModel.h"
#include "model/map/GetNotesCmd.h"
#include "model/messages/MessageWrapper.h"
#include "model/player/UserReadGuard.h"

namespace vantrel {

/// Requests the mail that the client doesn't have yet. All requests are sent at the same time. The command ends when
/// the last one has its answer.
void BaseMessageWrapperCmd::Execute() {
    Notifier.OnStarting();
    FaultDto = nullptr;
    _isAnyFetched = false;
    _requests = List<Action<>>::New();
    CreateCommands(AppModel::ReadUser().Messages().Repository());  // fills `_requests`
    if (_requests.Count() == 0) return Finish();

    Notifier.OnRequestStart();
    // Each request holds a reference to this command. If the command also kept its requests, they would never be
    // deleted.
    const auto requests = _requests;
    _requests = nullptr;
    _activeRequests = requests.Count();
    for (const auto& sendRequest : requests) sendRequest();
}

/// Called after the answer to one of the requests. `fault` is null if the request was successful. After the last
/// answer, loads the public data (notes) of the players in the new messages, and then ends the command.
void BaseMessageWrapperCmd::OnFetched(const Ref<vantrel::FaultDto>& fault) {
    if (fault) {
        const std::lock_guard lock(_faultMutex);
        FaultDto = fault;
    } else {
        _isAnyFetched = true;
    }
    const bool isLastAnswer = --_activeRequests == 0;
    if (!isLastAnswer) return;
    const bool isLoadingNotes = _isAnyFetched && TryGetNotes();
    if (!isLoadingNotes) Finish();
}

/// Loads the public data of those players in the mail whose data the client doesn't have yet, and then ends the
/// command. Returns false and does nothing if no data is missing.
bool BaseMessageWrapperCmd::TryGetNotes() {
    const auto cmd = GetNotesCmd::ForUnknown(AppModel::ReadUser());
    if (cmd) Await(cmd, [this](const auto&) { Finish(); });
    return static_cast<bool>(cmd);
}

}
