#include "screens/scene/sector/BuildingFreeBoostClickerContext.h"

#include <algorithm>

#include "base/Register.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/BoostCommands.h"
#include "model/economy/ShopWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SceneCommands.h"
#include "model/sector/SectorWrapper.h"

namespace vantrel {

VANTREL_TYPE(BuildingFreeBoostClickerContext, RefreshableContext, "Assets.Mobile.ViewModel.MainScene.Sector.BuildingFreeBoostClickerContext",
    FIELD(FreeBoost), FIELD(BuildDone), FIELD(TriggerHide), METHOD(OnFreeBoostClick))

/// Defences and robots show none.
static bool HasFreeBoost(int32_t typeId) {
    const auto& gates = BuildingTypeId::BuildingIdsGates;
    return typeId != BuildingTypeId::BuildingIdGunTurrets && typeId != BuildingTypeId::BuildingIdMissileTurrets &&
           std::find(gates.begin(), gates.end(), typeId) == gates.end() &&
           (typeId < BuildingTypeId::BuildingIdRobot1 || typeId > BuildingTypeId::BuildingIdRobot1 + 10);
}

static bool IsBoostable(const UserReadGuard& user, const Ref<SceneObject>& building) {
    const auto type = building->Type();
    if (!building->InProgress() || !type || !type->BuildingInfo || type->BuildingInfo->BoostIsNotAllowed) return false;
    if (building->BuildingInfo->Broken && !building->RepairBoostAllowed()) return false;
    if (!building->IsUpgrading() || !building->HasLeftTime()) return false;
    const auto price = user.Shop().GetInstantObjectBoostPrice(building, false);
    return price && price->GoldMoney < 1;
}

void BuildingFreeBoostClickerContext::Set(const UserRef<SceneObject>& building) {
    _building = building;
    MarkAsDirtyAndResubscribe();
}

void BuildingFreeBoostClickerContext::Subscribe(const UserReadGuard& user) {
    const auto& building = _building.Get(user);
    if (!building) return;
    Subscriber.Enable(user.Sector().OnBuildingsRemoved,
                      [id = building->Id](const Ref<SceneObject>& removed) { return removed->Id == id; });
    const auto& constructable = building->ConstructionInfo->Constructable();
    Subscriber.Enable(constructable.OnTypeChanged);
    Subscriber.Enable(constructable.OnLevelChanged);
    Subscriber.Enable(constructable.OnConstructionStarted);
    Subscriber.Enable(constructable.OnConstructionFinished);
}

void BuildingFreeBoostClickerContext::Refresh(const UserReadGuard& user) {
    const auto& building = _building.Get(user);
    if (!building || !HasFreeBoost(building->TypeId)) return;
    RefreshBoost(user, building);
    if (building->InProgress())
        Subscriber.EnableOnNormalized(user);
    else
        Subscriber.DisableOnNormalized();
}

void BuildingFreeBoostClickerContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (const auto& building = _building.Get(user)) RefreshBoost(user, building);
}

void BuildingFreeBoostClickerContext::RefreshBoost(const UserReadGuard& user, const Ref<SceneObject>& building) {
    const bool inProgress = building->InProgress();
    FreeBoost.Set(IsBoostable(user, building));
    BuildDone.Set(!inProgress && building->GraphicsInfo && building->GraphicsInfo->ShowCompleted);
    if (inProgress) TriggerHide.Set(false);
}

template <class TCmd>
void BuildingFreeBoostClickerContext::Run(const Ref<TCmd>& cmd) {
    _isRunning = true;
    const Ref self(this);
    cmd->IfCancelledOrError([self](const auto&) { self->MarkAsDirty(); })
        ->IfFinished([self](const auto&) {
            self->_isRunning = false;
            self->TriggerHide.Set(true);
        })
        ->Execute();
}

void BuildingFreeBoostClickerContext::OnFreeBoostClick() {
    if (_isRunning || _building.IsNull()) return;
    if (FreeBoost)
        Run(New<BuyBuildingBoostCmd>(_building));
    else if (BuildDone)
        Run(New<ResetBuildingCompletedCmd>(_building));
}

}
