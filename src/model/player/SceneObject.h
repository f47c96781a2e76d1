#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/List.h"
#include "model/player/INormalizable.h"

namespace vantrel {

class BuildingLevelInfo;
class BuildingObjInfo;
class Buyable;
class DefenseCenterTechObjInfo;
class DrawingObjInfo;
class GemObjInfo;
class GraphicsObjInfo;
class InventoryItemObjInfo;
class RequiredObject;
class SaleableLevelInfo;
class TechnologyObjInfo;
class TroopsObjInfo;

/// An object that a player owns and that has a configured type: a building, troops, a technology, a drawing, a gem or
/// an inventory item. The members that aren't null say which kind of object it is. Their types are in
/// `SceneObjectInfo.h`.
class SceneObject : public Implements<Object, INConstructible> {
    VANTREL_OBJECT(SceneObject)
    int64_t Id = 0;  // -1 if the object is for sale
    int32_t TypeId = 0;
    Ref<ConstructionObjInfo> ConstructionInfo;
    Ref<GraphicsObjInfo> GraphicsInfo;
    Ref<BuildingObjInfo> BuildingInfo;
    Ref<TroopsObjInfo> TroopsInfo;
    Ref<TechnologyObjInfo> TechnologyInfo;
    Ref<vantrel::DefenseCenterTechObjInfo> DefenseCenterTechObjInfo;
    Ref<DrawingObjInfo> DrawingInfo;
    Ref<GemObjInfo> GemInfo;
    Ref<InventoryItemObjInfo> InventoryItemInfo;

    bool IsBuilding() const noexcept { return BuildingInfo != nullptr; }
    bool IsTroops() const noexcept { return TroopsInfo != nullptr; }
    bool IsTechnology() const noexcept { return TechnologyInfo != nullptr; }
    bool IsInventoryItem() const noexcept { return InventoryItemInfo != nullptr; }

    /// Returns the configuration of this type of object, or null if it doesn't exist.
    Ref<const SceneObjectType> Type() const;
    void SetType(const Ref<const SceneObjectType>& type);
    /// Returns whether the player can buy or upgrade this object, and what is missing. The `BuyingWrapper` keeps the
    /// result up to date.
    vantrel::Buyable& Buyable() const;
    /// Returns the key under which lists store the object: the type id for technologies, and the id for all other
    /// objects.
    int64_t Key() const noexcept { return IsTechnology() ? TypeId : Id; }

    int32_t Level() const;
    int32_t MaxLevel() const;
    int32_t NextLevel() const;  // -1 at the highest level
    bool IsBuilt() const;
    /// Returns the price of the next level, or null at the highest level.
    Ref<const SaleableLevelInfo> SaleableInfo() const;
    /// Returns the buildings and technologies that the next level requires. Returns null if there are none.
    List<Ref<const RequiredObject>> RequiredObjects() const;

    bool InProgress() const;
    int32_t Progress() const;  // in percent
    bool HasLeftTime() const;
    bool IsUpgradable() const;
    bool IsObjectConstructionInstant() const;
    // The `IsUpgrading` functions return true during an upgrade. If the upgrade takes no time, they return false, even
    // while the client waits for the server's answer. Only for defensive buildings, they return true then.
    bool IsUpgrading() const { return IsTechnology() ? IsUpgradingTechnology() : IsUpgradingBuilding(); }
    bool IsUpgradingBuilding() const;
    bool IsUpgradingTechnology() const { return InProgress() && !IsObjectConstructionInstant(); }
    bool DestructionInProgress() const;
    /// Returns true if the building is being built, upgraded or repaired. If `ignoreDefensiveDecor` is true, returns
    /// false for walls, gates, towers and robots, because a new bonus doesn't speed up work on them that has already
    /// started.
    bool BuildingInProgress(bool ignoreDefensiveDecor) const;

    // The following functions throw if the object isn't a building.

    /// Returns null if the building isn't built yet.
    Ref<const BuildingLevelInfo> GetBuildingLevelInfo() const;
    /// Returns the time until the building's own storage is full. Returns 0 if the building doesn't produce resources.
    /// Returns `MaxValue()` if a resource building produces nothing at its current level, because its storage never
    /// gets full.
    TimeSpan GetLocalStorageFullTime() const;
    bool RepairBoostAllowed() const;

    void Update(UserEditGuard& user, const Ref<SceneObject>& other);

    Ref<const SceneObjectType> ConstructibleType() const override { return Type(); }
    Ref<ConstructionObjInfo>& Construction() override { return ConstructionInfo; }

private:
    mutable Ref<const SceneObjectType> _type;
    mutable Ref<vantrel::Buyable> _buyable;
};

}
