/*
 * Answers questions about the buildings and slots of the player's base, and applies changes to
 * them. Most building queries filter the result of Buildings(), which turns a missing sector,
 * scene or object list into an empty list. The profile functions and those that place or remove
 * objects use `GameData().Sector` directly, so they need a sector that exists. They change the
 * data first and queue an event afterwards, so that listeners find the new state.
 */
#include "model/sector/SectorWrapper.h"

#include <algorithm>

#include "core/AppModel.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/GraphicsTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticSlotData.h"
#include "model/map/UserNoteManager.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ConstructionObjInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/User.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/player/WorkerWrapper.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"
#include "model/sector/UserCitySkinData.h"

namespace vantrel {

VANTREL_USER_PART(SectorWrapper, Sector)
VANTREL_USER_RECORD(CitySkinsData)

static Ref<Scene> SceneOf(const UserGameData& data) { return data.Sector ? data.Sector->SectorScene : nullptr; }

// An object without `ConstructionInfo` counts as level 0, so it matches if `level` is 0 but not if
// it is 1. The lambda captures copies, because it runs after this function has returned.
static auto IsAtLeast(int32_t typeId, int32_t level) {
    return [=](const Ref<SceneObject>& object) {
        return object->TypeId == typeId && (object->ConstructionInfo ? object->ConstructionInfo->Level : 0) >= level;
    };
}

// The order of the checks matters: the type can be null, and `BuildingInfo` is read only after
// IsBuilding() has returned true.
static auto IsDefensive(DefensiveKind kind) {
    return [=](const Ref<SceneObject>& object) {
        const auto type = object->Type();
        return type && type->IsBuilding() && type->BuildingInfo->IsDefensive() &&
               type->BuildingInfo->DefensiveKind == kind;
    };
}

const String& SectorWrapper::Name() const { return GameData().Sector->Name; }
const String& SectorWrapper::Avatar() const { return GameData().Sector->Avatar; }
const String& SectorWrapper::CountryCode() const { return GameData().Sector->CountryCode; }
int32_t SectorWrapper::TotalBoughtExtensionPacks() const { return GameData().Sector->TotalBoughtExtensionPacks; }
const List<int32_t>& SectorWrapper::GetSlots() const { return GameData().Sector->Slots; }
const List<int64_t>& SectorWrapper::BuildingsDeletedByUserTypeIds() const {
    return GameData().Sector->BuildingsDeletedByUserTypeIds;
}
const List<int64_t>& SectorWrapper::BuildingsRepairedForUserIds() const {
    return GameData().Sector->BuildingRepairedForUserIds;
}

List<Ref<SceneObject>> SectorWrapper::Buildings() const {
    const auto scene = SceneOf(GameData());
    return scene && scene->SceneObjects ? scene->SceneObjects : List<Ref<SceneObject>>::New();
}

List<Ref<SceneObject>> SectorWrapper::GetActiveBuildings() const {
    return Buildings().Where([](const auto& object) {
        // The level stays 0 until the first construction is finished. A building that is being
        // upgraded from level 3 to 4 therefore passes.
        return object->ConstructionInfo && object->ConstructionInfo->Level > 0;
    });
}

List<Ref<SceneObject>> SectorWrapper::GetBuildings(int32_t typeId, int32_t minLevel) const {
    return Buildings().Where(IsAtLeast(typeId, minLevel));
}

List<Ref<SceneObject>> SectorWrapper::GetBuildings(int32_t typeId, int32_t slotId, int32_t minLevel) const {
    // Mind the order of the arguments: GetBuildings(5, 3) asks for level 3 or higher, but
    // GetBuildings(5, 3, 1) asks for slot 3 and level 1 or higher. Objects without `GraphicsInfo`
    // are in no slot and never match.
    return GetBuildings(typeId, minLevel).Where([&](const auto& object) {
        return object->GraphicsInfo && object->GraphicsInfo->SlotId == slotId;
    });
}

List<Ref<SceneObject>> SectorWrapper::GetBuildingsByType(int32_t typeId) const {
    const auto buildings = GetBuildingsListByType(typeId);
    return buildings ? buildings : List<Ref<SceneObject>>::New();
}

List<Ref<SceneObject>> SectorWrapper::GetBuildingsListByType(int32_t typeId) const {
    const auto scene = SceneOf(GameData());
    // A type without an entry gives a null list here. GetBuildingsByType() replaces it with an
    // empty one for callers that don't want to check.
    return scene && scene->SceneObjects ? scene->SceneObjectsByTypeId().GetValueOrDefault(typeId) : nullptr;
}

List<Ref<SceneObject>> SectorWrapper::GetTowers() const { return Buildings().Where(IsDefensive(DefensiveKind::Tower)); }
List<Ref<SceneObject>> SectorWrapper::GetGates() const { return Buildings().Where(IsDefensive(DefensiveKind::Gate)); }

Ref<SceneObject> SectorWrapper::GetBuilding(int64_t id) const {
    return Buildings().FirstOrDefault([&](const auto& object) { return object->Id == id; });
}

Ref<SceneObject> SectorWrapper::GetBuildingByType(int32_t typeId, int32_t minLevel) const {
    // Takes the first match in list order, which needn't have the highest level. With the default
    // `minLevel` of 0, this can be a building that is still being built for the first time.
    return Buildings().FirstOrDefault(IsAtLeast(typeId, minLevel));
}

Ref<SceneObject> SectorWrapper::GetBuildingWithMaxLevel(int32_t typeId, int32_t minLevel,
                                                        std::optional<int32_t> maxLevel) const {
    // Raising the minimum to 1 leaves out first constructions. The upper limit is exclusive: with
    // `minLevel` 0 and `maxLevel` 5, only levels 1 to 4 qualify.
    return GetBuildings(typeId, std::max(minLevel, 1))
        .Where([&](const auto& object) { return !maxLevel || object->Level() < *maxLevel; })
        .FindMax(&SceneObject::Level);
}

bool SectorWrapper::HasAnyBuilding(std::span<const int32_t> typeIds) const {
    return Buildings().Any([&](const auto& object) { return std::ranges::count(typeIds, object->TypeId) > 0; });
}

bool SectorWrapper::HasActiveBuilding(int32_t typeId, int32_t level, int32_t count) const {
    // A `level` of 0 also counts buildings that are being built for the first time, and a `count`
    // of 0 is met even by an empty base.
    return GetBuildingsCount(typeId, level) >= count;
}

bool SectorWrapper::HasDefensiveBuilding(DefensiveKind kind) const { return Buildings().Any(IsDefensive(kind)); }

int32_t SectorWrapper::GetRadarLevel() const {
    const auto radar = GetBuildingByType(BuildingTypeId::BuildingIdIndustrialRadar);
    return radar ? radar->Level() : 0;
}

List<Ref<SceneObject>> SectorWrapper::GetBuildingInConstructionProgress(bool exceptRepairs) const {
    return Buildings().Where([&](const auto& object) {
        // A repair is construction in progress on a building that is marked as broken. Objects
        // without `BuildingInfo` are never taken for repairs, so they stay in the result.
        return object->ConstructionInfo && object->ConstructionInfo->IsInProgress() &&
               !(exceptRepairs && object->BuildingInfo && object->BuildingInfo->Broken);
    });
}

List<Ref<SceneObject>> SectorWrapper::GetBuildingsInProgress() const {
    return GetBuildingInConstructionProgress(/*exceptRepairs=*/true).Where([](const auto& object) {
        return WorkerWrapper::IsBuildingNeedWorker(*object);
    });
}

Ref<SceneObject> SectorWrapper::GetBuildingOfSameGroupInProgress(const SceneObjectType& type) const {
    const auto needsSameBuilders = [&](const Ref<const SceneObjectType>& other) {
        // Decorations need no builder.
        if (!other || !other->IsBuilding() || !other->BuildingInfo->IsFunctional()) return false;
        // The extractor rig needs no builder either.
        if (other->Id == BuildingTypeId::BuildingIdExtractorRig) return false;
        // A building in the normal base waits only for others in the normal base. The same holds for the future city.
        return other->GraphicsInfo->Layer == type.GraphicsInfo->Layer;
    };
    // If the requested type needs no builder, no other building can hold it up.
    if (!needsSameBuilders(&type)) return nullptr;
    // Repairs are included here, unlike in GetBuildingsInProgress(). If two matching buildings
    // have 40 and 15 minutes left, the one with 15 is returned.
    return GetBuildingInConstructionProgress(/*exceptRepairs=*/false)
        .Where([&](const auto& object) { return needsSameBuilders(object->Type()); })
        .FindMin([](const auto& object) { return object->ConstructionInfo->LeftTime(); });
}

Ref<SceneObject> SectorWrapper::GetBuildingOnSlot(int32_t slotId) const {
    const auto scene = SceneOf(GameData());
    return scene ? scene->GetObjectOnSlot(slotId) : nullptr;
}

// A null list means that no slot is bought.
bool SectorWrapper::SlotIsBought(int32_t slotId) const { return GetSlots() && GetSlots().Contains(slotId); }

List<int32_t> SectorWrapper::GetSlotIdsByKindId(SlotKindId kind) const {
    // The ids come from the static plan of the base, not from the player's data, so they include
    // slots that the player doesn't own. Without a plan, the callers below find no slot at all.
    const auto& plan = StaticData::Current()->SlotData;
    return plan ? plan->GetSlots(kind).Select(&SlotInfo::Id) : List<int32_t>::New();
}

int32_t SectorWrapper::GetEmptySlotsCountByKindId(SlotKindId kind) const {
    return GetSlotIdsByKindId(kind).Count([&](int32_t id) { return SlotIsEmpty(id); });
}

int32_t SectorWrapper::GetFreeSlotId(SlotKindId kind) const {
    // Goes through the slots in the order of the plan. If slot 4 is occupied, 5 is empty but not
    // bought, and 6 is empty and bought, the result is 6. GetTargetSlot() would return 5 for the
    // same slots.
    for (const int32_t id : GetSlotIdsByKindId(kind))
        if (SlotIsEmpty(id) && SlotIsBought(id)) return id;
    return -1;
}

std::optional<int32_t> SectorWrapper::GetTargetSlot(int32_t typeId) const {
    const auto type = StaticData::GetObjectType(typeId);
    // `SlotKind` is dereferenced below, so a type without one has to leave here. An empty result
    // can thus mean an unsuitable type as well as a lack of empty slots.
    if (!type || !type->IsBuilding() || !type->BuildingInfo->SlotKind) return std::nullopt;
    for (const int32_t id : GetSlotIdsByKindId(*type->BuildingInfo->SlotKind))
        if (SlotIsEmpty(id)) return id;
    return std::nullopt;
}

void SectorWrapper::SetName(const String& name) {
    GameData().Sector->Name = name;
    OnInfoChanged();
}
void SectorWrapper::SetAvatar(const String& avatar) {
    GameData().Sector->Avatar = avatar;
    OnInfoChanged();
}
void SectorWrapper::SetCountryCode(const String& countryCode) {
    GameData().Sector->CountryCode = countryCode;
    OnInfoChanged();
}

void SectorWrapper::OnInfoChanged() {
    // Reads the values back through the getters, so the setters must store the new value before
    // they call this function.
    AppModel::UserNotes().Update(User().Id, Name(), Avatar(), CountryCode());
    OnUserInfoChanged.Enqueue();
}

void SectorWrapper::SetState(SectorState state) {
    // The exchange stores the new state and returns the old one. Setting `Edit` while the state is
    // already `Edit` queues no event.
    if (std::exchange(_state, state) != state) OnSectorStateChanged.Enqueue(state);
}

void SectorWrapper::SetTotalBoughtExtensionPacks(int32_t count) {
    GameData().Sector->TotalBoughtExtensionPacks = count;
}

void SectorWrapper::AddSlots(const List<int32_t>& slotIds) {
    // This must be a reference, so that a newly created list ends up in the sector and not just in
    // a local variable.
    auto& slots = GameData().Sector->Slots;
    if (!slots) slots = List<int32_t>::New();
    slots.AddRange(slotIds);
}

void SectorWrapper::RemoveSlots(const List<int32_t>& slotIds) {
    for (const int32_t id : slotIds) GameData().Sector->Slots.Remove(id);
}

void SectorWrapper::AddUserIdWithRepairedBuilding(int64_t userId) {
    auto& userIds = GameData().Sector->BuildingRepairedForUserIds;
    if (!userIds) userIds = List<int64_t>::New();
    userIds.Add(userId);
}

// The event comes last, so that its listeners find the object in the scene and the buildings on
// offer already updated.
void SectorWrapper::PlaceObject(const Ref<SceneObject>& object) {
    GameData().Sector->SectorScene->AddSceneObject(object);
    Owner().Buying().TryRemoveAvailableBuilding(object->Type());
    OnObjectAdded(object);
}

void SectorWrapper::RemoveSceneObject(const Ref<SceneObject>& object) {
    GameData().Sector->SectorScene->RemoveSceneObject(object);
    Owner().Buying().TryAddAvailableBuilding(object->Type());
    OnObjectRemoved(object);
}

// The slot changes between the two calls, so that each works with the slot that applies to it. For
// a move from slot 3 to 7, the removal still sees 3 and the placement sees 7. Listeners get a
// removal and an addition, not a single event for the move.
void SectorWrapper::ReplaceSceneObject(const Ref<SceneObject>& object, int32_t toSlotId) {
    RemoveSceneObject(object);
    object->GraphicsInfo->SlotId = toSlotId;
    PlaceObject(object);
}

}
