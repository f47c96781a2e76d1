#pragma once

#include <cstdint>

#include "core/UserEvent.h"
#include "model/heroes/PowerBonus.h"
#include "model/player/FeatureWrapper.h"

namespace vantrel {

class SceneObject;
class Unit;
class UserInventorySlot;
enum class InventoryItemGroup : int32_t;
enum class SectorState : int32_t;
enum class TroopsGroupId : int32_t;

/// Base class for reading the data of the player whose base is shown. Each derived class reads one part, such as the
/// buildings.
class VisitedWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

protected:
    /// Returns true if the player looks at their own base.
    bool IsPlayer() const;
    const UserGameData& Visited() const;
};

class VisitedSectorWrapper : public VisitedWrapper {
public:
    using VisitedWrapper::VisitedWrapper;

    /// Returns the buildings of the visited base. Never null.
    List<Ref<SceneObject>> Buildings() const;
    SectorState State() const;
    // GetBuilding() and GetBuildingOnSlot() return null if the visited base has no such building.
    Ref<SceneObject> GetBuilding(int64_t id) const;
    Ref<SceneObject> GetBuildingOnSlot(int32_t slotId) const;
    bool CanClickResourceBuilding(const SceneObject& building) const;
};

class VisitedInventoryWrapper : public VisitedWrapper {
public:
    using VisitedWrapper::VisitedWrapper;

    bool HasData() const;
    // Searches for items and slots of the visited player. The results are null if there is none.
    Ref<SceneObject> GetItemById(int64_t id) const;
    Ref<SceneObject> GetItemBySlot(int32_t slotId) const;
    Ref<SceneObject> GetEquippedItemByGroup(InventoryItemGroup group) const;
    Ref<UserInventorySlot> GetSlot(int32_t id) const;
    Ref<UserInventorySlot> GetSlotByItemId(int64_t itemId) const;
    /// Returns true if the signed-in player has left the item in a temporary slot for too long. Always returns false
    /// for items of other players.
    bool IsItemExpired(const SceneObject& item, int32_t slotId) const;
    /// Returns the bonus of the equipped items for troops of this group, in percent.
    PowerBonus GetPowerBonus(TroopsGroupId groupId) const;

private:
    /// Returns the items of the visited player. Never null.
    List<Ref<SceneObject>> Items() const;
};

class VisitedCharacterWrapper : public VisitedWrapper {
public:
    using VisitedWrapper::VisitedWrapper;

    bool HasData() const;
    /// Returns the id of the visited player's character, or -1 if there is none.
    int32_t TypeId() const;
};

class VisitedUnitsWrapper : public VisitedWrapper {
public:
    using VisitedWrapper::VisitedWrapper;

    /// Returns the units of the visited player. Never null.
    List<Ref<Unit>> Get() const;
};

/// The player whose base is shown. This is the player themselves or another player who is being visited.
class VisitedUserWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

    const UserEvent<> OnUserChanged{"User.UserChanged"};

    const Ref<vantrel::User>& CurrentUser() const noexcept { return _currentUser; }
    int64_t Id() const;
    bool IsPlayer() const;

    const VisitedSectorWrapper& Sector() const { return *_sector; }
    const VisitedInventoryWrapper& Inventory() const { return *_inventory; }
    const VisitedCharacterWrapper& Character() const { return *_character; }
    const VisitedUnitsWrapper& Units() const { return *_units; }

    /// Sets the player whose base is shown. If this player is already shown, keeps the existing data and returns false.
    bool Set(const Ref<vantrel::User>& user);
    bool SetPlayerUser();
    bool SetDemoUser();

private:
    void SetUp() override;

    Ref<vantrel::User> _currentUser;
    Ref<VisitedSectorWrapper> _sector;
    Ref<VisitedInventoryWrapper> _inventory;
    Ref<VisitedCharacterWrapper> _character;
    Ref<VisitedUnitsWrapper> _units;
};

}
