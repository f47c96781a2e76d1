#pragma once

#include <optional>

#include "base/Action.h"
#include "base/Enum.h"

namespace vantrel {

class GameCluster;

/// The state of the popup in which the player chooses a server.
class ServerSelectionState : public Object {
public:
    VANTREL_NESTED_ENUM(ViewState, int32_t, NewGame = 0, Countinue = 1, ContinueFromDeeplink = 2)

    ViewState View = ViewState::NewGame;
    /// Called when the player has chosen a server. It must close the popup.
    Action<const Ref<GameCluster>&> OnClusterSelect;
    /// If null, the popup with the login methods opens again.
    Action<> OnCancel;
    std::optional<int32_t> PreferredServerId;
};

}
