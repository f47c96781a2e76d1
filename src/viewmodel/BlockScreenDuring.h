#pragma once

#include "core/GlobalEvents.h"
#include "net/CmdNotifier.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

/// Blocks taps and shows the waiting animation while a command runs:
/// `BlockScreenDuring(New<AllianceVisitCmd>(id))->Execute()`. Don't use this function for a `UserEditCmd`, but call
/// `BlockUi()` of the command. Such a command may first wait in a queue, and the queue blocks the screen at the right
/// time.
template <class TCmd>
Ref<TCmd> BlockScreenDuring(const Ref<TCmd>& cmd) {
    const auto set = [](UserEditState state) { return [=] { AppViewModel::WaitingView()->SetWaitingView(state); }; };
    return cmd->Follow(CmdEvent::Starting, set(UserEditState::Blocked))
        ->Follow(CmdEvent::Finished, set(UserEditState::Unblocked));
}

}
