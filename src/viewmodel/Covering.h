#pragma once

#include "core/GlobalEvents.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

/// The command, which covers the screen while it is on its way: `Covering(New<AllianceVisitCmd>(id))->Execute()`. What
/// players do has `BlockUi` for that.
template <class TCmd>
Ref<TCmd> Covering(const Ref<TCmd>& cmd) {
    return cmd->IfStarting([] { AppViewModel::WaitingView()->SetWaitingView(UserEditState::Blocked); })->IfFinished([] {
        AppViewModel::WaitingView()->SetWaitingView(UserEditState::Unblocked);
    });
}

}
