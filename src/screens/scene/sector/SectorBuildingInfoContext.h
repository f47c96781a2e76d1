#pragma once

#include <optional>

#include "screens/scene/sector/BuildingFreeBoostClickerContext.h"
#include "screens/scene/sector/SectorSlot.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class Resources;
class SceneObject;
class SlotInfo;

/// A slot of the base with its building. Also handles taps on the slot.
class SectorBuildingInfoContext : public RefreshableContext {
    VANTREL_OBJECT(SectorBuildingInfoContext)
public:
    /// The building's appearance. Null if the slot is empty.
    Property<Ref<SectorBuildingInfo>> Building;
    Property<BuildingState> State;
    /// The position of the building relative to the slot.
    Property<SectorSlotPos> Offset;
    Property<Ref<SectorSlotInfo>> Slot;
    /// Some slots are only for a certain building, for example a mine. An empty slot then shows the plan of this
    /// building. This is the id of the building's type, or "" for ordinary slots.
    StringProperty MeantFor;
    BoolProperty ShowSelection;
    /// True if the player has just built the building. The view then plays an animation and shows the building's level.
    BoolProperty JustBuilt;

    void Set(const Ref<const SlotInfo>& slot);
    void Click();
    void ToggleSelection(bool show) { ShowSelection.Set(show); }

protected:
    const Ref<const SlotInfo>& StaticSlot() const noexcept { return _slot; }
    /// Returns a reference to the building on the slot. It is empty if the slot is empty.
    const UserRef<SceneObject>& BuildingRef() const noexcept { return _building; }
    bool HasBuilding() const noexcept { return _buildingId.has_value(); }

    virtual void SubscribeBuilding(const UserReadGuard& user, const Ref<SceneObject>& building);
    // Derived classes update their own properties in these functions. `Refresh` calls `ResetDetails` if the slot is
    // empty, and `UpdateDetails` if a building stands there.
    virtual void ResetDetails() {}
    virtual void UpdateDetails(const UserReadGuard& user, const Ref<SceneObject>& building) {}
    /// Returns true if the building's appearance has changed and the view needs a new `SectorBuildingInfo`.
    virtual bool GetBuildingChanged(const SceneObject& building);
    virtual SectorSlotPos GetBuildingOffset(const SceneObject& building) const;
    virtual void OpenBuildingInfo();
    virtual void OpenSlotInfo();

    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    bool IsSlotUnchanged(const Ref<SceneObject>& building) const;
    Ref<SectorSlotInfo> GetSlotInfo() const;
    String GetTypeMeant() const;
    Ref<SectorBuildingInfo> GetBuildingInfo(const SceneObject& building) const;

    Ref<const SlotInfo> _slot;
    std::optional<int64_t> _buildingId;
    UserRef<SceneObject> _building;
};

/// A slot that also shows the building's level, and whether the player can upgrade the building.
class SectorBuildingLeveledContext : public SectorBuildingInfoContext {
    VANTREL_OBJECT(SectorBuildingLeveledContext)
public:
    /// The building's level, or null if it isn't shown.
    StringProperty Level;
    BoolProperty ShowLock;
    /// True if the player has just unlocked the building. Becomes false when the player opens the building's screen.
    BoolProperty ShowUnlock;
    BoolProperty UpgradeAvailable;
    /// True if a mark above the building recommends its upgrade. Often many buildings can be upgraded, but only a few
    /// of them get the mark. Too many marks would hide the base.
    BoolProperty UpgradeRecommended;
    /// True if this building's upgrade is the first one that the player should buy. Its mark is larger and brighter.
    BoolProperty IsBestUpgrade;

protected:
    void SubscribeBuilding(const UserReadGuard& user, const Ref<SceneObject>& building) override;
    void ResetDetails() override;
    void UpdateDetails(const UserReadGuard& user, const Ref<SceneObject>& building) override;
    bool GetBuildingChanged(const SceneObject& building) override;
    void OpenBuildingInfo() override;

private:
    bool TryChangeLevel(const SceneObject& building);
};

/// A slot that also shows the progress while its building is constructed or upgraded.
class SectorBuildingUpgradableContext : public SectorBuildingLeveledContext {
    VANTREL_OBJECT(SectorBuildingUpgradableContext)
public:
    BoolProperty InProgress;
    // The remaining construction time in two formats.
    StringProperty LeftConstructionTime;  // for example "1 : 56"
    StringProperty TimeLeft;  // for example "1m 56s"
    FloatProperty ProgressValue;  // from 0 to 1
    Child<BuildingFreeBoostClickerContext> FreeBoostClicker;

protected:
    void SubscribeBuilding(const UserReadGuard& user, const Ref<SceneObject>& building) override;
    void ResetDetails() override;
    void UpdateDetails(const UserReadGuard& user, const Ref<SceneObject>& building) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    void OpenSlotInfo() override;

private:
    void RefreshBuildingProgress(const SceneObject& building);
};

}
