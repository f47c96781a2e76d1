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
    /// The only type of building that the slot allows, or "" if it allows several types.
    StringProperty MeantFor;
    BoolProperty ShowSelection;
    /// True if the building was constructed while the player was watching.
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
    /// `ResetDetails` is called when the slot is empty, and `UpdateDetails` when a building stands there.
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
    /// True if the building has unlocked something that the player hasn't seen yet.
    BoolProperty ShowUnlock;
    BoolProperty UpgradeAvailable;
    /// True if this is one of the few upgrades that the base recommends. Marks for all possible upgrades would hide the
    /// base.
    BoolProperty UpgradeRecommended;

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
class SectorBuildingUpgradeableContext : public SectorBuildingLeveledContext {
    VANTREL_OBJECT(SectorBuildingUpgradeableContext)
public:
    BoolProperty InProgress;
    StringProperty LeftConstructionTime;
    /// The remaining construction time in the format of the action panel, for example "1m 56s".
    StringProperty TimeLeft;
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
