/*
 * Clears a building's `ShowCompleted` flag in the client, with the building's id as the input of
 * the command. Validate() rejects an id that isn't in the base, and PreEdit() changes the flag and
 * registers an undo for it.
 */
#include "model/sector/ResetBuildingCompletedCmd.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UndoStep.h"
#include "model/player/UserEditGuard.h"
#include "model/sector/SectorWrapper.h"
#include "net/ClientLogicException.h"

namespace vantrel {

VANTREL_TYPE(ResetBuildingCompletedInput, Object,
    FIELD(BuildingId, "i"))

ResetBuildingCompletedCmd::ResetBuildingCompletedCmd(int64_t buildingId)
    : UserEditCmd("SceneManager.ResetBuildingCompleted",
                  MakeInput<ResetBuildingCompletedInput>([&](auto& input) { input.BuildingId = buildingId; })) {}

// The reference must resolve to a building in the player's current state, because the id is read
// from it at once.
ResetBuildingCompletedCmd::ResetBuildingCompletedCmd(const UserRef<SceneObject>& building)
    : ResetBuildingCompletedCmd(building.Get(AppModel::ReadUser())->Id) {}

void ResetBuildingCompletedCmd::Validate(const UserReadGuard& user, const Ref<ResetBuildingCompletedInput>& input) {
    if (!user.Sector().GetBuilding(input->BuildingId))
        throw ClientLogicException("Building with such id not found.");
}

void ResetBuildingCompletedCmd::PreEdit(UserEditGuard& user, const Ref<ResetBuildingCompletedInput>& input) {
    // Validate() does the same lookup and throws if it finds nothing, so this one relies on a
    // building that exists.
    const auto building = user.Sector().GetBuilding(input->BuildingId);
    AddUndo(Change(*building->GraphicsInfo, &GraphicsObjInfo::ShowCompleted, false));
}

}
