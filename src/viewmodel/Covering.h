#pragma once

#include "core/GlobalEvents.h"
#include "net/CmdNotifier.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

/// Makes a command cover the screen while it runs: `Covering(New<AllianceVisitCmd>(id))->Execute()`. Commands that
/// change the player's state use `BlockUi` instead.
template <class TCmd>
Ref<TCmd> Covering(const Ref<TCmd>& cmd) {
    const auto set = [](UserEditState state) { return [=] { AppViewModel::WaitingView()->SetWaitingView(state); }; };
    return cmd->Follow(CmdEvent::Starting, set(UserEditState::Blocked))
        ->Follow(CmdEvent::Finished, set(UserEditState::Unblocked));
}

}
