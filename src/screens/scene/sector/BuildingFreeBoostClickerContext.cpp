#include "screens/scene/sector/BuildingFreeBoostClickerContext.h"

#include <algorithm>

#include "base/Register.h"
#include "model/config/BuildingTypeId.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SceneCommands.h"
#include "model/sector/SectorWrapper.h"

namespace vantrel {

VANTREL_TYPE(BuildingFreeBoostClickerContext, RefreshableContext,
    "Assets.Mobile.ViewModel.MainScene.Sector.BuildingFreeBoostClickerContext",
    FIELD(Job), FIELD(BuildDone), FIELD(TriggerHide), METHOD(OnDoneClick))

/// Returns false for defences and robots, which can't be finished for free.
static bool HasFreeBoost(int32_t typeId) {
    const auto& gates = BuildingTypeId::BuildingIdsGates;
    return typeId != BuildingTypeId::BuildingIdGunTurrets && typeId != BuildingTypeId::BuildingIdMissileTurrets &&
           std::find(gates.begin(), gates.end(), typeId) == gates.end() &&
           (typeId < BuildingTypeId::BuildingIdRobot1 || typeId > BuildingTypeId::BuildingIdRobot1 + 10);
}

void BuildingFreeBoostClickerContext::Set(const UserRef<SceneObject>& building) {
    _building = building;
    MarkAsDirtyAndResubscribe();
}

void BuildingFreeBoostClickerContext::Subscribe(const UserReadGuard& user) {
    const auto& building = _building.Get(user);
    if (!building) return;
    Subscriber.Enable(user.Sector().OnBuildingsRemoved, building);
    const auto& constructable = building->ConstructionInfo->Constructable();
    Subscriber.Enable(constructable.OnTypeChanged);
    Subscriber.Enable(constructable.OnLevelChanged);
    Subscriber.Enable(constructable.OnConstructionStarted);
    Subscriber.Enable(constructable.OnConstructionFinished);
}

/// Offers to finish an upgrade for free, and shows when it is done.
void BuildingFreeBoostClickerContext::Refresh(const UserReadGuard& user) {
    const auto& building = _building.Get(user);
    if (!building || !HasFreeBoost(building->TypeId)) return;
    const bool isRunning = building->InProgress();
    Job->Set(user, isRunning && building->IsUpgrading() ? BoostState::For(_building) : nullptr);
    BuildDone.Set(!isRunning && building->GraphicsInfo && building->GraphicsInfo->ShowCompleted);
    const bool wasRunning = std::exchange(_isRunning, isRunning);
    if (isRunning || wasRunning) TriggerHide.Set(!isRunning && !BuildDone);
}

void BuildingFreeBoostClickerContext::OnDoneClick() {
    // Hide the sign at once, without waiting for the server's answer.
    if (!BuildDone || !Do(New<ResetBuildingCompletedCmd>(_building))) return;
    BuildDone.Set(false);
    TriggerHide.Set(true);
}

}
