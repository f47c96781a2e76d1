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

VANTREL_TYPE(SectorBuildingContext, RefreshableContext,
    "Assets.Mobile.ViewModel.MainScene.Sector.SectorBuildingContext",
    FIELD(Context), FIELD(IsNear))

using Type = SectorBuildingContextType;

static bool IsRobot(int32_t typeId) {
    return typeId >= BuildingTypeId::BuildingIdRobot1 && typeId <= BuildingTypeId::BuildingIdRobot23;
}

/// Returns the type of context for a building that can stand on ordinary slots, both in the base and in the future
/// city. `WithClicker` is for buildings with a bubble for repairs or resources, `WithSpecialClicker` for those with
/// another bubble, and `Upgradeable` for those without a bubble.
static Type TypeOnAnyStandardSlot(int32_t typeId) {
    switch (typeId) {
        case BuildingTypeId::BuildingIdResearchCenter:
        case BuildingTypeId::BuildingIdIndustrialRadar:
        case BuildingTypeId::BuildingIdSkillPointCenter:
        case BuildingTypeId::BuildingIdBioreactor:
        case BuildingTypeId::BuildingIdDefenseCenter:
        case BuildingTypeId::BuildingLightBarracksBooster:
        case BuildingTypeId::BuildingHeavyBarracksBooster:
        case BuildingTypeId::BuildingTankDepoBooster:
        case BuildingTypeId::BuildingLightAirfieldBooster:
        case BuildingTypeId::BuildingIdLogisticsCenter:
        case BuildingTypeId::FutureBarracks: return Type::WithSpecialClicker;
        case BuildingTypeId::BuildingIdExtractorRig: return Type::WithClicker;
        default: return Type::Upgradeable;
    }
}

/// Returns the type of context for a building on an ordinary slot of the base. `WithClicker` is for buildings with a
/// bubble for repairs or resources, and `WithSpecialClicker` for those with another bubble.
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
    return IsRobot(typeId) ? Type::WithClicker : Type::Upgradeable;
}

/// Returns the type of context for a slot. If only one type of building can stand on the slot, the context always has
/// the same type, even while the slot is empty. Otherwise the type depends on the building.
Type SectorBuildingContext::GetCurrentNeededContextType(const SlotInfo& slot, const SceneObject* building) {
    switch (slot.KindId) {
        case SlotKindId::CommandCenter:
        case SlotKindId::Bunker:
        case SlotKindId::Radar:
        case SlotKindId::Gate:
        case SlotKindId::Consulate:
        case SlotKindId::Hospital: return Type::WithSpecialClicker;
        case SlotKindId::ResourceTitanium:
        case SlotKindId::ResourceUranium:
        case SlotKindId::UraniumPreparationFactory:
        case SlotKindId::DragonHatchery: return Type::Upgradeable;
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
        default: return Type::Upgradeable;
    }
}

/// Creates the context for this kind of building. The context decides what is shown above the building, such as its
/// level or a button.
static Ref<SectorBuildingInfoContext> CreateContext(Type type) {
    switch (type) {
        case Type::Leveled: return New<SectorBuildingLeveledContext>();
        case Type::WithClicker: return New<SectorBuildingClickerContext>();
        case Type::Upgradeable: return New<SectorBuildingUpgradeableContext>();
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

/// Follows the building on this slot. If the slot is empty, waits until a building is added there.
void SectorBuildingContext::Subscribe(const UserReadGuard& user) {
    if (!_slot) return;
    const auto building = user.Sector().GetBuildingOnSlot(_slot->Id);
    _building.Set(user, building);
    if (building) {
        Subscriber.Enable(user.Sector().OnBuildingsRemoved, building);
        if (building->ConstructionInfo) Subscriber.Enable(building->ConstructionInfo->Constructable().OnTypeChanged);
    } else {
        Subscriber.Enable(user.Sector().OnBuildingsAdded, [slotId = _slot->Id](const Ref<SceneObject>& added) {
            return added->GraphicsInfo && added->GraphicsInfo->SlotId == slotId;
        });
    }
}

/// Updates the context that matches the building on this slot. If the building has changed, it may need a context of
/// another type. Then a new context replaces the old one.
void SectorBuildingContext::Refresh(const UserReadGuard& user) {
    if (!_slot) return;
    const auto building = user.Sector().GetBuildingOnSlot(_slot->Id);
    if (building != _building.Get(user)) return MarkAsDirtyAndResubscribe();
    const auto previousType = std::exchange(_contextType, GetCurrentNeededContextType(*_slot, building.Get()));
    auto child = Context->Value();
    const bool hasTypeChanged = child && previousType != _contextType;
    if (!child || hasTypeChanged) child = CreateContext(_contextType);
    // If the context's type has changed, the player has usually just built something on the empty slot.
    child->JustBuilt.Set(hasTypeChanged);
    child->Set(_slot);
    Context->SetValue(child);
}

}
