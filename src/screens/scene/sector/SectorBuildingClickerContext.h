#pragma once

#include "screens/scene/sector/SectorBuildingInfoContext.h"

namespace vantrel {

/// The action that a tap on the bubble starts.
VANTREL_ENUM(ClickerType, int32_t,
    None = -1, ResourceTitanimum = 0, ResourceUranium = 1, RepairTurrel = 2, RepairRobot = 3, ResourcePlasma = 4)

/// A building with a bubble. A tap repairs the building, or collects the products of all mines of the same resource.
class SectorBuildingClickerContext : public SectorBuildingUpgradeableContext {
    VANTREL_OBJECT(SectorBuildingClickerContext)
public:
    BoolProperty IsBroken;
    /// The collected amount, which is shown after a tap.
    StringProperty ClickerTextValue;
    /// Starts the animation of the collected amount. To start the animation again, the value changes to false and then
    /// to true.
    BoolProperty ClickerAnimationTrigger;
    /// Starts the animation for full stores, if a tap could collect nothing. To start the animation again, the value
    /// changes to false and then to true.
    BoolProperty StoresFullTrigger;
    BoolProperty ClickerVisibility;
    IntProperty ClickerIconIndex;
    /// The filled part of the stores, from 0 to 1.
    FloatProperty ClickerLoadProgress;

    void OnClickClicker();

protected:
    void UpdateDetails(const UserReadGuard& user, const Ref<SceneObject>& building) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    void OnDisabled() override { Subscriber.DisableOnNormalized(); }
    SectorSlotPos GetBuildingOffset(const SceneObject& building) const override;

private:
    /// Returns the type of mines from which a tap collects resources. Returns 0 if a tap doesn't collect resources.
    int32_t CollectedType() const noexcept;
    void RefreshStorageProgress(const UserReadGuard& user);
    void CollectResources();
    void RepairBuilding();

    ClickerType _type = ClickerType::None;
};

}
