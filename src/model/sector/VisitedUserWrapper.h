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

/// A part of what the player sees of the one he visits, read from that one's state.
class VisitedWrapper : public FeatureWrapper {
public:
    using FeatureWrapper::FeatureWrapper;

protected:
    /// He looks at his own.
    bool IsPlayer() const;
    const UserGameData& Visited() const;
};

class VisitedSectorWrapper : public VisitedWrapper {
public:
    using VisitedWrapper::VisitedWrapper;

    /// Never absent.
    List<Ref<SceneObject>> Buildings() const;
    SectorState State() const;
    // Null when there is none.
    Ref<SceneObject> GetBuilding(int64_t id) const;
    Ref<SceneObject> GetBuildingOnSlot(int32_t slotId) const;
    bool CanClickResourceBuilding(const SceneObject& building) const;
};

class VisitedInventoryWrapper : public VisitedWrapper {
public:
    using VisitedWrapper::VisitedWrapper;

    bool HasData() const;
    // Null when there is none.
    Ref<SceneObject> GetItemById(int64_t id) const;
    Ref<SceneObject> GetItemBySlot(int32_t slotId) const;
    Ref<SceneObject> GetEquippedItemByGroup(InventoryItemGroup group) const;
    Ref<UserInventorySlot> GetSlot(int32_t id) const;
    Ref<UserInventorySlot> GetSlotByItemId(int64_t itemId) const;
    /// Items that were dropped lie about for a while.
    bool IsItemExpired(const SceneObject& item, int32_t slotId) const;
    /// Of the items that are worn, for troops of a group, in percent.
    PowerBonus GetPowerBonus(TroopsGroupId groupId) const;

private:
    /// Never absent.
    List<Ref<SceneObject>> Items() const;
};

class VisitedCharacterWrapper : public VisitedWrapper {
public:
    using VisitedWrapper::VisitedWrapper;

    bool HasData() const;
    /// -1 for none.
    int32_t TypeId() const;
};

class VisitedUnitsWrapper : public VisitedWrapper {
public:
    using VisitedWrapper::VisitedWrapper;

    /// Never absent.
    List<Ref<Unit>> Get() const;
};

/// The player whose sector is shown: the player himself, or one whom he visits.
class VisitedUserWrapperReadOnly : public FeatureWrapper {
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

protected:
    void SetUp() override;

    Ref<vantrel::User> _currentUser;

private:
    Ref<VisitedSectorWrapper> _sector;
    Ref<VisitedInventoryWrapper> _inventory;
    Ref<VisitedCharacterWrapper> _character;
    Ref<VisitedUnitsWrapper> _units;
};

class VisitedUserWrapper : public VisitedUserWrapperReadOnly {
public:
    using VisitedUserWrapperReadOnly::VisitedUserWrapperReadOnly;

    /// False for the one who is shown already: what is known of him stays.
    bool Set(const Ref<vantrel::User>& user);
    bool SetPlayerUser();
    bool SetDemoUser();
};

}
