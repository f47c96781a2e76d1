#include "screens/scene/sector/SectorBuildingInfoContext.h"

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticSlotData.h"
#include "model/player/Buyable.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserReadGuard.h"
#include "model/player/WorkerWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "screens/buildings/BuildingInfoHelper.h"
#include "screens/controls/TimeControls.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/FormOpener.h"
#include "services/settings/SettingsManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

VANTREL_STRUCT(SectorSlotPos, FIELD(X), FIELD(Y))
VANTREL_TYPE(SectorSlotInfo, Object,
    FIELD(SlotId), FIELD(Name), FIELD(SlotKind), FIELD(PositionOnSector), FIELD(Width), FIELD(Height))
VANTREL_TYPE(SectorBuildingInfo, Object,
    FIELD(BuildingId), FIELD(TypeId), FIELD(Level), FIELD(Layer), FIELD(FirstLvlSpriteName), FIELD(SpriteName),
    FIELD(AnimationEnabled), FIELD(InitialOffset), FIELD(InitState))
VANTREL_TYPE(SectorBuildingInfoContext, RefreshableContext,
    FIELD(State), FIELD(MeantFor), FIELD(ShowSelection), FIELD(JustBuilt), METHOD(Click))
VANTREL_TYPE(SectorBuildingLeveledContext, SectorBuildingInfoContext,
    FIELD(Level), FIELD(ShowLock), FIELD(ShowUnlock), FIELD(UpgradeAvailable),
    FIELD(UpgradeRecommended), FIELD(IsBestUpgrade))
VANTREL_TYPE(SectorBuildingUpgradableContext, SectorBuildingLeveledContext,
    FIELD(InProgress), FIELD(LeftConstructionTime), FIELD(TimeLeft), FIELD(ProgressValue), FIELD(FreeBoostClicker))

String SectorSlotPos::ToString() const { return Format("[X = {0}, Y = {1}]", X, Y); }

// The content of a slot: a building, or nothing.

/// Converts the kind of a slot for the view, which distinguishes fewer kinds than the model.
static SectorSlotInfo::SlotKinds KindOf(SlotKindId kind) {
    using Kinds = SectorSlotInfo::SlotKinds;
    switch (kind) {
    case SlotKindId::ResourceTitanite: return Kinds::Titanite;
    case SlotKindId::ResourceUranium: return Kinds::Uranium;
    case SlotKindId::ResourceCredits: return Kinds::Credits;
    case SlotKindId::Turrets:
    case SlotKindId::FutureWall: return Kinds::Turrets;
    case SlotKindId::Robots: return Kinds::Robots;
    case SlotKindId::Decor: return Kinds::Decor;
    case SlotKindId::FutureResourcePlasma: return Kinds::FutureMines;
    default: return Kinds::Default;
    }
}

static BuildingState StateOf(const SceneObject& building) {
    if (building.BuildingInfo && building.BuildingInfo->Broken) return BuildingState::Broken;
    return building.ConstructionInfo && building.ConstructionInfo->IsInProgress() ? BuildingState::Upgrading
                                                                                  : BuildingState::Normal;
}

static Ref<const GraphicsLevelInfo> GraphicsOf(const SceneObject& building, int32_t level) {
    const auto type = building.Type();
    return type && type->GraphicsInfo ? type->GraphicsInfo->GetLevelInfo(level) : nullptr;
}

void SectorBuildingInfoContext::Set(const Ref<const SlotInfo>& slot) {
    if (_slot == slot) return;
    _slot = slot;
    MarkAsDirtyAndResubscribe();
}

/// Stores which building stands on this slot, and subscribes to its events. If the slot is empty, subscribes to the
/// event that a building was added there.
void SectorBuildingInfoContext::Subscribe(const UserReadGuard& user) {
    if (!_slot) return;
    const auto building = user.Sector().GetBuildingOnSlot(_slot->Id);
    _buildingId = building ? std::optional(building->Id) : std::nullopt;
    _building.Set(user, building);
    if (building)
        SubscribeBuilding(user, building);
    else
        Subscriber.Enable(user.Sector().OnBuildingsAdded, [slotId = _slot->Id](const Ref<SceneObject>& added) {
            return added->GraphicsInfo && added->GraphicsInfo->SlotId == slotId;
        });
}

