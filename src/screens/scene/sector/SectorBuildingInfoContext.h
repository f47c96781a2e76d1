#pragma once

#include <optional>

#include "screens/scene/sector/BuildingFreeBoostClickerContext.h"
#include "screens/scene/sector/SectorSlot.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class Resources;
class SceneObject;
class SlotInfo;

/// A slot of the home sector with whatever stands on it, and what a tap on it does.
class SectorBuildingInfoContext : public RefreshableContext {
    VANTREL_OBJECT(SectorBuildingInfoContext)
public:
    /// Absent while the slot is empty.
    Property<Ref<SectorBuildingInfo>> Building;
    Property<BuildingState> State;
    /// Where the building is drawn, from the slot's place.
    Property<SectorSlotPos> Offset;
    Property<Ref<SectorSlotInfo>> Slot;
    /// The type of building that the slot is for; "" where many may stand.
    StringProperty MeantFor;
    BoolProperty ShowSelection;
    /// It took the place of an empty slot while the player was there.
    BoolProperty JustBuilt;

    void Set(const Ref<const SlotInfo>& slot);
    void Click();
    void ToggleSelection(bool show) { ShowSelection.Set(show); }

protected:
    const Ref<const SlotInfo>& StaticSlot() const noexcept { return _slot; }
    /// The building that it subscribed to.
    const UserRef<SceneObject>& BuildingRef() const noexcept { return _building; }
    bool HasBuilding() const noexcept { return _buildingId.has_value(); }

    virtual void SubscribeBuilding(const UserReadGuard& user, const Ref<SceneObject>& building);
    /// The slot is empty.
    virtual void ResetDetails() {}
    virtual void UpdateDetails(const UserReadGuard& user, const Ref<SceneObject>& building) {}
    /// Whether the view needs another record.
    virtual bool GetBuildingChanged(const SceneObject& building);
    virtual SectorSlotPos GetBuildingOffset(const SceneObject& building) const;
    virtual void OpenBuildingInfo();
    virtual void OpenSlotInfo();

    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    bool IsAsSubscribed(const Ref<SceneObject>& building) const;
    Ref<SectorSlotInfo> GetSlotInfo() const;
    String GetTypeMeant() const;
    Ref<SectorBuildingInfo> GetBuildingInfo(const SceneObject& building) const;

    Ref<const SlotInfo> _slot;
    std::optional<int64_t> _buildingId;
    UserRef<SceneObject> _building;
};

/// A building that has levels.
class SectorBuildingLeveledContext : public SectorBuildingInfoContext {
    VANTREL_OBJECT(SectorBuildingLeveledContext)
public:
    /// Absent where there is none to tell.
    StringProperty Level;
    BoolProperty ShowLock;
    /// What was locked can be had now, and the player hasn't looked yet.
    BoolProperty ShowUnlock;
    BoolProperty UpgradeAvailable;

protected:
    void SubscribeBuilding(const UserReadGuard& user, const Ref<SceneObject>& building) override;
    void ResetDetails() override;
    void UpdateDetails(const UserReadGuard& user, const Ref<SceneObject>& building) override;
    bool GetBuildingChanged(const SceneObject& building) override;
    void OpenBuildingInfo() override;

private:
    bool TryChangeLevel(const SceneObject& building);
};

/// A building that is being built or upgraded now and then.
class SectorBuildingUpgradeableContext : public SectorBuildingLeveledContext {
    VANTREL_OBJECT(SectorBuildingUpgradeableContext)
public:
    BoolProperty InProgress;
    StringProperty LeftConstructionTime;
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
