#pragma once

#include "model/commands/BaseUserCmd.h"
#include "model/commands/UserRequest.h"
#include "model/commands/UserResponse.h"
#include "net/CmdRecords.h"

namespace vantrel {

/// A command that asks the server for something, but isn't an action of the player. It doesn't wait in the queue of the
/// player's commands, and it changes nothing before the server has answered.
///
/// Override OnOkFull() and OnOkPartial() to use the output. Only one of them is called. It is usually OnOkPartial(),
/// but OnOkFull() if the response also contains the player's complete state. Use `Void` if there is no input or output:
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