/// Refreshes this slot when its building is removed or replaced by another type.
void SectorBuildingInfoContext::SubscribeBuilding(const UserReadGuard& user, const Ref<SceneObject>& building) {
    Subscriber.Enable(user.Sector().OnBuildingsRemoved, building);
    if (building->ConstructionInfo) Subscriber.Enable(building->ConstructionInfo->Constructible().OnTypeChanged);
}

/// Returns true if the slot hasn't changed since `Subscribe`: it still has the same building, or it is still empty.
/// `building` is the building on the slot now, or null.
bool SectorBuildingInfoContext::IsSlotUnchanged(const Ref<SceneObject>& building) const {
    if (!building || !_buildingId) return !building && !_buildingId;
    return building->Id == *_buildingId && (!Building.Value() || Building.Value()->TypeId == building->TypeId);
}

/// Updates all properties of the slot and of its building. If another building stands there than before, first
/// subscribes to the events of the new building. The next refresh then updates the properties.
void SectorBuildingInfoContext::Refresh(const UserReadGuard& user) {
    if (!_slot) return;
    const auto building = user.Sector().GetBuildingOnSlot(_slot->Id);
    if (!IsSlotUnchanged(building)) {
        Building.Set(nullptr);
        MarkAsDirtyAndResubscribe();
        return;
    }
    if (!Slot.Value() || Slot.Value()->SlotId != _slot->Id) {
        Slot.Set(GetSlotInfo());
        MeantFor.Set(GetTypeMeant());
    }
    if (!building) return ResetDetails();
    const bool hasNewLook = GetBuildingChanged(*building);
    if (hasNewLook)
        Building.Set(GetBuildingInfo(*building));  // This object contains the offset, too.
    else
        Offset.Set(GetBuildingOffset(*building));
    State.Set(StateOf(*building));
    UpdateDetails(user, building);
    if (const auto& info = Building.Value())
        info->AnimationEnabled = AppModel::Settings().AnimationEnabled() == SettingState::Enabled;
}

/// Returns the slot's kind, position and size for the view.
Ref<SectorSlotInfo> SectorBuildingInfoContext::GetSlotInfo() const {
    auto info = New<SectorSlotInfo>();
    info->SlotId = _slot->Id;
    info->Name = Format("Slot#{0}", _slot->Id);
    info->SlotKind = KindOf(_slot->KindId);
    info->PositionOnSector = {_slot->X, _slot->Y};
    const auto data = StaticData::Current();
    if (const auto* size = data->SlotData->SlotSizes.Find(static_cast<int32_t>(_slot->KindId))) {
        info->Width = (*size)->Width;
        info->Height = (*size)->Height;
    }
    return info;
}

/// Some slots are only for a certain building, for example a mine. Returns the id of this building's type as text,
/// because the name of the building's picture contains the id. If several types fit, returns the first one. Returns ""
/// for ordinary slots.
String SectorBuildingInfoContext::GetTypeMeant() const {
    if (_slot->KindId == SlotKindId::Standard || _slot->KindId == SlotKindId::FutureStandard) return "";
    const auto type = StaticData::Current()->SceneObjectTypes.FirstOrDefault([this](const auto& each) {
        return each->IsBuilding() && each->BuildingInfo->SlotKind == _slot->KindId;
    });
    return type ? Format("{0}", type->Id) : String("");
}

bool SectorBuildingInfoContext::GetBuildingChanged(const SceneObject& building) {
    if (Building.Value() && Building.Value()->BuildingId == building.Id) return false;
    Slot.Value()->Name = Format("Building#{0}[t_{1},s_{2}]", building.Id, building.TypeId, _slot->Id);
    return true;
}

/// Returns the building's pictures, level and state for the view.
Ref<SectorBuildingInfo> SectorBuildingInfoContext::GetBuildingInfo(const SceneObject& building) const {
    const auto spriteOf = [&](int32_t level) {
        const auto graphics = GraphicsOf(building, level);
        return graphics ? graphics->FrameName : String();
    };
    auto info = New<SectorBuildingInfo>();
    info->BuildingId = building.Id;
    info->SpriteName = spriteOf(building.Level());
    info->FirstLvlSpriteName = spriteOf(1);
    info->InitialOffset = GetBuildingOffset(building);
    info->TypeId = building.TypeId;
    info->Level = building.Level();
    if (building.GraphicsInfo) info->Layer = building.GraphicsInfo->Layer;
    info->InitState = StateOf(building);
    return info;
}

