#include "screens/scene/sector/BuildingFreeBoostClickerContext.h"

#include <algorithm>

#include "base/Register.h"
#include "model/config/BuildingTypeId.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/ResetBuildingCompletedCmd.h"
#include "model/sector/SectorWrapper.h"

namespace vantrel {

VANTREL_TYPE(BuildingFreeBoostClickerContext, RefreshableContext,
    FIELD(Job), FIELD(BuildDone), FIELD(TriggerHide), METHOD(OnDoneClick))

/// Returns false for turrets, gates and robots, because the player can't finish their construction for free.
static bool HasFreeBoost(int32_t typeId) {
    const auto& gates = BuildingTypeId::BuildingIdsGates;
    const bool isTurret =
        typeId == BuildingTypeId::BuildingIdGunTurrets || typeId == BuildingTypeId::BuildingIdMissileTurrets;
    const bool isGate = std::find(gates.begin(), gates.end(), typeId) != gates.end();
    const bool isRobot = typeId >= BuildingTypeId::BuildingIdRobot1 && typeId <= BuildingTypeId::BuildingIdRobot33;
    return !isTurret && !isGate && !isRobot;
}

void BuildingFreeBoostClickerContext::Set(const UserRef<SceneObject>& building) {
    _building = building;
    MarkAsDirtyAndResubscribe();
}

/// Refreshes the bubble when the work on this building starts or ends, or when the building changes.
void BuildingFreeBoostClickerContext::Subscribe(const UserReadGuard& user) {
    const auto& building = _building.Get(user);
    if (!building) return;
    Subscriber.Enable(user.Sector().OnBuildingsRemoved, building);
    const auto& constructible = building->ConstructionInfo->Constructible();
    Subscriber.Enable(constructible.OnTypeChanged);
    Subscriber.Enable(constructible.OnLevelChanged);
    Subscriber.Enable(constructible.OnConstructionStarted);
    Subscriber.Enable(constructible.OnConstructionFinished);
}

/// Updates the bubble above a building. In the last minutes of the work on the building, the player can tap the bubble
/// to finish the work for free. After the work, the bubble shows that the building is ready, until the player taps it.
void BuildingFreeBoostClickerContext::Refresh(const UserReadGuard& user) {
    const auto& building = _building.Get(user);
    if (!building || !HasFreeBoost(building->TypeId)) return;
    const bool isRunning = building->InProgress();
    Job->Set(user, isRunning && building->IsUpgrading() ? BoostState::For(_building) : nullptr);
    BuildDone.Set(!isRunning && building->GraphicsInfo && building->GraphicsInfo->ShowCompleted);
    const bool wasRunning = std::exchange(_isRunning, isRunning);
    // `TriggerHide` starts an effect on the finished building. If the player has finished the work early, there is no
    // message that the building is ready (`BuildDone`), so start the effect now. Otherwise OnDoneClick() starts it. For
    // this, `TriggerHide` must be false before, even if the work began and ended while the base was hidden.
    if (isRunning || wasRunning || BuildDone) TriggerHide.Set(!isRunning && !BuildDone);
}

void BuildingFreeBoostClickerContext::OnDoneClick() {
    if (!BuildDone) return;
    // Report to the server that the player has seen the message. If the server refuses this, the message appears again.
    // Do() returns false if another report is already on its way.
    const auto report = New<ResetBuildingCompletedCmd>(_building)->IfCancelledOrError(
        {this, &BuildingFreeBoostClickerContext::MarkAsDirty});
    if (!Do(report)) return;
    BuildDone.Set(false);   // hides the message without waiting for the server's answer
    TriggerHide.Set(true);  // starts the effect on the finished building
}

}
