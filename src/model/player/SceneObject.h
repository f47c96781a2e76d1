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

/// Anything of a configured type that a player owns: a building, troops and orders of them, a technology, a drawing, a
/// gem, an inventory item. The parts it has tell which; see `SceneObjectInfo.h` for them.
class SceneObject : public Implements<Object, INConstructible> {
    VANTREL_OBJECT(SceneObject)
    int64_t Id = 0;  // -1: for sale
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

    /// By the current configuration; null when that lacks it.
    Ref<const SceneObjectType> Type() const;
    void SetType(const Ref<const SceneObjectType>& type);
    /// Made on first use, and the same from then on. Kept up to date by the `BuyingWrapper`.
    vantrel::Buyable& Buyable() const;
    /// What lists know it by: a technology's type, the id of anything else.
    int64_t Key() const noexcept { return IsTechnology() ? TypeId : Id; }

    int32_t Level() const;
    int32_t MaxLevel() const;
    int32_t NextLevel() const;  // -1 when there is none
    bool IsBuilt() const;
    /// What the next level costs; null when there is none.
    Ref<const SaleableLevelInfo> SaleableInfo() const;
    /// What the next level requires; absent when that is nothing.
    List<Ref<const RequiredObject>> RequiredObjects() const;

    bool InProgress() const;
    int32_t Progress() const;  // in percent
    bool HasLeftTime() const;
    bool IsUpgradeable() const;
    bool IsObjectConstructionInstant() const;
    // What is done at once doesn't count; for a defensive building it does.
    bool IsUpgrading() const { return IsTechnology() ? IsUpgradingTechnology() : IsUpgradingBuilding(); }
    bool IsUpgradingBuilding() const;
    bool IsUpgradingTechnology() const { return InProgress() && !IsObjectConstructionInstant(); }
    bool DestructionInProgress() const;
    /// `ignoreDefensiveDecor` leaves out walls, gates, towers and robots.
    bool BuildingInProgress(bool ignoreDefensiveDecor) const;

    // Of a building; anything else throws.
    /// Null before it is built.
    Ref<const BuildingLevelInfo> GetBuildingLevelInfo() const;
    /// Until its store is full. Only buildings that produce something have one.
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
