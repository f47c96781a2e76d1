#pragma once

#include "model/commands/BaseUserCmd.h"
#include "model/commands/UserRequest.h"
#include "model/commands/UserResponse.h"
#include "net/CmdRecords.h"

namespace vantrel {

/// A command about the player's state that isn't an action of the player. It runs independently of other commands, and
/// changes nothing before the server has answered. OnOkFull() is called if the server has also sent the complete state,
/// and otherwise OnOkPartial(). Use `Void` if there is no input or output:
///
///     class GetRadarLocationsCmd : public UserCmd<GetRadarLocationsCmd, Void, MapNotes> {
///     public:
///         GetRadarLocationsCmd() : UserCmd("GetRadarLocations") {}
///     protected:
///         void OnOkFull(const Ref<MapNotes>& found) override { Take(found); }
///         void OnOkPartial(const Ref<MapNotes>& found) override { Take(found); }
///     };
template <class Self, class TIn, class TOut>
class UserCmd
    : public CmdInput<TIn, UserRequestOf<TIn>,
                      RefreshCmdOutput<TOut, GameCmdOf<Self, UserRequestOf<TIn>, UserResponseOf<TOut>, BaseUserCmd>>> {
protected:
    using UserCmd::CmdInput::CmdInput;
};

}
