#pragma once

#include "base/Action.h"
#include "base/String.h"
#include "core/GlobalEvents.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

/// Message boxes and waiting, as the screens of alliances need them.
class AllianceDialogs {
public:
    /// A text by its key.
    static void Tell(const char* key);
    static void Ask(const char* key, Action<> onYes);

    /// The command, which covers the screen while it is on its way.
    template <class TCmd>
    static Ref<TCmd> Covering(const Ref<TCmd>& cmd) {
        return cmd->IfStarting([] { AppViewModel::WaitingView()->SetWaitingView(UserEditState::Blocked); })
            ->IfFinished([] { AppViewModel::WaitingView()->SetWaitingView(UserEditState::Unblocked); });
    }
};

}
