/*
 * Reads the data of the user whose base is shown, either the signed-in player or somebody else.
 * VisitedUserWrapper holds that user, and its part wrappers ask for it through Owner() on each
 * call, so a switch in Set() reaches them without rebuilding. Buildings, items, the character and
 * units come from the shown user's GameData. Answers that depend on the player's own state, such
 * as item expiry, come from the player's own wrappers and only after an IsPlayer() check. SetUp()
 * has to run before anything else here, because it fills in the user and the parts.
 */
#include "model/sector/VisitedUserWrapper.h"

#include "core/AppModel.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/Unit.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/config/StaticInventoryData.h"
#include "model/heroes/InventorySlotInfo.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/UserInventoryData.h"
#include "model/map/UserWorldData.h"
#include "model/player/DemoUserManager.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/User.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"
#include "model/player/UserWrapper.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/UserCharacterData.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "services/settings/SettingsManager.h"

namespace vantrel {

VANTREL_USER_PART(VisitedUserWrapper)

bool VisitedWrapper::IsPlayer() const { return Owner().CurrentUser().IsPlayer(); }
// The shown user must already have GameData, because each part wrapper reads through this
// reference.
const UserGameData& VisitedWrapper::Visited() const { return *Owner().CurrentUser().CurrentUser()->GameData; }

// Null covers both a user without a sector and a sector without a scene, so callers test a single
// pointer.
static Ref<Scene> SceneOf(const UserGameData& data) { return data.Sector ? data.Sector->SectorScene : nullptr; }

List<Ref<SceneObject>> VisitedSectorWrapper::Buildings() const {
    const auto scene = SceneOf(Visited());
    return scene && scene->SceneObjects ? scene->SceneObjects : List<Ref<SceneObject>>::New();
}

// Owner().Sector() is the player's own sector, so its state would be wrong for another base; that
// case is Guest.
SectorState VisitedSectorWrapper::State() const { return IsPlayer() ? Owner().Sector().State() : SectorState::Guest; }

Ref<SceneObject> VisitedSectorWrapper::GetBuilding(int64_t id) const {
    return Buildings().FirstOrDefault([&](const auto& building) { return building->Id == id; });
}

Ref<SceneObject> VisitedSectorWrapper::GetBuildingOnSlot(int32_t slotId) const {
    const auto scene = SceneOf(Visited());
    return scene ? scene->GetObjectOnSlot(slotId) : nullptr;
}

bool VisitedSectorWrapper::CanClickResourceBuilding(const SceneObject& building) const {
    return IsPlayer() && Owner().Sector().CanClickResourceBuilding(building);
}

bool VisitedInventoryWrapper::HasData() const { return Visited().InventoryData != nullptr; }

List<Ref<SceneObject>> VisitedInventoryWrapper::Items() const {
    const auto& data = Visited().InventoryData;
    return data && data->InventoryItemsById ? data->InventoryItemsById.Values() : List<Ref<SceneObject>>::New();
}

Ref<SceneObject> VisitedInventoryWrapper::GetItemById(int64_t id) const {
    return InventoryWrapper::GetInventoryItem(id, Visited().InventoryData);
}

Ref<SceneObject> VisitedInventoryWrapper::GetItemBySlot(int32_t slotId) const {
    return Items().FirstOrDefault([&](const auto& item) {
        // An expired item counts as absent, so the search goes on to later items. For other users
        // the expiry check is false and the slot id alone decides.
        return item->InventoryItemInfo->SlotId == slotId && !IsItemExpired(*item, slotId);
    });
}

static bool IsWorn(const SceneObject& item) {
    const auto slot = item.InventoryItemInfo->Slot();
    return slot && slot->IsActive();
}

Ref<SceneObject> VisitedInventoryWrapper::GetEquippedItemByGroup(InventoryItemGroup group) const {
    return Items().FirstOrDefault([&](const auto& item) {
        // The group comes from the item's type, while being worn depends on the item's own slot.
        // Items whose type isn't found are skipped.
        const auto type = item->Type();
        return type && type->InventoryItemInfo->Group == group && IsWorn(*item);
    });
}

Ref<UserInventorySlot> VisitedInventoryWrapper::GetSlot(int32_t id) const {
    return InventoryWrapper::GetSlot(id, Visited().InventoryData);
}

Ref<UserInventorySlot> VisitedInventoryWrapper::GetSlotByItemId(int64_t itemId) const {
    return InventoryWrapper::GetSlotByInventoryItemId(itemId, Visited().InventoryData);
}

bool VisitedInventoryWrapper::IsItemExpired(const SceneObject& item, int32_t slotId) const {
    return IsPlayer() && Owner().Inventory().ItemExpired(item, slotId);
}

PowerBonus VisitedInventoryWrapper::GetPowerBonus(TroopsGroupId groupId) const {
    return InventoryWrapper::GetPowerBonusByGroup(groupId, Visited().InventoryData);
}

bool VisitedCharacterWrapper::HasData() const { return Visited().CharacterData != nullptr; }
int32_t VisitedCharacterWrapper::TypeId() const { return HasData() ? Visited().CharacterData->TypeId : -1; }

List<Ref<Unit>> VisitedUnitsWrapper::Get() const {
    const auto& world = Visited().WorldData;
    return world && world->Units ? world->Units : List<Ref<Unit>>::New();
}

void VisitedUserWrapper::SetUp() {
    // The player's own base is shown first. Id() needs this, as it reads the user without a null
    // check.
    _currentUser = Owner().User;
    _sector = New<VisitedSectorWrapper>(Owner());
    _inventory = New<VisitedInventoryWrapper>(Owner());
    _character = New<VisitedCharacterWrapper>(Owner());
    _units = New<VisitedUnitsWrapper>(Owner());
}

int64_t VisitedUserWrapper::Id() const { return _currentUser->Id; }
// Compares ids, not pointers, so another User object for the same player still counts as the
// player.
bool VisitedUserWrapper::IsPlayer() const { return Id() == User().Id; }

bool VisitedUserWrapper::Set(const Ref<vantrel::User>& user) {
    // With user 7 shown, passing any object with id 7 changes nothing and queues no event; id 9
    // replaces the user.
    if (user->Id == Id()) return false;
    // The user is replaced before the event is queued, so handlers read the new one.
    _currentUser = user;
    OnUserChanged.Enqueue();
    return true;
}

bool VisitedUserWrapper::SetPlayerUser() { return Set(Owner().User); }
bool VisitedUserWrapper::SetDemoUser() { return Set(AppModel::DemoUser().User); }

}
