#pragma once

#include "core/GlobalEvents.h"
#include "net/CmdNotifier.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

/// The command, which covers the screen while it is on its way: `Covering(New<AllianceVisitCmd>(id))->Execute()`. What
/// players do has `BlockUi` for that.
template <class TCmd>
Ref<TCmd> Covering(const Ref<TCmd>& cmd) {
    const auto set = [](UserEditState state) { return [=] { AppViewModel::WaitingView()->SetWaitingView(state); }; };
    return cmd->Follow(CmdEvent::Starting, set(UserEditState::Blocked))
        ->Follow(CmdEvent::Finished, set(UserEditState::Unblocked));
}

}
