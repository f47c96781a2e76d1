#pragma once

#include <optional>

#include "base/Action.h"
#include "base/Enum.h"

namespace vantrel {

class GameCluster;

/// Asks for one of the worlds.
class ServerSelectionState : public Object {
public:
    VANTREL_NESTED_ENUM(ViewState, int32_t, NewGame = 0, Countinue = 1, ContinueFromDeeplink = 2)

    ViewState View = ViewState::NewGame;
    /// Decides what happens then: the popup doesn't close by itself.
    Action<const Ref<GameCluster>&> OnClusterSelect;
    /// Absent: the ways into the game are shown again.
    Action<> OnCancel;
    std::optional<int32_t> PreferredServerId;
};

}
