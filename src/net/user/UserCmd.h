#pragma once

#include "net/CmdRecords.h"
#include "net/user/BaseUserCmd.h"
#include "net/user/UserRequest.h"
#include "net/user/UserResponse.h"

namespace vantrel {

/// Hands a command the record of its answer.
template <class TOut, class Base>
class UserCmdOutput : public Base {
protected:
    virtual void OnOkFull(const Held<TOut>& output) {}
    virtual void OnOkPartial(const Held<TOut>& output) {}

private:
    void OnOkFull() final { OnOkFull(this->Response()->Value); }
    void OnOkPartial() final { OnOkPartial(this->Response()->Value); }
};
template <class Base>
class UserCmdOutput<Void, Base> : public Base {};

/// A command about the player's state that isn't an action of his: it waits for no other, and changes nothing before
/// the answer. `Void` stands for a missing input or output:
///
///     class GetRadarLocationsCmd : public UserCmd<GetRadarLocationsCmd, Void, GetRadarLocationsOutput> {
///     public:
///         GetRadarLocationsCmd() : UserCmd("GetRadarLocations") {}
///     protected:
///         void OnOkFull(const Ref<GetRadarLocationsOutput>& output) override { ... }
///     };
template <class Self, class TIn, class TOut>
class UserCmd
    : public CmdInput<TIn, UserRequestOf<TIn>,
                      UserCmdOutput<TOut, GameCmdOf<Self, UserRequestOf<TIn>, UserResponseOf<TOut>, BaseUserCmd>>> {
protected:
    using UserCmd::CmdInput::CmdInput;
};

}
