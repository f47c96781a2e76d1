#include "model/map/TeleportCommands.h"

#include "base/Register.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/map/MapPos.h"
#include "model/map/MapStateId.h"
#include "model/map/MapWrapper.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserBmiData.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"

namespace vantrel {

VANTREL_TYPE(TeleportInput, Object,
    FIELD(TargetUserId, "t"),
    FIELD(KnownTargetMapPos, "p"),
    FIELD(IsRandom, "r"))

VANTREL_TYPE(TeleportOutput, Object,
    FIELD(Item, "ub"),
    FIELD(NewMapPos, "n"))

VANTREL_TYPE(TeleportV2Input, Object,
    FIELD(IsRandom, "r"),
    FIELD(TargetPos, "t"))

VANTREL_TYPE(TeleportV2Output, Object,
    FIELD(Item, "i"))

static Ref<TeleportInput> MakeInput(int64_t targetUserId, const Ref<MapPos>& knownTargetMapPos, bool isRandom) {
    const auto input = New<TeleportInput>();
    input->TargetUserId = targetUserId;
    input->KnownTargetMapPos = knownTargetMapPos;
    input->IsRandom = isRandom;
    return input;
}

TeleportCmd::TeleportCmd(int64_t targetUserId, const Ref<MapPos>& knownTargetMapPos)
    : UserEditCmd("Teleport", MakeInput(targetUserId, knownTargetMapPos, /*isRandom=*/false)) {}
TeleportCmd::TeleportCmd(bool isRandom)
    : UserEditCmd("Teleport", MakeInput(/*targetUserId=*/0, /*knownTargetMapPos=*/nullptr, isRandom)) {}

/// Checks if the player can move the base to another place on the map. A move uses up an item. After a move, the player
/// must wait some days before the next one.
void TeleportCmd::Validate(const UserReadGuard& user, const Ref<TeleportInput>& input) {
    const auto& map = user.Map();
    if (map.StateId() != MapStateId::Active)
        throw ClientLogicException(ErrorCode::SectorTeleportation_UserIsAlreadyMovingOrInactive,
                                   "User is already moving or inactive");
    const auto item = input->IsRandom ? BlackMarketItemId::SectorTeleportRandom : BlackMarketItemId::SectorTeleport;
    if (!user.BlackMarket().HasItems(static_cast<int32_t>(item)))
        throw ClientLogicException(ErrorCode::BlackMarket_CannotFindItem, "Teleport item was not found");
    if (map.IsTeleportationDelayed(input->IsRandom))
        throw ClientLogicException(ErrorCode::SectorTeleportation_TeleportationDelayInProgress,
                                   "Teleportation delay period is not over");
}

/// Sets the destination of the base, and returns the undo step.
static UndoStep SetDestination(UserEditGuard& user, const Ref<MapPos>& pos) {
    return Change(user, user.Map().ChangingToMapPos(), pos,
                  [](UserEditGuard& user, const Ref<MapPos>& pos) { user.Map().SetChangingToMapPos(pos); });
}

void TeleportCmd::PreEdit(UserEditGuard& user, const Ref<TeleportInput>& input) {
    AddUndo(Change(user, user.Map().StateId(), MapStateId::ActiveMoving,
                  [](UserEditGuard& user, MapStateId state) { user.Map().SetStateId(state); }));
    AddUndo(SetDestination(user, input->KnownTargetMapPos));
}

void TeleportCmd::Edit(UserEditGuard& user, const Ref<TeleportInput>&, const Ref<TeleportOutput>& output) {
    if (output->Item) user.BlackMarket().RemoveActiveItem(*output->Item);
    // If the base moves to a random place, the client learns the destination only from the server's answer.
    user.Map().SetChangingToMapPos(output->NewMapPos);
}

/// Creates the command that moves the base to this position, or to a random one.
TeleportV2Cmd::TeleportV2Cmd(const Ref<MapPos>& targetPos, bool isRandom)
    : UserEditCmd("SectorTeleportationManagerV2.Teleport", MakeInput<TeleportV2Input>([&](auto& input) {
                      input.IsRandom = isRandom;
                      input.TargetPos = targetPos;
                  })) {}

/// Checks if the player can move the base on the second version of the map. The player chooses the new place, except if
/// the move is random. After a move, the player must wait some days before the next one.
void TeleportV2Cmd::Validate(const UserReadGuard& user, const Ref<TeleportV2Input>& input) {
    if (!Features()->SectorTeleportationV2->Enabled) throw ClientLogicException("Feature disabled");
    if (!input->IsRandom && !input->TargetPos)
        throw ClientLogicException(ErrorCode::SectorTeleportationV2_TargetPositionIsNull,
                                   "Target position is required");
    if (user.Map().IsTeleportationDelayed(input->IsRandom))
        throw ClientLogicException(ErrorCode::SectorTeleportationV2_TeleportationDelayInProgress,
                                   "Teleportation delay period is not over");
    if (user.Map().V2State() != MapV2StateId::Active)
        throw ClientLogicException(ErrorCode::SectorTeleportationV2_UserIsAlreadyMovingOrInactive,
                                   "User is already moving or inactive");
}

/// Marks the base as moving, before the server has answered. The player's outposts, which are buildings on the map,
/// don't move with the base. So HideBuilding() puts them into storage.
void TeleportV2Cmd::PreEdit(UserEditGuard& user, const Ref<TeleportV2Input>& input) {
    AddUndo(Change(user, user.Map().V2State(), MapV2StateId::ActiveMoving,
                  [](UserEditGuard& user, MapV2StateId state) { user.Map().SetV2State(state); }));
    AddUndo(SetDestination(user, input->TargetPos));
    for (const auto& state : user.ExternalBuildings().GetUndoStatesForActiveBuildings()) {
        user.ExternalBuildings().HideBuilding(*state->Building);
        AddUndo([state](UserEditGuard& user) { user.ExternalBuildings().UndoHide(*state); });
    }
}

void TeleportV2Cmd::Edit(UserEditGuard& user, const Ref<TeleportV2Input>&, const Ref<TeleportV2Output>& output) {
    // Validate() doesn't check the item, and the client's time can be a little ahead of the server's. So the item may
    // already have expired here. Remove it nevertheless.
    if (output->Item) user.BlackMarket().RemoveItem(*output->Item);
}

}
