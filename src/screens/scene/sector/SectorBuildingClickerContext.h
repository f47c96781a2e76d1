#pragma once

#include "screens/scene/sector/SectorBuildingInfoContext.h"

namespace vantrel {

/// What a bubble lets the player do: collect a resource, or repair.
VANTREL_ENUM(ClickerType, int32_t,
    None = -1, ResourceTitanimum = 0, ResourceUranium = 1, RepairTurrel = 2, RepairRobot = 3, ResourcePlasma = 4)

/// A building with a bubble to collect what all mines of its resource have produced, or to repair it.
class SectorBuildingClickerContext : public SectorBuildingUpgradeableContext {
    VANTREL_OBJECT(SectorBuildingClickerContext)
public:
    BoolProperty IsBroken;
    /// What a tap has brought.
    StringProperty ClickerTextValue;
    /// Goes off and on again to show that.
    BoolProperty ClickerAnimationTrigger;
    /// Becomes false and then true when a tap collects nothing because the stores are full.
    BoolProperty StoresFullTrigger;
    BoolProperty ClickerVisibility;
    IntProperty ClickerIconIndex;
    /// How full the stores are, from 0 to 1.
    FloatProperty ClickerLoadProgress;

    void OnClickClicker();

protected:
    void UpdateDetails(const UserReadGuard& user, const Ref<SceneObject>& building) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    void OnDisabled() override { Subscriber.DisableOnNormalized(); }
    SectorSlotPos GetBuildingOffset(const SceneObject& building) const override;

private:
    /// The mines that it collects from; 0 for none.
    int32_t CollectedType() const noexcept;
    void RefreshStorageProgress(const UserReadGuard& user);
    void CollectResources();
    void RepairBuilding();

    ClickerType _type = ClickerType::None;
};

}