SectorSlotPos SectorBuildingInfoContext::GetBuildingOffset(const SceneObject& building) const {
    const auto graphics = GraphicsOf(building, building.Level());
    if (!graphics) return {};
    return {graphics->OffsetX.value_or(0), graphics->OffsetY.value_or(0)};
}

/// Opens the screen of the building on this slot. If the slot is empty, opens the shop for buildings.
void SectorBuildingInfoContext::Click() {
    ShowSelection.Set(false);
    JustBuilt.Set(false);
    if (_buildingId)
        OpenBuildingInfo();
    else if (_slot)
        OpenSlotInfo();
}

void SectorBuildingInfoContext::OpenBuildingInfo() { FormManagerExtensions::OpenBuilding(_building, _slot->Id); }

void SectorBuildingInfoContext::OpenSlotInfo() {
    const auto state = New<BuildingShopState>();
    state->SlotId = _slot->Id;
    state->Layer = _slot->Layer;
    AppViewModel::Forms()->Open(state);
}

// The level of the building.

/// Returns true if the player lacks construction items but no other resources. `missing` can be null.
static bool MissesOnlyConstructionItems(const Ref<Resources>& missing) {
    return missing && missing->ConstructionItems > 0 && missing->GoldMoney <= 0 && missing->Money <= 0 &&
           missing->Uranium <= 0 && missing->Titanite <= 0 && missing->Biochips <= 0 && missing->BlackCrystals <= 0;
}

/// The player can upgrade a building for the normal price, or pay more and get the new level at once. Returns true if
/// one of these two ways is possible now. A lack of construction items alone doesn't matter.
static bool CanBuy(const Buyable& buyable) {
    const auto isPossible = [](BuyableStatus status, const Ref<Resources>& missing) {
        return status == BuyableStatus::CanBeBought ||
               (status == BuyableStatus::NotEnoughResources && MissesOnlyConstructionItems(missing));
    };
    return isPossible(buyable.Status, buyable.MissingResources) ||
           isPossible(buyable.StatusForInstantBuying, buyable.MissingResourceForInstantBuying);
}

/// Subscribes to all events that can change the building's level or its mark for a recommended upgrade. Only a few
/// buildings get this mark, so it also depends on the upgrades of other buildings (`OnUpgradesChanged`).
void SectorBuildingLeveledContext::SubscribeBuilding(const UserReadGuard& user, const Ref<SceneObject>& building) {
    SectorBuildingInfoContext::SubscribeBuilding(user, building);
    Subscriber.Enable(user.Workers().OnChanged);
    Subscriber.Enable(building->Buyable().OnChanged);
    Subscriber.Enable(user.Buying().OnUpgradesChanged);
    if (!building->ConstructionInfo) return;
    const auto& constructible = building->ConstructionInfo->Constructible();
    Subscriber.Enable(constructible.OnLevelChanged);
    Subscriber.Enable(constructible.OnConstructionStarted);
    Subscriber.Enable(constructible.OnConstructionFinished);
}

void SectorBuildingLeveledContext::ResetDetails() {
    Level.Set(nullptr);
    UpgradeAvailable.Set(false);
    UpgradeRecommended.Set(false);
    IsBestUpgrade.Set(false);
}

static bool CanUpgrade(const SceneObject& building) { return !building.InProgress() && CanBuy(building.Buyable()); }

/// Returns true if both buildings are in the base, or both are in the future city.
static bool AreInSamePlace(const SceneObject& a, const SceneObject& b) {
    return a.GraphicsInfo && b.GraphicsInfo && a.GraphicsInfo->Layer == b.GraphicsInfo->Layer;
}

/// The base and the future city have three marks for recommended upgrades each.
constexpr int32_t MaxUpgradeMarks = 3;

/// Returns how many buildings get a mark for a recommended upgrade before this building, or `MaxUpgradeMarks` if it
/// gets no mark. Of all buildings that the player can upgrade now, those with the lowest levels come first.
static int32_t CountMarksBefore(const UserReadGuard& user, const SceneObject& building) {
    if (!CanUpgrade(building)) return MaxUpgradeMarks;
    const auto order = [](const SceneObject& each) { return std::pair(each.Level(), each.Id); };
    int32_t marksForOthers = 0;
    for (const auto& other : user.Sector().Buildings()) {
        const bool getsMarkFirst = other->Level() > 0 && order(*other) < order(building) &&
                                   AreInSamePlace(*other, building) && CanUpgrade(*other);
        if (getsMarkFirst) ++marksForOthers;
        if (marksForOthers == MaxUpgradeMarks) break;
    }
    return marksForOthers;
}

