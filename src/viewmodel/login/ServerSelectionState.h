#pragma once

#include <optional>

#include "base/Action.h"
#include "base/Enum.h"
#include "viewmodel/ScreenTypes.h"
#include "viewmodel/ToOpen.h"

namespace vantrel {

class GameCluster;

/// The options for the popup in which the player chooses a server, which is also called cluster or game world.
class ServerSelectionState : public StateFor<PopupType::ServerSelectionPopup> {
public:
    VANTREL_NESTED_ENUM(ViewState, int32_t, NewGame = 0, Continue = 1, ContinueFromDeeplink = 2)

    ViewState View = ViewState::NewGame;
    /// Called when the player has chosen a server. The popup doesn't close itself, so this callback must close it.
    Action<const Ref<GameCluster>&> OnClusterSelect;
    /// Called when the player cancels the choice. If null, the login popup opens instead.
    Action<> OnCancel;
    std::optional<int32_t> PreferredServerId;
};

}
