#include "screens/scene/sector/SectorBuildingClickerContext.h"

#include <cmath>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/ConstructionCommands.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserEditGuard.h"
#include "model/sector/SectorWrapper.h"
#include "services/text/FormatHelper.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/WaitingViewManager.h"

namespace vantrel {

VANTREL_TYPE(SectorBuildingClickerContext, SectorBuildingUpgradableContext,
    FIELD(ClickerTextValue), FIELD(ClickerAnimationTrigger), FIELD(StoresFullTrigger), FIELD(ClickerVisibility),
    FIELD(ClickerIconIndex), FIELD(ClickerLoadProgress), METHOD(OnClickClicker))

/// Returns what a tap on the bubble above this building does, or `None` if the building has no bubble.
static ClickerType ClickerOf(const SceneObject& building) {
    switch (building.TypeId) {
    case BuildingTypeId::BuildingIdUraniumMine:
    case BuildingTypeId::BuildingIdUraniumPreparationFactory: return ClickerType::ResourceUranium;
    case BuildingTypeId::BuildingIdTitaniteShaft:
    case BuildingTypeId::BuildingIdMetallurgicalComplex: return ClickerType::ResourceTitanite;
    case BuildingTypeId::BuildingIdGunTurrets:
    case BuildingTypeId::BuildingIdMissileTurrets:
    case BuildingTypeId::BuildingIdExtractorRig:
    case BuildingTypeId::FutureGunTurrets: return ClickerType::RepairTurret;
    case BuildingTypeId::FuturePlasmaMine: return ClickerType::ResourcePlasma;
    default: break;
    }
    const auto type = building.Type();
    return type && type->BuildingInfo && type->BuildingInfo->CanBeBroken ? ClickerType::RepairRobot : ClickerType::None;
}

int32_t SectorBuildingClickerContext::CollectedType() const noexcept {
    switch (_type) {
    case ClickerType::ResourceTitanite: return BuildingTypeId::BuildingIdTitaniteShaft;
    case ClickerType::ResourceUranium: return BuildingTypeId::BuildingIdUraniumMine;
    default: return 0;
    }
}

/// Returns the mines of this type from which the player can collect resources now.
static List<Ref<SceneObject>> FindCollectableMines(const UserReadGuard& user, int32_t typeId) {
    return user.Sector().Buildings().Where([&](const auto& building) {
        return building->TypeId == typeId && user.Sector().CanClickResourceBuilding(*building);
    });
}

/// Shows the bubble if the player can collect resources, or if this building is broken. Mines have no bubbles of their
/// own. The factory that processes their resource has one bubble for all of them.
void SectorBuildingClickerContext::UpdateDetails(const UserReadGuard& user, const Ref<SceneObject>& building) {
    SectorBuildingUpgradableContext::UpdateDetails(user, building);
    IsBroken.Set(building->BuildingInfo && building->BuildingInfo->Broken);
    ClickerAnimationTrigger.Set(false);
    _type = ClickerOf(*building);
    if (const int32_t mineType = CollectedType()) {
        ClickerVisibility.Set(FindCollectableMines(user, mineType).Count() > 0);
        RefreshStorageProgress(user);
        Subscriber.EnableOnNormalized(user);  // the mines continue to produce
    } else {
        const bool isRepairable = _type == ClickerType::RepairTurret || _type == ClickerType::RepairRobot;
        ClickerVisibility.Set(isRepairable && IsBroken && !building->InProgress());
    }
    ClickerIconIndex.Set(_type);
}

/// Shows how full all mines for this factory are together. Each mine stores its products until the player collects
/// them.
void SectorBuildingClickerContext::RefreshStorageProgress(const UserReadGuard& user) {
    double stored = 0, limit = 0;
    for (const auto& mine : user.Sector().Buildings()) {
        if (mine->TypeId != CollectedType() || !mine->BuildingInfo || !mine->BuildingInfo->LocalStorage) continue;
        const auto level = mine->GetBuildingLevelInfo();
        if (!level || !level->LocalStorageLimit) continue;
        stored += mine->BuildingInfo->LocalStorage->GetAny();
        limit += level->LocalStorageLimit->GetAny();
    }
    ClickerLoadProgress.Set(limit > 0 ? static_cast<float>(stored / limit) : 0);
}

void SectorBuildingClickerContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (InProgress) SectorBuildingUpgradableContext::RefreshOnNormalized(user);
    if (const int32_t mineType = CollectedType()) {
        ClickerVisibility.Set(FindCollectableMines(user, mineType).Count() > 0);
        RefreshStorageProgress(user);
    }
}

/// Returns the position of the building's picture relative to its slot. Broken buildings have another picture with
/// another position.
SectorSlotPos SectorBuildingClickerContext::GetBuildingOffset(const SceneObject& building) const {
    if (!building.BuildingInfo || !building.BuildingInfo->Broken)
        return SectorBuildingUpgradableContext::GetBuildingOffset(building);
    const auto type = building.Type();
    const auto graphics = type && type->GraphicsInfo ? type->GraphicsInfo->GetLevelInfo(building.Level()) : nullptr;
    if (!graphics) return {};
    return {graphics->BrokenOffsetX.value_or(0), graphics->BrokenOffsetY.value_or(0)};
}

void SectorBuildingClickerContext::OnClickClicker() {
    if (CollectedType())
        AppViewModel::WaitingView()->DoClickerAction([self = Ref(this)] { self->CollectResources(); });
    else if (_type == ClickerType::RepairTurret || _type == ClickerType::RepairRobot)
        RepairBuilding();
}

/// Moves the resources from the mines to the player's storage and shows the collected amount. If this storage is full,
/// shows a message instead.
void SectorBuildingClickerContext::CollectResources() {
    auto user = AppModel::EditUser();
    double total = 0;
    bool hasMines = false;
    for (const auto& mine : FindCollectableMines(user, CollectedType())) {
        hasMines = true;
        if (const auto collected = user.Sector().TryClickResourceBuilding(mine)) total += collected->GetAny();
    }
    if (!hasMines) return;
    // An animation starts when its trigger changes from false to true.
    ClickerAnimationTrigger.Set(false);
    StoresFullTrigger.Set(false);
    // All collectable mines contain resources. If nothing was collected, the player's storage has no room for them.
    const bool isPlayerStorageFull = total < 1;
    if (isPlayerStorageFull) {
        StoresFullTrigger.Set(true);
        return;
    }
    ClickerTextValue.SetFormat("+{0}", FormatHelper::Amount(std::floor(total)));
    ClickerVisibility.Set(false);
    ClickerAnimationTrigger.Set(true);
}

/// Starts the repair of this building. Hides the bubble at once, without waiting for the server. If the server refuses
/// the repair, the bubble appears again.
void SectorBuildingClickerContext::RepairBuilding() {
    if (BuildingRef().IsNull()) return;
    ClickerAnimationTrigger.Set(false);
    ClickerVisibility.Set(false);
    ClickerAnimationTrigger.Set(true);  // the animation starts when this changes from false to true
    New<RepairBuildingCmd>(BuildingRef())
        ->IfCancelledOrError([self = Ref(this)](const auto&) { self->MarkAsDirty(); })
        ->Execute();
}

}
