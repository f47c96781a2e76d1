#pragma once

#include "net/CmdRecords.h"
#include "services/game/BaseGameCmd.h"
#include "services/game/GameRequest.h"
#include "services/game/GameResponse.h"

namespace vantrel {

/// A command to the game server. Unlike the responses to `UserCmd` and `UserEditCmd`, its response doesn't update the
/// player's state in the client. Use `Void` if there is no input or output:
///
///     class AllianceGetNotesCmd : public GameCmd<AllianceGetNotesCmd, List<int64_t>, List<Ref<AllianceNote>>> {
///     public:
///         explicit AllianceGetNotesCmd(const List<int64_t>& ids) : GameCmd("GetAllianceNotes", ids) {}
///     protected:
///         void OnOk(const List<Ref<AllianceNote>>& notes) override { ... }
///     };
template <class Self, class TIn, class TOut>
class GameCmd
    : public CmdRecords<TIn, TOut, GameRequestOf<TIn>, GameCmdOf<Self, GameRequestOf<TIn>, GameResponseOf<TOut>>> {
protected:
    using GameCmd::CmdRecords::CmdRecords;
};
}
