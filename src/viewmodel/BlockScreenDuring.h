#pragma once

#include "core/GlobalEvents.h"
#include "net/CmdNotifier.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

/// Blocks taps and shows the waiting animation while a command runs:
/// `BlockScreenDuring(New<AllianceVisitCmd>(id))->Execute()`. If the command is a `UserEditCmd`, call its function
/// `BlockUi()` instead.
template <class TCmd>
Ref<TCmd> BlockScreenDuring(const Ref<TCmd>& cmd) {
    const auto set = [](UserEditState state) { return [=] { AppViewModel::WaitingView()->SetWaitingView(state); }; };
    return cmd->Follow(CmdEvent::Starting, set(UserEditState::Blocked))
        ->Follow(CmdEvent::Finished, set(UserEditState::Unblocked));
}

}