void SectorBuildingLeveledContext::UpdateDetails(const UserReadGuard& user, const Ref<SceneObject>& building) {
    const bool isLocked = BuildingInfoHelper::IsBuildingUILocked(*building);
    if (!isLocked && ShowLock) ShowUnlock.Set(true);
    ShowLock.Set(isLocked);
    UpgradeAvailable.Set(CanUpgrade(*building));
    const int32_t marksBefore = CountMarksBefore(user, *building);
    UpgradeRecommended.Set(marksBefore < MaxUpgradeMarks);
    IsBestUpgrade.Set(marksBefore == 0);
}

bool SectorBuildingLeveledContext::GetBuildingChanged(const SceneObject& building) {
    const bool isOther = SectorBuildingInfoContext::GetBuildingChanged(building);
    return TryChangeLevel(building) || isOther;
}

/// Updates the shown level of the building. Returns true if it has changed. A building shows no level until its first
/// construction is finished. Most buildings that can't be upgraded above level 1 never show their level.
bool SectorBuildingLeveledContext::TryChangeLevel(const SceneObject& building) {
    const auto isLevelShown = [&] {
        switch (building.TypeId) {
        case BuildingTypeId::BuildingIdConsulate:
        case BuildingTypeId::BuildingIdSkillPointCenter:
        case BuildingTypeId::BuildingIdHospital: return true;
        default: return building.MaxLevel() != 1;
        }
    };
    if (building.Level() == 0 || !isLevelShown()) return Level.Set(nullptr);
    return Level.Set(building.Level());
}

void SectorBuildingLeveledContext::OpenBuildingInfo() {
    SectorBuildingInfoContext::OpenBuildingInfo();
    ShowUnlock.Set(false);
}

// Construction and upgrades of the building.

void SectorBuildingUpgradableContext::SubscribeBuilding(const UserReadGuard& user, const Ref<SceneObject>& building) {
    SectorBuildingLeveledContext::SubscribeBuilding(user, building);
    FreeBoostClicker->Set(UserRef(user, building));
}

void SectorBuildingUpgradableContext::ResetDetails() {
    SectorBuildingLeveledContext::ResetDetails();
    InProgress.Set(false);
    Subscriber.DisableOnNormalized();
}

/// Shows whether the building is under construction. If it is, updates the remaining time regularly.
void SectorBuildingUpgradableContext::UpdateDetails(const UserReadGuard& user, const Ref<SceneObject>& building) {
    SectorBuildingLeveledContext::UpdateDetails(user, building);
    InProgress.Set(building->InProgress());
    if (InProgress) {
        Subscriber.EnableOnNormalized(user);
        RefreshBuildingProgress(*building);
    } else {
        Subscriber.DisableOnNormalized();
    }
}

void SectorBuildingUpgradableContext::RefreshOnNormalized(const UserReadGuard& user) {
    if (const auto& building = BuildingRef().Get(user))
        RefreshBuildingProgress(*building);
    else
        Subscriber.DisableOnNormalized();
}

/// Updates the remaining time and the progress of the construction.
void SectorBuildingUpgradableContext::RefreshBuildingProgress(const SceneObject& building) {
    if (!building.ConstructionInfo) return;
    if (const auto remainingTime = building.ConstructionInfo->LeftTime())
        SetTimeTexts(LeftConstructionTime, TimeLeft, remainingTime, DateFormatModes::Short);
    if (const auto progress = building.ConstructionInfo->Progress())
        ProgressValue.Set(static_cast<float>(*progress) / 100);
}

/// Opens the shop, in which the player chooses a building for this empty slot. Two kinds of slots are for a certain
/// building. They open the screen of this building instead.
void SectorBuildingUpgradableContext::OpenSlotInfo() {
    const auto openType = [this](int32_t typeId) {
        AppViewModel::Forms()->Open(New<BuildingInfoState>(StaticData::GetObjectType(typeId), StaticSlot()->Id));
    };
    switch (StaticSlot()->KindId) {
    case SlotKindId::UraniumPreparationFactory: return openType(BuildingTypeId::BuildingIdUraniumPreparationFactory);
    case SlotKindId::DragonHatchery: return openType(BuildingTypeId::BuildingIdAirbase);  // not `BuildingIdDragon`
    default: SectorBuildingLeveledContext::OpenSlotInfo();
    }
}

}
