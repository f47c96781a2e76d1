#include "screens/scene/sector/SectorBuildingContext.h"

#include "base/Register.h"
#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/StaticSlotData.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "screens/scene/sector/SectorBuildingClickerContext.h"
#include "screens/scene/sector/SectorBuildingSpecialClickerContext.h"

namespace vantrel {

VANTREL_TYPE(SectorBuildingContext, RefreshableContext, FIELD(Context), FIELD(IsNear))

using Type = SectorBuildingContextType;

static bool IsRobot(int32_t typeId) {
    return typeId >= BuildingTypeId::BuildingIdRobot1 && typeId <= BuildingTypeId::BuildingIdRobot23;
}

/// Returns the type of context for a building on an ordinary slot of the future city. Most buildings in the base use
/// this function, too. `WithClicker` adds a bubble for repairs or resources, `WithSpecialClicker` adds a bubble for
/// another purpose, and `Upgradable` has no bubble.
static Type TypeOnAnyStandardSlot(int32_t typeId) {
    switch (typeId) {
    case BuildingTypeId::BuildingIdResearchCenter:
    case BuildingTypeId::BuildingIdIndustrialRadar:
    case BuildingTypeId::BuildingIdSkillPointCenter:
    case BuildingTypeId::BuildingIdBioreactor:
    case BuildingTypeId::BuildingIdDefenseCenter:
    case BuildingTypeId::BuildingLightBarracksBooster:
    case BuildingTypeId::BuildingHeavyBarracksBooster:
    case BuildingTypeId::BuildingTankDepotBooster:
    case BuildingTypeId::BuildingLightAirfieldBooster:
    case BuildingTypeId::BuildingIdLogisticsCenter:
    case BuildingTypeId::FutureBarracks: return Type::WithSpecialClicker;
    case BuildingTypeId::BuildingIdExtractorRig: return Type::WithClicker;
    default: return Type::Upgradable;
    }
}

/// Returns the type of context for a building on an ordinary slot of the base. `WithClicker` adds a bubble for repairs
/// or resources. `WithSpecialClicker` adds a bubble for another purpose, for example for trained troops.
static Type TypeOnStandardSlot(int32_t typeId) {
    switch (typeId) {
    case BuildingTypeId::BuildingIdBarracks:
    case BuildingTypeId::BuildingIdMotorizedInfantryFactory:
    case BuildingTypeId::BuildingIdArtillerySystemsCenter:
    case BuildingTypeId::BuildingIdAirbase:
    case BuildingTypeId::BuildingIdBunker:
    case BuildingTypeId::BuildingIdHospital:
    case BuildingTypeId::BuildingIdMainHospital: return Type::WithSpecialClicker;
    case BuildingTypeId::BuildingIdUraniumPreparationFactory:
    case BuildingTypeId::BuildingIdMetallurgicalComplex: return Type::WithClicker;
    case BuildingTypeId::BuildingIdGeneralHeadquarters: return Type::GeneralHeadquarters;
    default: return IsRobot(typeId) ? Type::WithClicker : TypeOnAnyStandardSlot(typeId);
    }
}

static Type TypeOnDecorSlot(int32_t typeId) {
    if (typeId == BuildingTypeId::BuildingIdBunker || typeId == BuildingTypeId::BuildingIdHospital)
        return Type::WithSpecialClicker;
    return IsRobot(typeId) ? Type::WithClicker : Type::Upgradable;
}

/// Most slots use `Default` while they are empty, and another type when a building stands there. Some slots always use
/// the same type.
Type SectorBuildingContext::GetCurrentNeededContextType(const SlotInfo& slot, const SceneObject* building) {
    switch (slot.KindId) {  // slots that always use the same type
    case SlotKindId::CommandCenter:
    case SlotKindId::Bunker:
    case SlotKindId::Radar:
    case SlotKindId::Gate:
    case SlotKindId::Consulate:
    case SlotKindId::Hospital: return Type::WithSpecialClicker;
    case SlotKindId::ResourceTitanite:
    case SlotKindId::ResourceUranium:
    case SlotKindId::UraniumPreparationFactory:
    case SlotKindId::DragonHatchery: return Type::Upgradable;
    default: break;
    }
    if (!building) return Type::Default;
    switch (slot.KindId) {
    case SlotKindId::Standard: return TypeOnStandardSlot(building->TypeId);
    case SlotKindId::FutureStandard: return TypeOnAnyStandardSlot(building->TypeId);
    case SlotKindId::Decor: return TypeOnDecorSlot(building->TypeId);
    case SlotKindId::Turrets:
    case SlotKindId::Robots:
    case SlotKindId::FutureResourcePlasma:
    case SlotKindId::FutureWall: return Type::WithClicker;
    case SlotKindId::FutureGate: return Type::WithSpecialClicker;
    default: return Type::Upgradable;
    }
}

/// Creates a context of this type. The context decides what is shown above the building, such as its level or a bubble.
static Ref<SectorBuildingInfoContext> CreateContext(Type type) {
    switch (type) {
    case Type::Leveled: return New<SectorBuildingLeveledContext>();
    case Type::WithClicker: return New<SectorBuildingClickerContext>();
    case Type::Upgradable: return New<SectorBuildingUpgradableContext>();
    case Type::WithSpecialClicker: return New<SectorBuildingSpecialClickerContext>();
    case Type::GeneralHeadquarters: return New<SectorBuildingGeneralHeadquartersContext>();
    default: return New<SectorBuildingInfoContext>();
    }
}

void SectorBuildingContext::Set(const Ref<const SlotInfo>& slot) {
    if (_slot == slot) return;
    _slot = slot;
    MarkAsDirtyAndResubscribe();
}

/// Subscribes to the events after which the slot may need another context. These are the removal of its building or a
/// change of the building's type. If the slot is empty, this is the arrival of a building.
void SectorBuildingContext::Subscribe(const UserReadGuard& user) {
    if (!_slot) return;
    const auto building = user.Sector().GetBuildingOnSlot(_slot->Id);
    _building.Set(user, building);
    if (building) {
        Subscriber.Enable(user.Sector().OnBuildingsRemoved, building);
        if (building->ConstructionInfo) Subscriber.Enable(building->ConstructionInfo->Constructible().OnTypeChanged);
    } else {
        Subscriber.Enable(user.Sector().OnBuildingsAdded, [slotId = _slot->Id](const Ref<SceneObject>& added) {
            return added->GraphicsInfo && added->GraphicsInfo->SlotId == slotId;
        });
    }
}

/// Gives the slot a context that matches its building. Keeps the old context if this already has the right type. If
/// another building stands on the slot than before, first subscribes to the events of the new building.
void SectorBuildingContext::Refresh(const UserReadGuard& user) {
    if (!_slot) return;
    const auto building = user.Sector().GetBuildingOnSlot(_slot->Id);
    if (building != _building.Get(user)) return MarkAsDirtyAndResubscribe();
    const auto previousType = std::exchange(_contextType, GetCurrentNeededContextType(*_slot, building.Get()));
    auto child = Context->Value();
    const bool hasTypeChanged = child && previousType != _contextType;
    if (!child || hasTypeChanged) child = CreateContext(_contextType);
    // An empty slot usually has another type of context than a building. So if the type has changed, the player has
    // probably just built something here. `JustBuilt` then starts an animation.
    child->JustBuilt.Set(hasTypeChanged);
    child->Set(_slot);
    Context->SetValue(child);
}

}
